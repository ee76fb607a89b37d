import { createServer } from "node:http"
import type { AddressInfo } from "node:net"
import { fileURLToPath } from "node:url"
import serveStatic from "serve-static"
import { serveBlankPage } from "../../platform/windows/blank-page.ts"

const BUILT_PAGES = new URL("../../dist/renderer", import.meta.url)

/**
 * The port on this machine that serves the pages of the windows. In development that is the server that builds
 * them as they change; it outlives the back end, which starts anew with every change of its own.
 */
export async function servePages(): Promise<number> {
  const { TENDALIX_PAGE_PORT } = process.env
  if (TENDALIX_PAGE_PORT) return Number(TENDALIX_PAGE_PORT)

  const pages = serveStatic(fileURLToPath(BUILT_PAGES), {
    setHeaders: (response, path) => {
      // Every file but the page itself has its version in its name.
      const lasts = path.endsWith(".html") ? "no-cache" : "max-age=31536000, immutable"
      response.setHeader("Cache-Control", lasts)
    },
  })
  const server = createServer((request, response) => {
    serveBlankPage(request, response, () => pages(request, response, () => response.writeHead(404).end()))
  })
  return new Promise((resolve, reject) => {
    server.once("error", reject)
    server.listen(0, "127.0.0.1", () => resolve((server.address() as AddressInfo).port))
  })
}
