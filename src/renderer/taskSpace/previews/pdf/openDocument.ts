import workerAddress from 'pdfjs-dist/build/pdf.worker.min.mjs?url'

/** Folders of the program with what many documents leave out: character maps, fonts, decoders. */
const RESOURCES = {
  cMapUrl: 'app://pdfjs/cmaps/',
  cMapPacked: true,
  standardFontDataUrl: 'app://pdfjs/standard_fonts/',
  wasmUrl: 'app://pdfjs/wasm/',
  iccUrl: 'app://pdfjs/iccs/',
}

/** Opens a document, which is then read by ranges as its pages need them. */
export async function openDocument(url: string) {
  const renderer = await import('pdfjs-dist')
  renderer.GlobalWorkerOptions.workerSrc = workerAddress
  return renderer.getDocument({ ...RESOURCES, url, useWorkerFetch: false, isEvalSupported: false })
}
