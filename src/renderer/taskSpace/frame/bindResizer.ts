/*
 * Lets the user drag the panel's edge, reset its width by a double click, and refits it when the
 * window changes. During a drag the width is drawn at most once a frame and only on the element;
 * on release it goes into the state and is written for later. Limits for a drag are measured at
 * the press and hold until its end.
 */
import type { PanelState } from '../types'
import {
  applyPanelWidth,
  applyWidth,
  clampWidth,
  DEFAULT_WIDTH,
  getContainerWidth,
  maxWidth,
  MIN_WIDTH,
  writeWidth,
} from './panelWidth'

/** Runs a step at most once a frame, the last one asked for. */
function createFramePacer() {
  let frame = 0
  return {
    next(step: () => void): void {
      // Drops the step still waiting, so only the latest runs. Before the first step the handle is
      // 0, which cancels nothing.
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(step)
    },
    cancel: () => cancelAnimationFrame(frame),
  }
}

function drag(state: PanelState, handle: HTMLElement, press: PointerEvent): void {
  const { root, pageEl } = state
  const hostWidth = getContainerWidth(pageEl)
  const startWidth = root.getBoundingClientRect().width
  const widest = maxWidth(hostWidth)
  const frames = createFramePacer()
  let width = startWidth
  const end = new AbortController()
  const mark = (isDragging: boolean) => {
    handle.classList.toggle('is-dragging', isDragging)
    document.body.classList.toggle('task-space-resizing', isDragging)
  }
  const move = ({ clientX }: PointerEvent) => {
    // Moving left widens the panel: from 400 wide, pressed at 900 and now at 850, it becomes 450
    // if the limits allow. Should the page be too narrow for the minimum, `widest` wins.
    width = Math.min(Math.max(startWidth + press.clientX - clientX, MIN_WIDTH), widest)
    frames.next(() => applyWidth(root, width))
  }
  const release = () => {
    end.abort()
    // A frame still waiting would set the width again after the final one below.
    frames.cancel()
    mark(false)
    // If the panel was removed during the drag, its width is neither kept nor written.
    if (!root.isConnected) return
    state.width = clampWidth(width, hostWidth)
    applyWidth(root, state.width)
    writeWidth(state.width)
  }
  press.preventDefault()
  handle.setPointerCapture(press.pointerId)
  mark(true)
  // The controller itself serves as the options object, since it has a `signal` property; aborting
  // it removes both listeners.
  handle.addEventListener('pointermove', move, end)
  // Capture is lost on release and also when the browser cancels the pointer, so one event covers
  // both ends of a drag.
  handle.addEventListener('lostpointercapture', release, end)
}

/** Lets the user set the panel's width, and keeps it within the page when the window changes. */
export function bindResizer(state: PanelState): void {
  const handle = state.root.querySelector<HTMLElement>('[data-role="resizer"]')!
  handle.addEventListener('pointerdown', (event) => {
    if (event.button === 0) drag(state, handle, event)
  })
  handle.addEventListener('dblclick', () => {
    state.width = DEFAULT_WIDTH
    applyPanelWidth(state)
    writeWidth(state.width)
  })
  const frames = createFramePacer()
  const fit = () => frames.next(() => applyPanelWidth(state))
  window.addEventListener('resize', fit)
  // The window outlives the panel, so its listener and any waiting frame must be taken off by
  // hand.
  state.cleanups.push(() => {
    window.removeEventListener('resize', fit)
    frames.cancel()
  })
}
