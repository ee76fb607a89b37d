import { registerUrlScheme } from "../../platform/url-scheme.ts"
import { type AppWindow, getWindows } from "../../platform/windows/window.ts"
import { handle, sendTo } from "../service-access/bridge/channels.ts"
import { routeOf } from "./windows/app-windows.ts"

const SCHEME = "tendalix"

/** The start and boot windows close by themselves moments later: a link that they took would be lost with them. */
const isPassing = (window: AppWindow) => ["/", "/boot"].includes(routeOf(window))

/** One may open beside the dashboard, which is the better place for a link that waits. */
const isTill = (window: AppWindow) => routeOf(window).startsWith("/pos")

let pendingRoute: string | null = null

/** Goes on beside the start: no window waits for the desktop's own programs. */
export function registerProtocolClient(): void {
  registerUrlScheme(SCHEME).catch((error) =>
    console.warn("[deep-link] No se pudo registrar tendalix://:", error.message),
  )
}

export const findDeepLinkInArgv = (argv: string[]) =>
  argv.find((value) => value.toLowerCase().startsWith(`${SCHEME}://`))

/** Any web page can make such a link, so only the one that our e-mails carry leads anywhere. */
export function handleDeepLinkUrl(url: string): void {
  const link = URL.parse(url)
  if (link?.protocol !== `${SCHEME}:` || link.hostname.toLowerCase() !== "reset-password") {
    // Without the link itself: it may hold a token.
    console.warn("[deep-link] Enlace desconocido: se ignora")
    return
  }
  const token = link.searchParams.get("token")
  deliver(token === null ? "/reset-password" : `/reset-password?${new URLSearchParams({ token })}`)
}

/** Hands a route to the window in front, or keeps it for the next window that asks. */
function deliver(route: string): void {
  const [window] = getWindows()
  void window?.show()
  if (!window || window.isLoading || isPassing(window)) pendingRoute = route
  else sendTo(window, "deep-link:navigate", route)
}

export function registerDeepLinkController(): void {
  handle("deep-link:consume-pending", {
    access: "public",
    run: (_, window) => {
      if (isPassing(window) || isTill(window)) return null
      const route = pendingRoute
      pendingRoute = null
      return route
    },
  })
}
