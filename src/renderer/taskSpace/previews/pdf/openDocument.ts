import workerAddress from 'pdfjs-dist/build/pdf.worker.min.mjs?url'

/** Folders of the program with what many documents leave out: character maps, fonts, decoders. */
const RESOURCES = {
  cMapUrl: 'app://pdfjs/cmaps/',
  cMapPacked: true,
  standardFontDataUrl: 'app://pdfjs/standard_fonts/',
  wasmUrl: 'app://pdfjs/wasm/',
  iccUrl: 'app://pdfjs/iccs/',
}

/**
 * Opens a document, which is then read by ranges as its pages need them. Closing it ends its worker at
 * once, whatever that is doing.
 */
export async function openDocument(url: string) {
  const renderer = await import('pdfjs-dist')
  renderer.GlobalWorkerOptions.workerSrc = workerAddress
  const worker = new renderer.PDFWorker()
  const options = { ...RESOURCES, url, worker, useWorkerFetch: false, isEvalSupported: false }
  const task = renderer.getDocument(options)
  return {
    pdf: task.promise,
    close(): void {
      void Promise.allSettled([task.promise, task.destroy()])
      worker.destroy()
    },
  }
}
