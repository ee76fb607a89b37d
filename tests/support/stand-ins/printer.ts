import { once } from "node:events"
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import { type AddressInfo, createServer } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { buffer } from "node:stream/consumers"
import { onTestFinished, vi } from "vitest"
import { PATIENCE_MS } from "../patience.ts"

/** A thermal printer on the network, until the test ends. */
export async function startPrinter() {
  const jobs: Buffer[] = []
  const server = createServer(async (socket) => jobs.push(await buffer(socket))).listen(0, "127.0.0.1")
  await once(server, "listening")
  const switchOff = () => new Promise<void>((resolve) => server.close(() => resolve()))
  onTestFinished(switchOff)
  const { port } = server.address() as AddressInfo
  return {
    config: { mode: "network", brand: "epson", ip: "127.0.0.1", port } as const,
    switchOff,
    /** The bytes of the oldest job that was not taken yet. */
    nextJob: () => vi.waitUntil(() => jobs.shift(), { timeout: PATIENCE_MS, interval: 10 }),
  }
}

/** The upper half of code page 850. */
const LETTERS =
  "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0"

/** The lines that an Epson printer puts on paper for a job. */
export const paperOf = (job: Buffer): string[] =>
  [...job]
    .map((byte) => LETTERS[byte - 128] ?? String.fromCharCode(byte))
    .join("")
    // biome-ignore lint/suspicious/noControlCharactersInRegex: the printer's commands begin with them
    .replace(/\x1b@|\x1b[tEMad!].|\x1d[V!]./gs, "")
    .trimEnd()
    .split("\n")

const QUEUES = `printer Caja/1 is idle.  enabled since Mon 02 Mar 2026
\\tDescription: Epson de la caja
printer Oficina disabled since Mon 02 Mar 2026 -
\\tPaused
system default destination: Oficina
`

/** Puts a printing system with the queues "Caja/1" and "Oficina" on the path; any other queue refuses its job. */
export function installPrintQueues() {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-queues-"))
  const job = join(folder, "job")
  const programs = {
    lpstat: `printf '${QUEUES}'`,
    lp: `echo "$*" > ${job}.values; cat > ${job}
case "$*" in *"-d Caja/1"*|*"-d Oficina"*) ;; *-d*) echo "lp: no existe" >&2; exit 1;; esac`,
  }
  for (const [name, script] of Object.entries(programs))
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  const { PATH } = process.env
  process.env.PATH = `${folder}:${PATH}`
  onTestFinished(() => {
    process.env.PATH = PATH
    rmSync(folder, { recursive: true })
  })
  return {
    lastJob: () => ({ values: readFileSync(`${job}.values`, "utf8").trim(), bytes: readFileSync(job) }),
  }
}
