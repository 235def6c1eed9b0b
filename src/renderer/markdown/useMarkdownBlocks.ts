import { nextTick, onScopeDispose, shallowRef, watch } from 'vue'
import { createBlockReader } from './parser/createBlockReader'
import { sharedMarkdownIt } from './parser/createMarkdownIt'
import type { MarkdownOptions } from './parser/createMarkdownIt'
import { describePart, parseBlocks } from './parser/parseBlocks'
import type { MarkdownPart } from './parser/parseBlocks'
import { escapeStr } from './parser/escapeStr'
import { processSourceData } from './parser/processSourceData'

export interface MarkdownSource extends MarkdownOptions {
  source: string
  show: boolean
  isGrowing: boolean
  prerender: (text: string) => string
}

const FRAME_MS = 16
/** A text that takes long to draw is drawn less often, so that the page has time for more than that. */
const REST_FACTOR = 4
const MAX_PAUSE_MS = 100
/** So much of a text is read at once. One that was there before should stand at once, if it isn't long. */
const GROWING_STEP = 1_500
const WHOLE_STEP = 5_000
/** A block without an end in sight is read again with each step, so its steps grow with it. */
const STEP_SHARE = 1 / 4

/** The parts of a text, which may still be arriving. */
export function useMarkdownBlocks(props: MarkdownSource) {
  const blocks = shallowRef<MarkdownPart[]>([])
  let renderTimer: ReturnType<typeof setTimeout> | undefined
  let pause = FRAME_MS
  let known = ''
  let lengthRead = 0
  let read = createReader()

  function createReader() {
    const options: MarkdownSource = { ...props, source: '', isGrowing: false }
    const parser = sharedMarkdownIt(options)
    const prepare = (text: string) => processSourceData(text, props.prerender)
    return createBlockReader((source) => {
      lengthRead = source.length
      return parseBlocks(source, parser, prepare)
    })
  }

  function readBlocks(): MarkdownPart[] {
    const { source, isGrowing } = props
    if (!props.show || !source) return []
    const start = source.startsWith(known) ? known.length : 0
    const step = isGrowing && start ? GROWING_STEP : WHOLE_STEP
    known = source.slice(0, start + Math.max(step, start && lengthRead * STEP_SHARE))
    const isPart = known.length < source.length
    if (isPart) scheduleRenderHtml(FRAME_MS)
    try {
      return read(known, isGrowing || isPart)
    } catch (error) {
      console.error('[VueMarkdown] markdown 渲染失败，降级为纯文本:', error)
      return [describePart(escapeStr(source))]
    }
  }

  function renderHtml(): void {
    renderTimer = undefined
    const started = performance.now()
    blocks.value = readBlocks()
    void nextTick(() => {
      const rest = (performance.now() - started) * REST_FACTOR
      pause = Math.min(MAX_PAUSE_MS, Math.max(FRAME_MS, rest))
    })
  }

  function scheduleRenderHtml(after = pause): void {
    renderTimer ??= setTimeout(renderHtml, after)
  }

  watch(
    () => [props.source, props.show, props.isGrowing],
    () => scheduleRenderHtml(),
  )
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
