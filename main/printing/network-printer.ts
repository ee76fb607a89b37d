import { connect } from "node:net"

/** A printer that is out of reach costs the person as much as one that never closes. */
const PATIENCE_MS = 5000
/** For what a printer still takes in after that: one that was out of paper, for instance. */
const LEFT_OPEN_MS = 60_000

/**
 * Sends the commands of one print. The system takes them at once, however slowly the printer reads, so only the printer
 * can tell that it has them all: by closing the connection. Until then it stays open, and what the printer says is read,
 * or the system would throw the rest away. Some never close; they are believed after a while.
 */
export function sendToPrinter(host: string, port: number, commands: Buffer): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const socket = connect({ host, port })
  let isConnected = false
  const fail = (cause?: unknown) => {
    console.error("[impresora]", cause)
    const printer = `La impresora ${host}:${port}`
    const message = isConnected
      ? `${printer} dejó de recibir antes de terminar. Revisa el papel y vuelve a imprimir.`
      : `${printer} no responde. Revisa que esté encendida y conectada a la red.`
    reject(new Error(message, { cause }))
  }
  // Not the socket's own time-out, which a printer that goes on telling its status would put off for ever.
  let timer = setTimeout(() => {
    if (!socket.writableFinished) return socket.destroy(new Error("ETIMEDOUT"))
    resolve()
    timer = setTimeout(() => socket.destroy(), LEFT_OPEN_MS).unref()
    socket.unref()
  }, PATIENCE_MS)
  socket
    .once("connect", () => {
      isConnected = true
    })
    .once("error", fail)
    .once("close", () => {
      clearTimeout(timer)
      resolve()
    })
    .resume()
    .end(commands)
  return promise
}
