/*
 * Replaces a placeholder by the diagram whose source it carries in data-mermaid-src. The source
 * goes through draw, which checks its length, loads the library at the first need and renders.
 * Each outcome is an element to insert: the drawing, the plain source when the library fails to
 * load, or a message when the text is too long or can't be rendered.
 */
import type { Mermaid } from 'mermaid'
import { cleanWidget } from '../../../markdown/cleaning/cleanWidget'
import { createDrawingPlace } from '../../../markdown/drawings/createDrawingPlace'
import { element, symbol } from '../../../ui/element'

const MERMAID_MAX_INPUT_LENGTH = 50_000

/**
 * Blocks that need the library at the same time share this one load. A failed load resolves to
 * undefined and is kept as well, so later diagrams show their source until the page is loaded
 * again.
 */
let mermaidLoadPromise: Promise<Mermaid | undefined> | undefined

const log = (text: string) => window.log?.(`[Markdown][Mermaid] ${text}`)

async function loadMermaid(): Promise<Mermaid | undefined> {
  try {
    const { default: mermaid } = await import('mermaid')
    // With suppressErrorRendering mermaid inserts no error picture of its own, which leaves the
    // message to the catch in draw.
    mermaid.initialize({
      startOnLoad: false,
      theme: 'default',
      securityLevel: 'strict',
      maxEdges: 500,
      maxTextSize: MERMAID_MAX_INPUT_LENGTH,
      suppressErrorRendering: true,
    })
    return mermaid
  } catch (error) {
    log(`库加载失败: ${error}`)
    return undefined
  }
}

const failure = (text: string) =>
  element(
    'div',
    'chat-md__mermaid-error',
    {},
    symbol('error_outline'),
    element('span', '', {}, text),
  )

const sourceBlock = (source: string) =>
  element(
    'div',
    'chat-msg__code-block',
    {},
    element(
      'div',
      'chat-msg__code-header',
      {},
      element('span', 'chat-msg__code-lang', {}, 'mermaid'),
    ),
    element('pre', 'chat-msg__code-pre', {}, element('code', 'chat-msg__code-content', {}, source)),
  )

/** Its styles come from the file too, so they stay in a root of their own. */
function drawing(svg: string): HTMLElement {
  const host = element('div', 'chat-md__mermaid-drawing', {})
  createDrawingPlace(host).show(cleanWidget(svg))
  return host
}

async function draw(block: HTMLElement, source: string): Promise<HTMLElement> {
  // A source of 50000 characters still passes, one of 50001 doesn't. Standing before the load, the
  // check spares fetching the library for it.
  if (source.length > MERMAID_MAX_INPUT_LENGTH) {
    log(`输入过长 (${source.length} chars)，跳过渲染`)
    return failure('Mermaid 图表内容过长，无法渲染')
  }
  const mermaid = await (mermaidLoadPromise ??= loadMermaid())
  if (!mermaid) return sourceBlock(source)
  try {
    const id = block.dataset.mermaidId || `mmd-${Date.now()}`
    return drawing((await mermaid.render(id, source)).svg)
  } catch (error) {
    log(`渲染失败: ${error}`)
    return failure('Mermaid 渲染失败')
  }
}

/** Draws the diagram of a placeholder, once; what goes wrong is shown in its place. */
export async function tryRenderMermaidBlock(block: HTMLElement): Promise<void> {
  const source = block.dataset.mermaidSrc
  if (!source || block.dataset.mermaidRendered === '1') return
  block.replaceChildren(await draw(block, source))
  // Set after failures too, so a later click or run doesn't try the same source again. The mark
  // sits on the block itself, which replaceChildren leaves alone.
  block.dataset.mermaidRendered = '1'
}
