import { isPrintableTextBytes } from './isPrintableTextBytes'

const HEAD = 16

const hasWideMark = ([first, second]: Uint8Array) =>
  (first === 0xff && second === 0xfe) || (first === 0xfe && second === 0xff)

/** Whether a file that is named otherwise holds a text. */
export const isTextFile = (bytes: Uint8Array): boolean =>
  bytes.length > 0 && (hasWideMark(bytes) || isPrintableTextBytes(bytes.subarray(0, HEAD)))
