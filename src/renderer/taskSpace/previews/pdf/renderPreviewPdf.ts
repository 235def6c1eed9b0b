/*
 * Draws a PDF inside the preview panel: a toolbar, a scrolling viewer and the pages within it. The
 * toolbar and a loading notice go up first; then the document is opened, its pages are laid out,
 * and connect ties buttons, scrolling and resizing to them. What has to be ended later is
 * collected in one list, which is worked off when the preview leaves the panel or fails.
 */
import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { MISSING_TEXT, notice } from '../frame/states'
import { createPages } from './createPages'
import { openDocument } from './openDocument'
import { createToolbar } from './toolbar'
import './previewPdf.css'

const ZOOM_STEP = 0.25
const ZOOM_MIN = 0.25
const ZOOM_MAX = 3
/**
 * Pixels of the viewer's width that a page may not take: a viewer 624 wide leaves 600, so a page
 * 800 wide is drawn at 0.75.
 */
const MARGINS = 24
const TOO_MUCH = '该文件内容过多，无法显示'
const DAMAGED = '该文件为空或已损坏'
const LOCKED = '该文件有密码保护，请用对应程序打开'

type Toolbar = ReturnType<typeof createToolbar>

/** At 100 %, a page is as large as on paper, but no wider than its place. */
const scaleIn = (viewer: HTMLElement, width: number) =>
  Math.min(1, (viewer.clientWidth - MARGINS) / width)

/** Returns how to end what it began. */
function connect(toolbar: Toolbar, viewer: HTMLElement, pages: ReturnType<typeof createPages>) {
  const { elements } = pages
  let currentPage = 1
  let scale = 1

  function syncPager(): void {
    toolbar.current.textContent = String(currentPage)
    toolbar.previous.disabled = currentPage <= 1
    toolbar.next.disabled = currentPage >= elements().length
  }

  const show = (behavior: ScrollBehavior) =>
    viewer.scrollTo({ top: elements()[currentPage - 1]!.offsetTop - viewer.offsetTop, behavior })

  function turn(step: number): void {
    if (currentPage + step < 1 || currentPage + step > elements().length) return
    currentPage += step
    show('smooth')
    syncPager()
  }

  // The zoom multiplies the fitted scale: at 125 % a page fitted at 0.75 is drawn at 0.9375.
  const fit = () => pages.zoom(scale * scaleIn(viewer, pages.widest()))

  function zoom(step: number): void {
    const next = Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, scale + step))
    // Steps of 0.25 are exact in binary, so 3 + 0.25, cut back to 3, equals the old scale and
    // nothing is redrawn at the limit.
    if (next === scale) return
    scale = next
    fit()
    toolbar.zoomLabel.textContent = `${Math.round(scale * 100)}%`
    // A new scale moves the tops of the pages, so the current one is brought back into place at
    // once.
    show('instant')
  }

  /** The page on the middle of the view; between two pages the last one stays. */
  function track(): void {
    const { top, height } = viewer.getBoundingClientRect()
    const centre = top + height / 2
    const index = elements().findIndex((page) => {
      const place = page.getBoundingClientRect()
      return place.top <= centre && place.bottom >= centre
    })
    if (index < 0 || index + 1 === currentPage) return
    currentPage = index + 1
    syncPager()
  }

  syncPager()
  viewer.addEventListener('scroll', track)
  toolbar.previous.addEventListener('click', () => turn(-1))
  toolbar.next.addEventListener('click', () => turn(1))
  toolbar.zoomOut.addEventListener('click', () => zoom(-ZOOM_STEP))
  toolbar.zoomIn.addEventListener('click', () => zoom(ZOOM_STEP))
  // The observer also reports when it starts, so the pages are fitted once without any resize.
  const resizing = new ResizeObserver(fit)
  resizing.observe(viewer)
  return () => resizing.disconnect()
}

/** The reader's own words for a refused request name its address. */
function describeFailure(error: unknown): string {
  const { message = String(error), name, status } = error as Partial<Error> & { status?: number }
  if (name === 'PasswordException') return LOCKED
  if (name === 'InvalidPDFException') return DAMAGED
  // Errors without a status did not come from a refused request and keep their own message. Of the
  // others, 404 means the file is gone, and a 500, say, counts as a lost connection.
  if (status === undefined) return message
  return status === 404 ? MISSING_TEXT : '沙箱连接不可用'
}

/** Shows a document page by page, read by ranges from its address. */
export async function renderPreviewPdf(container: Element, path: string, url: string) {
  const toolbar = createToolbar()
  const viewer = element('div', 'task-space__pdf-viewer', { tabindex: '0' })
  viewer.append(notice('hourglass_empty', 'PDF 加载中…'))
  const body = element('div', 'task-space__preview-body--pdf', {}, toolbar.bar, viewer)
  drawPreview(container, path, [body])
  const cleanups: (() => void)[] = []
  // Emptying the list while reading it makes a second call harmless, as when a failed preview is
  // later removed.
  const close = () => cleanups.splice(0).forEach((cleanUp) => cleanUp())
  const fail = (message: string) => {
    close()
    viewer.replaceChildren(notice('error', `PDF 预览失败: ${message}`, 'is-error'))
  }
  onceGone(body, container, close)
  try {
    const document = await openDocument(url)
    cleanups.push(document.close)
    // A close during the wait above found the list still empty, so the document just added has to
    // be closed here.
    if (!body.isConnected) return close()
    const pdf = await document.pdf
    toolbar.total.textContent = String(pdf.numPages)
    const pages = createPages(pdf, viewer, () => fail(TOO_MUCH))
    cleanups.push(pages.close)
    await pages.open((width) => scaleIn(viewer, width))
    // Comes after the pages are open, since connect reads their number at once to set the buttons.
    cleanups.push(connect(toolbar, viewer, pages))
    await pages.measure()
  } catch (error) {
    if (body.isConnected) fail(describeFailure(error))
  }
}
