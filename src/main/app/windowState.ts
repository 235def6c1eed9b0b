import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../files/writeWhole'
import { getShell } from '../../shell'
import type { Rectangle, ShellWindow } from '../../shell'
import { hostLog } from '../services/log/hostLog'

export interface SavedWindowState {
  x?: number
  y?: number
  width: number
  height: number
  isMaximized: boolean
}

const SAVE_DELAY_MS = 300
const MIN_SAVED = { width: 600, height: 400 }
const MIN_OVERLAP = 200
const LARGE = { width: 1440, height: 900 }
const SMALL = { width: 1280, height: 800 }

const stateFile = () => path.join(getShell().paths.userData, 'window-state.json')

export function calcDefaultWindowSize(): { width: number; height: number } {
  try {
    const area = getShell().screen.primaryWorkArea()
    return area.width >= LARGE.width && area.height >= LARGE.height ? LARGE : SMALL
  } catch {
    return SMALL
  }
}

const overlap = (startA: number, sizeA: number, startB: number, sizeB: number) =>
  Math.min(startA + sizeA, startB + sizeB) - Math.max(startA, startB)

/** A display may have gone since the bounds were saved. */
export function isBoundsVisible(bounds: Rectangle): boolean {
  try {
    return getShell()
      .screen.workAreas()
      .some(
        (area) =>
          overlap(bounds.x, bounds.width, area.x, area.width) >= MIN_OVERLAP &&
          overlap(bounds.y, bounds.height, area.y, area.height) >= MIN_OVERLAP,
      )
  } catch {
    return false
  }
}

const isNumber = (value: unknown): value is number => typeof value === 'number'

export function loadWindowState(): SavedWindowState | undefined {
  if (!existsSync(stateFile())) return undefined
  try {
    const { x, y, width, height, isMaximized } = JSON.parse(readFileSync(stateFile(), 'utf8'))
    if (!isNumber(width) || !isNumber(height)) return undefined
    if (width < MIN_SAVED.width || height < MIN_SAVED.height) return undefined
    const state = { width, height, isMaximized: Boolean(isMaximized) }
    const hasPlace = isNumber(x) && isNumber(y) && isBoundsVisible({ x, y, width, height })
    return hasPlace ? { x, y, ...state } : state
  } catch (error) {
    hostLog.error('[WindowState] 读取失败：', error)
    return undefined
  }
}

function write(window: ShellWindow, failure: string): void {
  const isExpanded = window.isMaximized() || window.isFullScreen()
  const { x, y, width, height } = isExpanded ? window.getNormalBounds() : window.getBounds()
  const state: SavedWindowState = { x, y, width, height, isMaximized: window.isMaximized() }
  try {
    writeWhole(stateFile(), JSON.stringify(state, null, 2))
  } catch (error) {
    hostLog.error(failure, error)
  }
}

/** A window may lie across several displays, but a larger one has edges and buttons out of reach. */
function fitsDisplays({ width, height }: Rectangle): boolean {
  const areas = getShell().screen.workAreas()
  const extent = (start: 'x' | 'y', size: 'width' | 'height') =>
    Math.max(...areas.map((area) => area[start] + area[size])) -
    Math.min(...areas.map((area) => area[start]))
  return width <= extent('x', 'width') && height <= extent('y', 'height')
}

/**
 * The displays of the last start may have been others: a window that nobody can see comes back, and one
 * that has become too large gets smaller.
 */
export function bringIntoView(window: ShellWindow): void {
  if (window.isDestroyed() || window.isMaximized() || window.isFullScreen()) return
  const bounds = window.getBounds()
  if (isBoundsVisible(bounds) && fitsDisplays(bounds)) return
  const { width, height } = bounds
  const area = getShell().screen.primaryWorkArea()
  const size = { width: Math.min(width, area.width), height: Math.min(height, area.height) }
  const middle = (start: number, room: number, own: number) => Math.round(start + (room - own) / 2)
  window.setBounds({
    x: middle(area.x, area.width, size.width),
    y: middle(area.y, area.height, size.height),
    ...size,
  })
}

/** Writes the window's place a moment after it has come to rest, and once more when it closes. */
export function persistWindowState(window: ShellWindow): void {
  let timer: NodeJS.Timeout | undefined
  const saveSoon = () => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (!window.isDestroyed()) write(window, '[WindowState] 写入失败：')
    }, SAVE_DELAY_MS)
  }
  window.on('resize', saveSoon)
  window.on('move', saveSoon)
  window.on('maximize', saveSoon)
  window.on('unmaximize', saveSoon)
  window.on('close', () => {
    clearTimeout(timer)
    write(window, '[WindowState] close 时写入失败：')
  })
}
