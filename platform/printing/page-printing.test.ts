/*
 * Prints one hidden window both ways, to a PDF in memory and to a print queue, and judges the
 * result by the page size written in the PDF. The window is opened once for all tests, on a page
 * served by the test's own setup. A small script takes the place of the lp command, so no printer
 * is needed.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { afterAll, beforeAll, expect, test, vi } from "vitest"
import { pageOf, startTestWindows } from "../../tests/support/drivers/windows.ts"
import { PAGE_ORIGIN } from "../windows/browser.ts"
import { type AppWindow, createWindow, getWindows } from "../windows/window.ts"
import { printSilently, printToPdf } from "./page-printing.ts"

let stop: () => Promise<void>
let window: AppWindow
beforeAll(async () => {
  stop = await startTestWindows({
    "/": "<title>Cierre</title><h1 style='background:red'>Resumen del día</h1>",
  })
  window = createWindow({ url: `${PAGE_ORIGIN}/`, width: 900, height: 1200, hidden: true })
  await pageOf(window)
})
afterAll(() => stop())

/**
 * Reads the page box in points, 72 to the inch: 80 mm is 226.8 and rounds to 227, 297 mm is 841.9
 * and rounds to 842. Latin-1 maps each byte to one character, so binary parts do no harm.
 */
const boxOf = (pdf: Uint8Array) =>
  /MediaBox \[([^\]]*)\]/
    .exec(Buffer.from(pdf).toString("latin1"))?.[1]
    ?.split(" ")
    .map(Number)
    .map(Math.round)

test.each([
  [{}, [0, 0, 612, 792]],
  [{ landscape: true }, [0, 0, 792, 612]],
  [{ size: { width: 80, height: 297 } }, [0, 0, 227, 842]],
] as const)("a hidden window prints to a PDF of the asked size: %j", async (paper, box) => {
  expect(boxOf(await printToPdf(window, paper))).toEqual(box)
  expect(getWindows()).toEqual([])
})

test("a silent print reaches the named queue, and a refusal carries the queue's reason", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-queue-"))
  const job = join(folder, "job")
  // Notes its arguments one per line, keeps its input as the job, and fails with a message when an
  // argument contains "Rota".
  writeFileSync(
    join(folder, "lp"),
    `#!/bin/sh\nprintf '%s\\n' "$@" > ${job}.args\ncat > ${job}\ncase "$*" in *Rota*) echo "lp: no existe" >&2; exit 1;; esac\n`,
  )
  chmodSync(join(folder, "lp"), 0o755)
  // The folder goes first so that this lp is found before a real one; the rest stays because the
  // script needs cat.
  vi.stubEnv("PATH", `${folder}:${process.env.PATH}`)
  try {
    await printSilently(window, { size: { width: 80, height: 297 } }, "Caja 1")
    expect(readFileSync(`${job}.args`, "utf8").split("\n")).toEqual(
      expect.arrayContaining(["-d", "Caja 1", "media=Custom.80x297mm"]),
    )
    expect(boxOf(readFileSync(job))).toEqual([0, 0, 227, 842])
    await expect(printSilently(window, {}, "Rota")).rejects.toThrow("lp: no existe")
  } finally {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  }
})
