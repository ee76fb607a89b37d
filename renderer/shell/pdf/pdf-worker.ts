import type { TDocumentDefinitions } from "pdfmake/interfaces.js"
import { renderPdf } from "./render-pdf.ts"

/** Makes the module that calls it a worker, which lays out its documents for `pdfsFrom`. */
export function servePdfs<Source>(document: (source: Source) => TDocumentDefinitions) {
  addEventListener("message", async ({ data }: MessageEvent<Source>) => {
    try {
      postMessage({ pdf: await renderPdf(document(data)) })
    } catch (failure) {
      postMessage({ failure })
    }
  })
}

/** For long documents: to lay one out takes seconds, in which the window would stand still. */
export const pdfsFrom = <Source>(worker: Worker) => ({
  render: (source: Source) =>
    new Promise<Blob>((resolve, reject) => {
      worker.onmessage = ({ data }) => ("pdf" in data ? resolve(data.pdf) : reject(data.failure))
      // It could not be loaded.
      worker.onerror = reject
      worker.postMessage(source)
    }),
  [Symbol.dispose]: () => worker.terminate(),
})
