import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import { element } from '../../../ui/element'
import { endWithin } from './endWithin'

/** Pages this far beyond the view are painted already. */
const MARGIN = '600px 0px'

/** Larger canvases than this take more memory than they are worth. */
const MAX_PIXELS = 32_000_000

interface Page {
  canvas: HTMLCanvasElement
  width: number
  height: number
  /** The scale of what the canvas shows; 0 while it holds nothing. */
  painted: number
  task?: RenderTask
}

function createCanvas(number: number): HTMLCanvasElement {
  const canvas = element('canvas', 'task-space__pdf-page', { 'data-page': String(number) })
  canvas.width = canvas.height = 0
  return canvas
}

/**
 * The pages of a document in one column. Each keeps its place; only those near the view are painted.
 * @param onEndless is called for a page that would never be done
 */
export function createPages(pdf: PDFDocumentProxy, viewer: HTMLElement, onEndless: () => void) {
  const pages: Page[] = []
  const near = new Set<Page>()
  let scale = 1
  let lastPaint: Promise<void> = Promise.resolve()

  function place({ canvas, width, height }: Page): void {
    canvas.style.width = `${Math.floor(width * scale)}px`
    canvas.style.aspectRatio = `${width} / ${height}`
  }

  function release(page: Page): void {
    page.task?.cancel()
    page.canvas.width = page.canvas.height = page.painted = 0
  }

  /** On a canvas that then takes the old one's place: a page never flashes white when it is enlarged. */
  async function paint(page: Page): Promise<void> {
    const wanted = scale
    const isWanted = () => near.has(page) && scale === wanted && page.painted !== wanted
    if (!isWanted()) return
    const number = pages.indexOf(page) + 1
    const source = await pdf.getPage(number)
    const { width, height } = source.getViewport({ scale: 1 })
    const sharpest = Math.sqrt(MAX_PIXELS / (width * height))
    const viewport = source.getViewport({ scale: Math.min(wanted * devicePixelRatio, sharpest) })
    const canvas = createCanvas(number)
    canvas.width = Math.floor(viewport.width)
    canvas.height = Math.floor(viewport.height)
    page.task = source.render({ canvas, viewport })
    await endWithin(page.task, onEndless)
    if (!isWanted()) return
    observer.unobserve(page.canvas)
    page.canvas.replaceWith(canvas)
    Object.assign(page, { canvas, painted: wanted })
    place(page)
    observer.observe(canvas)
  }

  /** One page after the other: several in one frame would hold it up. */
  function queuePaint(page: Page): Promise<void> {
    lastPaint = lastPaint
      .then(() => paint(page))
      .catch((error: Error) => {
        if (error.name === 'RenderingCancelledException') return
        console.warn('[taskSpace] a page of the document was not painted:', error)
      })
    return lastPaint
  }

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        const page = pages[Number((target as HTMLElement).dataset.page) - 1]!
        if (isIntersecting) near.add(page)
        else near.delete(page)
        if (isIntersecting) void queuePaint(page)
        else release(page)
      }
    },
    { root: viewer, rootMargin: MARGIN },
  )

  /** Most documents have pages of one size, so all get that of the first until their own is known. */
  async function open(scaleFor: (width: number) => number): Promise<void> {
    const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 })
    scale = scaleFor(width)
    for (let number = 1; number <= pdf.numPages; number++) {
      const page = { canvas: createCanvas(number), width, height, painted: 0 }
      pages.push(page)
      place(page)
    }
    viewer.replaceChildren(...pages.map(({ canvas }) => canvas))
    near.add(pages[0]!)
    await queuePaint(pages[0]!)
    for (const { canvas } of pages) observer.observe(canvas)
  }

  async function measure(): Promise<void> {
    for (const [index, page] of pages.entries()) {
      if (!viewer.isConnected) return
      const { width, height } = (await pdf.getPage(index + 1)).getViewport({ scale: 1 })
      if (width === page.width && height === page.height) continue
      Object.assign(page, { width, height })
      place(page)
    }
  }

  function zoom(next: number): void {
    scale = next
    for (const page of pages) place(page)
    for (const page of near) {
      page.task?.cancel()
      void queuePaint(page)
    }
  }

  /** In a narrow panel, pages begin as wide as that. */
  const widest = () => Math.max(...pages.map(({ width }) => width))

  return {
    open,
    measure,
    zoom,
    widest,
    close: () => observer.disconnect(),
    elements: () => pages.map(({ canvas }) => canvas),
  }
}
