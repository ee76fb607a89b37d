import { createHash } from "node:crypto"
import { once } from "node:events"
import { readFile, rm } from "node:fs/promises"
import { createServer } from "node:http"
import type { AddressInfo } from "node:net"
import { join } from "node:path"
import { encryptedStream, type UserFacingSocketConfig } from "baileys"
import { expect, test, vi } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { type ClientEvent, prepareClient, readVoiceNote } from "./client.ts"

// The real library, held to this machine: nothing here may reach the real service.
const server = vi.hoisted(() => ({ address: "" }))
vi.mock("baileys", async (importOriginal) => {
  const library = await importOriginal<typeof import("baileys")>()
  return {
    ...library,
    fetchLatestBaileysVersion: async () => ({ version: [2, 3000, 1] }),
    makeWASocket: (config: UserFacingSocketConfig) =>
      library.makeWASocket({ ...config, waWebSocketUrl: server.address }),
  }
})

useFreshDataFolder()

test("a connection ends at once, also when the other side no longer answers", async () => {
  const silent = createServer().on("upgrade", (request, socket) => {
    const accept = createHash("sha1")
      .update(`${request.headers["sec-websocket-key"]}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`)
      .digest("base64")
    socket.write(
      `HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`,
    )
  })
  await once(silent.listen(0, "127.0.0.1"), "listening")
  server.address = `ws://127.0.0.1:${(silent.address() as AddressInfo).port}`
  const greeted = once(silent, "upgrade")

  const events: ClientEvent[] = []
  const connect = await prepareClient(join(getDataFolder(), "whatsapp-auth"))
  const connection = connect({ onEvent: (event) => events.push(event), findSent: () => undefined })
  const [, socket] = await greeted
  await once(socket, "data")
  await connection.end()
  // It did not wait for the other side's farewell.
  expect(events).toEqual([])

  socket.destroy()
  await expect.poll(() => events).toEqual([{ kind: "close", isUnlinked: false }])
  silent.close()
})

test("a voice note is read as it was sent; one that breaks off or lies elsewhere fails", async () => {
  const voice = Buffer.alloc(100_000, "voz")
  const { mediaKey, encFilePath } = await encryptedStream(voice, "audio")
  const sent = await readFile(encFilePath)
  await rm(encFilePath)
  const read = async (audio = {}) => {
    const audioMessage = { mediaKey, directPath: "/v/t62/1", ...audio }
    const message = { key: {}, message: { ephemeralMessage: { message: { audioMessage } } } }
    return Buffer.concat(await Array.fromAsync(readVoiceNote(message, AbortSignal.timeout(5000))))
  }
  const answer = vi.spyOn(globalThis, "fetch")
  const pieces = (end: (controller: ReadableStreamDefaultController) => void) =>
    new Response(
      new ReadableStream({
        start(controller) {
          for (let at = 0; at < sent.length; at += 9999) controller.enqueue(sent.subarray(at, at + 9999))
        },
        pull: end,
      }),
    )

  answer.mockResolvedValueOnce(pieces((controller) => controller.close()))
  expect((await read()).equals(voice)).toBe(true)
  expect(String(answer.mock.lastCall![0])).toBe("https://mmg.whatsapp.net/v/t62/1")
  answer.mockResolvedValueOnce(pieces((controller) => controller.error(new Error("sin red"))))
  await expect(read()).rejects.toThrow("sin red")
  await expect(read({ directPath: "", url: "http://192.168.0.1/reboot" })).rejects.toThrow(
    "no es de WhatsApp",
  )
  expect(answer).toHaveBeenCalledTimes(2)
})
