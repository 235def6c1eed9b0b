import { initChipTooltipFlip } from '../../feedback/chipTooltip'
import { updateDebugSessionTag } from '../../feedback/debugSessionTag'
import { extractAttachedFiles } from '../../text/attachedFiles'
import { log, logDebug } from '../../text/hostLog'
import { escapeHtml, unescapeHtml } from '../../text/html'
import { formatTime, getCurrentTimeTag, prependCurrentTime } from '../../text/time'

Object.assign(window, {
  $: (selector: string, root: ParentNode = document) => root.querySelector(selector),
  $$: (selector: string, root: ParentNode = document) => root.querySelectorAll(selector),
  escapeHtml,
  unescapeHtml,
  log,
  logDebug,
  generateId: () => Date.now().toString(36) + Math.random().toString(36).slice(2, 8),
  formatTime,
  getCurrentTimeTag: () => getCurrentTimeTag(),
  prependCurrentTime,
  extractAttachedFiles,
  updateDebugSessionTag,
  initChipTooltipFlip,
})

initChipTooltipFlip()
