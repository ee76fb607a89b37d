/*
 * Tests the pipe transport against small shell processes in place of a browser: one echoes its
 * fourth channel to its fifth, the other ends at once.
 */
import { type ChildProcess, spawn } from "node:child_process"
import { once } from "node:events"
import { connect } from "puppeteer-core"
import { expect, test } from "vitest"
import { pipeTo } from "./browser-pipe.ts"

const start = (script: string): ChildProcess =>
  spawn("sh", ["-c", script], { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] })

test("messages of any size and language arrive whole and in order", async () => {
  // The first message is 3.6 MB in UTF-8, so it arrives in many pieces that may cut a character;
  // the empty one must still count as a message.
  const messages = ["ñ€🙂".repeat(400_000), "", ..."áéíóú"]
  const transport = pipeTo(start("exec cat <&3 >&4"))
  const heard: string[] = []
  const { promise, resolve } = Promise.withResolvers<void>()
  transport.onmessage = (message) => {
    heard.push(message)
    if (heard.length === messages.length) resolve()
  }
  for (const message of messages) transport.send(message)
  await promise
  transport.close()
  expect(heard.map((text, place) => text === messages[place])).toEqual(messages.map(() => true))
})

test("a browser that has ended before its driver listens is not waited for", async () => {
  const child = start("exit 1")
  const transport = pipeTo(child)
  // Only once this channel has closed does `send` throw instead of writing.
  await once(child.stdio[4]!, "close")
  await expect(connect({ transport })).rejects.toThrow("has ended")
})
