import { mkdtempSync, rmSync } from "node:fs"
import { createServer, type Server } from "node:http"
import type { AddressInfo } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { serveBlankPage } from "../../../platform/windows/blank-page.ts"
import { startBrowser, stopBrowser } from "../../../platform/windows/browser.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"

/** Serves the given pages by path and starts the browser of the windows on them, with a data folder of its own. */
export async function startTestWindows(pages: Record<string, string>): Promise<() => Promise<void>> {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-windows-"))
  process.env.TENDALIX_DATA_FOLDER = folder
  const server: Server = createServer((request, response) =>
    serveBlankPage(request, response, () => {
      const page = pages[new URL(request.url ?? "/", "http://localhost").pathname]
      response.writeHead(page === undefined ? 404 : 200, { "Content-Type": "text/html; charset=utf-8" })
      response.end(page)
    }),
  )
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve))
  await startBrowser((server.address() as AddressInfo).port)
  return async () => {
    await stopBrowser()
    server.closeAllConnections()
    server.close()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** The page of a window, once it has loaded: type, click, read and take screenshots with it. */
export async function pageOf(window: AppWindow): Promise<Page> {
  await window.opened
  if (window.isLoading)
    await new Promise<void>((resolve, reject) => {
      window.once("loaded", resolve)
      window.once("closed", () => reject(new Error("The window closed before its page had loaded")))
    })
  return window.page()
}
