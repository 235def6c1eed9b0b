/*
 * Turns a file name into an image address that needs no request. Each kind has a ground colour and
 * a white drawing, which are wrapped into one SVG and encoded as a data address while the module
 * loads. A lookup afterwards only finds the kind by name and reads the finished address, so files
 * of one kind share the same string.
 */
import { getFileIconName } from './fileIconName'
import type { FileIconName } from './fileIconName'

/**
 * The baseline lies 0.36 of the font size below the middle, so that the letters look centred in
 * height: size 11 puts it at about 13.96.
 */
const letters = (text: string, size: number) =>
  `<text x="10" y="${10 + size * 0.36}" font-family="sans-serif" font-size="${size}" ` +
  `font-weight="700" text-anchor="middle" fill="#fff" stroke="none">${text}</text>`
const line = (path: string) => `<path d="${path}"/>`

/** Ground and drawing of each kind of file, on 20 by 20 units. */
const DRAWINGS: Record<FileIconName, [colour: string, drawing: string]> = {
  pdf: ['#e5484d', letters('PDF', 7)],
  word: ['#3b6fd9', letters('W', 11)],
  excel: ['#1f9254', letters('X', 11)],
  ppt: ['#e2672c', letters('P', 11)],
  image: ['#8b5cf6', line('M4.5 14.5 8.3 9.8l2.6 3 1.7-1.8 2.9 3.5zM13 6.7v.01')],
  code: ['#475569', line('M8 7l-3 3 3 3M12 7l3 3-3 3')],
  markdown: ['#0f766e', line('M4.8 13V7l2.6 3L10 7v6M14 7v5.6M12.2 11l1.8 1.8 1.8-1.8')],
  txt: ['#64748b', line('M5.5 7h9M5.5 10h9M5.5 13h5')],
  web: [
    '#0284c7',
    line('M4.5 10a5.5 5.5 0 1 0 11 0 5.5 5.5 0 1 0-11 0h11M10 4.5c-3 3-3 8 0 11 3-3 3-8 0-11'),
  ],
  webvideo: ['#db2777', line('M8 6.5v7l6-3.5z')],
  audio: [
    '#d97706',
    line('M8 13.2V6.4l5.5-1v6.8M8 13.2a1.4 1.2 0 1 1-.01-.1M13.5 12.2a1.4 1.2 0 1 1-.01-.1'),
  ],
  archive: ['#a16207', line('M10 4.5v1.4M10 7.6V9M8.6 11h2.8v3.6H8.6z')],
  diagram: [
    '#4f46e5',
    line('M8 4.8h4v3H8zM4.6 12.2h4v3h-4zM11.4 12.2h4v3h-4zM10 7.8v2.2M6.6 12.2V10h6.8v2.2'),
  ],
  unknown: ['#94a3b8', line('M6.5 4.5h4.5l2.5 2.5v8.5h-7zM11 4.5V7h2.5')],
}

function draw([colour, drawing]: [string, string]): string {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20" fill="none" stroke="#fff" ' +
    'stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round">' +
    `<rect x="1" y="1" width="18" height="18" rx="5" fill="${colour}" stroke="none"/>` +
    `${drawing}</svg>`
  // Without the encoding, the "#" of the first colour would begin the address's fragment and cut
  // the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

export const FILE_ICON_URLS = Object.fromEntries(
  Object.entries(DRAWINGS).map(([name, drawing]) => [name, draw(drawing)]),
) as Record<FileIconName, string>

/** The picture for a file of this name, path or address. */
export const getFileIconUrl = (fileName?: string) => FILE_ICON_URLS[getFileIconName(fileName)]
