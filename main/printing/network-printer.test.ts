/*
 * Checks sending to a network printer against local servers with awkward manners: slow and
 * talkative, breaking off, never closing, or no longer reading. startPrinter opens such a server
 * and returns a printer setting that points to it, while the test decides what its socket does.
 */
import { once } from "node:events"
import { type AddressInfo, createServer, type Socket } from "node:net"
import { buffer } from "node:stream/consumers"
import { setTimeout as wait } from "node:timers/promises"
import { expect, onTestFinished, test, vi } from "vitest"
import { sendToPrinter } from "./network-printer.ts"
import { printDocument } from "./print-document.ts"

/** A printer with habits of its own, until the test ends. */
async function startPrinter(serve: (socket: Socket) => unknown) {
  const sockets: Socket[] = []
  // Half-open, the printer's side stays up after the sender has ended, so the test chooses when to
  // close. Paused, nothing is read until the test reads.
  const server = createServer({ allowHalfOpen: true, pauseOnConnect: true }, (socket) => {
    // Without a listener, the error of a reset socket would be thrown.
    sockets.push(socket.on("error", () => {}))
    serve(socket)
  }).listen(0, "127.0.0.1")
  await once(server, "listening")
  onTestFinished(() => {
    for (const socket of sockets) socket.destroy()
    server.close()
  })
  const { port } = server.address() as AddressInfo
  return { mode: "network", brand: "epson", ip: "127.0.0.1", port } as const
}

const printReceipt = (config: Awaited<ReturnType<typeof startPrinter>>) =>
  printDocument(config, "Error", (printer) => {
    for (let line = 1; line <= 100; line++) printer.println(`Producto ${line}`)
    printer.println("TOTAL")
  })

test("a slow printer that talks meanwhile gets the whole receipt", async () => {
  const paper = Promise.withResolvers<Buffer>()
  const config = await startPrinter(async (socket) => {
    socket.write("\x14\x00\x00\x0f")
    socket.once("end", () => socket.end())
    await wait(200)
    paper.resolve(buffer(socket))
  })
  expect(await printReceipt(config)).toEqual({ success: true })
  expect((await paper.promise).toString()).toMatch(/TOTAL\n$/)
})

test("a receipt that broke off was not printed", async () => {
  const config = await startPrinter((socket) => {
    // The reset comes after the connection was made, hence the message about breaking off and not
    // the one about no answer.
    socket.once("readable", () => socket.resetAndDestroy())
  })
  expect(await printReceipt(config)).toEqual({
    success: false,
    message: `Error: La impresora 127.0.0.1:${config.port} dejó de recibir antes de terminar. Revisa el papel y vuelve a imprimir.`,
  })
})

test("a printer that never closes nor falls silent is believed once it has all, and one that stops reading is not", async () => {
  // Only the time-outs are faked. The interval that sends the status has to run for real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  onTestFinished(() => void vi.useRealTimers())
  const hasAll = Promise.withResolvers<void>()
  const { port } = await startPrinter((socket) => {
    socket.once("end", hasAll.resolve).resume()
    const status = setInterval(() => socket.write("\x14"), 20)
    socket.once("close", () => clearInterval(status))
  })
  const believed = sendToPrinter("127.0.0.1", port, Buffer.from("Hola"))
  await hasAll.promise
  vi.advanceTimersByTime(5000)
  await believed

  const hasSome = Promise.withResolvers<void>()
  const stuck = await startPrinter((socket) => {
    socket.once("readable", hasSome.resolve)
  })
  // 32 MiB are more than the system's buffers take in, so the write can't finish. The expectation
  // is attached before the clock moves, so the rejection finds a handler.
  const refused = expect(sendToPrinter("127.0.0.1", stuck.port, Buffer.alloc(2 ** 25))).rejects.toThrow(
    "dejó de recibir",
  )
  await hasSome.promise
  vi.advanceTimersByTime(5000)
  await refused
})
