/*
 * Checks which way `startAgain` delivers a command line: through the browser's socket or by
 * starting the program. The pretend browser is a shell script that writes down its arguments, with
 * a socket beside it when an answer is given.
 */
import { once } from "node:events"
import { existsSync, readFileSync, symlinkSync, writeFileSync } from "node:fs"
import { createServer } from "node:net"
import { join } from "node:path"
import { expect, onTestFinished, test } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { getDataFolder } from "../storage/data-folder.ts"
import { startAgain } from "./second-start.ts"

useFreshDataFolder()

/** A program that notes its command line, and a socket that answers as given. */
async function pretendBrowser(answer?: string) {
  const profile = getDataFolder()
  const [executable, note] = [join(profile, "browser"), join(profile, "started")]
  writeFileSync(executable, `#!/bin/sh\necho "$@" > ${note}\n`, { mode: 0o700 })
  const heard: string[] = []
  if (answer) {
    const server = createServer((socket) =>
      socket.once("data", (data) => {
        heard.push(...String(data).split("\0"))
        // Ending the connection matters as much as the answer: `handOver` reads until the stream
        // ends.
        socket.end(answer)
      }),
    )
    await once(server.listen(join(profile, "socket")), "listening")
    onTestFinished(() => void server.close())
  }
  // Without a server the link leads nowhere, so connecting fails and `handOver` gives false.
  symlinkSync(join(profile, "socket"), join(profile, "SingletonSocket"))
  const started = () => existsSync(note) && readFileSync(note, "utf8")
  return { browser: { connected: true }, executable, profile, sharedArguments: ["--shared"], heard, started }
}

test("a browser that listens gets the command line, and no program is started", async () => {
  const browser = await pretendBrowser("ACK")
  await startAgain(browser, "--app=a b")
  // NUL separates the values, so "--app=a b" stays whole despite its space.
  expect(browser.heard).toEqual(["START", process.cwd(), browser.executable, "--shared", "--app=a b"])
  expect(browser.started()).toBe(false)
})

test.each([
  ["is out of reach", undefined],
  ["does not take it", "SHUTDOWN"],
])("one whose socket %s is started again", async (_, answer) => {
  const browser = await pretendBrowser(answer)
  await startAgain(browser, "--app=a")
  // `startAgain` returns once the process is spawned, possibly before the script has written its
  // note.
  await expect.poll(browser.started).toBe("--shared --app=a\n")
})

test("one that has ended is not", async () => {
  const ended = { ...(await pretendBrowser()), browser: { connected: false } }
  // The handover fails first, for want of a socket; then `connected: false` stops the start.
  await expect(startAgain(ended, "--app=a")).rejects.toThrow("The browser has ended")
})
