import { pageStore } from '../../classic/storage/pageStore'
import type { PanelState } from '../types'

export const MIN_WIDTH = 360
export const DEFAULT_WIDTH = 400
const MAX_WIDTH_RATIO = 0.7

const WIDTH_KEY = 'qf_task_space_width_px'
/** How earlier versions kept the width: as a share of the page, and before that without its measure. */
const RATIO_KEY = 'qf_task_space_ratio'
const UNMEASURED_KEY = 'qf_task_space_width'

export const maxWidth = (hostWidth: number): number =>
  Math.max(MIN_WIDTH, Math.round(hostWidth * MAX_WIDTH_RATIO))

export const clampWidth = (width: number, hostWidth: number): number =>
  Math.min(Math.max(Math.round(width), MIN_WIDTH), maxWidth(hostWidth))

export const writeWidth = (width: number): void =>
  pageStore.write(WIDTH_KEY, String(Math.round(width)))

export function readWidth(hostWidth: number): number {
  const stored = Number(pageStore.read(WIDTH_KEY) || NaN)
  if (Number.isFinite(stored) && stored > 0) return clampWidth(stored, hostWidth)
  const ratio = Number(pageStore.read(RATIO_KEY) || NaN)
  pageStore.remove(RATIO_KEY, UNMEASURED_KEY)
  return clampWidth(ratio > 0 && ratio < 1 ? ratio * hostWidth : DEFAULT_WIDTH, hostWidth)
}

export const getContainerWidth = (pageEl: Element): number =>
  pageEl.clientWidth || window.innerWidth

export function applyWidth(root: HTMLElement, width: number): void {
  root.style.flexBasis = root.style.width = `${width}px`
}

/** Fits the panel into the page as wide as that is now. */
export function applyPanelWidth(state: PanelState): void {
  state.width = clampWidth(state.width, getContainerWidth(state.pageEl))
  applyWidth(state.root, state.width)
}
