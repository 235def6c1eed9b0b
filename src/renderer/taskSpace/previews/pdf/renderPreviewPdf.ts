import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { MISSING_TEXT, notice } from '../frame/states'
import { createPages } from './createPages'
import { openDocument } from './openDocument'
import { createToolbar } from './toolbar'
import './previewPdf.css'

const ZOOM_STEP = 0.25
const ZOOM_MIN = 0.25
const ZOOM_MAX = 3

type Toolbar = ReturnType<typeof createToolbar>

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

  function zoom(step: number): void {
    const next = Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, scale + step))
    if (next === scale) return
    scale = next
    pages.zoom(scale)
    toolbar.zoomLabel.textContent = `${Math.round(scale * 100)}%`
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
}

/** The reader's own words for a refused request name its address. */
function describeFailure(error: unknown): string {
  const { message = String(error), status } = error as { message?: string; status?: number }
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
  try {
    const pdf = await (await openDocument(url)).promise
    toolbar.total.textContent = String(pdf.numPages)
    const pages = createPages(pdf, viewer)
    await pages.open()
    connect(toolbar, viewer, pages)
    await pages.measure()
  } catch (error) {
    const message = describeFailure(error)
    viewer.replaceChildren(notice('error', `PDF 预览失败: ${message}`, 'is-error'))
  }
}
