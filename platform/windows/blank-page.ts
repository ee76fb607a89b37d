import type { IncomingMessage, ServerResponse } from "node:http"
import { isDarkMode, PAGE_ORIGIN } from "./browser.ts"

// What a window stands on until its own page has painted. It has the origin of the screens, because the browser
// keeps a page on show only until the next one of the same origin is ready: else it paints white in between.

const FOLDER = "/ventana/"

/** The browser opens a window where it last had one of the same path, which is what `name` is for. */
export const blankPageAddress = (name: string, title = "Tendalix"): string =>
  `${PAGE_ORIGIN}${FOLDER}${name}?${new URLSearchParams({ title, scheme: isDarkMode() ? "dark" : "light" })}`

/** Whoever serves the pages of the windows puts this first. */
export function serveBlankPage({ url }: IncomingMessage, response: ServerResponse, next: () => void): void {
  if (!url?.startsWith(FOLDER)) return void next()
  const query = new URL(url, PAGE_ORIGIN).searchParams
  const title = (query.get("title") ?? "").replace(/[&<]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  const [scheme, ground] =
    query.get("scheme") === "dark" ? ["dark", "hsl(228 18% 8%)"] : ["light", "hsl(42 14% 95%)"]
  response.writeHead(200, { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-store" })
  response.end(
    `<!doctype html><html lang="es-CO" style="color-scheme:${scheme};background:${ground}"><title>${title}</title>`,
  )
}
