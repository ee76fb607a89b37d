/** Makes the module that calls it a worker, which makes its files for `filesFrom`. */
export function serveFiles<Source>(make: (source: Source) => Promise<Blob>) {
  addEventListener("message", async ({ data }: MessageEvent<Source>) => {
    try {
      postMessage({ file: await make(data) })
    } catch (failure) {
      postMessage({ failure })
    }
  })
}

/** For files that grow with the data: to make a long one takes seconds, in which the window would stand still. */
export const filesFrom = <Source>(worker: Worker) => ({
  make: (source: Source) =>
    new Promise<Blob>((resolve, reject) => {
      worker.onmessage = ({ data }) => ("file" in data ? resolve(data.file) : reject(data.failure))
      // It could not be loaded.
      worker.onerror = reject
      worker.postMessage(source)
    }),
  [Symbol.dispose]: () => worker.terminate(),
})
