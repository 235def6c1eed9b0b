/*
 * Answers each text it is sent with the pieces of its markup, which are not yet cleaned.
 */
import { renderPieces } from './renderPieces'

self.addEventListener('message', ({ data }: MessageEvent<string>) =>
  self.postMessage(renderPieces(data)),
)
