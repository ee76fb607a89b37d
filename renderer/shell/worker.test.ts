/*
 * Runs both ends of the worker exchange in one thread, with the two ports of a `MessageChannel` in
 * place of the worker's global scope and its owner.
 */
import { expect, test, vi } from "vitest"
import { resultsFrom, serveResults } from "./worker.ts"

test("a failure comes back with its text, also when the rest of it fits no message", async () => {
  const { port1, port2 } = new MessageChannel()
  vi.stubGlobal("addEventListener", port1.addEventListener.bind(port1))
  vi.stubGlobal("postMessage", port1.postMessage.bind(port1))
  port1.start()
  // A function can't be cloned into a message, hence the one in `cause`.
  serveResults(async (file: string) => {
    throw new Error(`No se pudo leer ${file}.`, { cause: () => {} })
  })
  const result = resultsFrom(port2 as unknown as Worker).make("lista.csv")
  await expect(result).rejects.toThrow("No se pudo leer lista.csv.")
  port1.close()
})
