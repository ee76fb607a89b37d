import { failureText } from "./http/api-error.ts"

/** Makes the module that calls it a worker, which does its work for `resultsFrom`. */
export function serveResults<Source, Result>(make: (source: Source) => Promise<Result>) {
  addEventListener("message", async ({ data }: MessageEvent<Source>) => {
    try {
      postMessage({ result: await make(data) })
    } catch (failure) {
      // As a text: what an error holds besides is lost in a message, or keeps it from being sent at all.
      postMessage({ failure: failureText(failure, "") })
    }
  })
}

/** For work that grows with the data: it takes seconds, in which the window would stand still. */
export const resultsFrom = <Source, Result>(worker: Worker) => ({
  make: (source: Source) =>
    new Promise<Result>((resolve, reject) => {
      worker.onmessage = ({ data }) =>
        "result" in data ? resolve(data.result) : reject(new Error(data.failure))
      // It could not be loaded, or broke down. What the browser says of that is for its console.
      worker.onerror = () => reject(new Error())
      worker.postMessage(source)
    }),
  /** What is still being made never comes, nor a failure. */
  [Symbol.dispose]: () => worker.terminate(),
})
