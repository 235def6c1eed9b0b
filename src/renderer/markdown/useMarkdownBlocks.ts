import { onScopeDispose, shallowRef, watch } from 'vue'
import { createBlockReader } from './parser/createBlockReader'
import { createMarkdownIt } from './parser/createMarkdownIt'
import type { MarkdownOptions } from './parser/createMarkdownIt'
import { parseBlocks } from './parser/parseBlocks'
import { escapeStr, processSourceData } from './parser/processSourceData'

export interface MarkdownSource extends MarkdownOptions {
  source: string
  show: boolean
  isGrowing: boolean
  prerender: (text: string) => string
  postrender: (html: string) => string
}

const FRAME_MS = 16
/** A text that takes long to draw is drawn less often, so that the page always has most of its time. */
const REST_FACTOR = 4

/** The HTML of each top-level block of a text, which may still be arriving. */
export function useMarkdownBlocks(props: MarkdownSource, onRendered: (html: string) => void) {
  const blocks = shallowRef<string[]>([])
  let renderTimer: ReturnType<typeof setTimeout> | undefined
  let pause = FRAME_MS
  let read = createReader()

  function createReader() {
    const parser = createMarkdownIt(props)
    const prepare = (text: string) => props.prerender(processSourceData(text))
    return createBlockReader((source) => parseBlocks(source, parser, prepare))
  }

  function readBlocks(): string[] {
    if (!props.show || !props.source) return []
    try {
      return read(props.source, props.isGrowing).map(props.postrender)
    } catch (error) {
      console.error('[VueMarkdown] markdown 渲染失败，降级为纯文本:', error)
      return [escapeStr(props.source)]
    }
  }

  function renderHtml(): void {
    const started = performance.now()
    clearTimeout(renderTimer)
    renderTimer = undefined
    blocks.value = readBlocks()
    onRendered(blocks.value.join(''))
    pause = Math.max(FRAME_MS, (performance.now() - started) * REST_FACTOR)
  }

  function scheduleRenderHtml(): void {
    renderTimer ??= setTimeout(renderHtml, pause)
  }

  watch(() => [props.source, props.show, props.isGrowing], scheduleRenderHtml)
  watch(
    () => [props.html, props.breaks, props.linkify, props.emoji, props.taskLists],
    () => {
      read = createReader()
      scheduleRenderHtml()
    },
  )
  renderHtml()
  onScopeDispose(() => clearTimeout(renderTimer))
  return blocks
}
