/*
 * Lets pages show desktop notifications and set the badge count. What a page sends is taken as
 * unknown and cut, dropped or clamped before it reaches the platform.
 */
import { ICON_PATH } from "../../platform/identity.ts"
import { setBadgeCount, showNotification } from "../../platform/notifications.ts"
import { handle, sendTo } from "../service-access/bridge/channels.ts"

const MAX_TITLE = 120
const MAX_BODY = 400
const MAX_BADGE = 999
/**
 * Lets "/dashboard/sales?id=3" through, but neither "/dashboards" nor an address with a scheme.
 */
const DASHBOARD_ROUTE = /^\/dashboard([/?][\w\-/?=&.%]*)?$/

/** Never through the middle of an emoji: the desktop's bus refuses half a character. */
const cut = (text: unknown, most: number) =>
  typeof text === "string" ? [...text.trim()].slice(0, most).join("") : ""

function sanitizeNotificationRequest(request: unknown) {
  // Object() turns null or undefined into an empty object, so a missing request ends as one
  // without a title.
  const { title, body, route } = Object(request) as Record<string, unknown>
  const cleaned = { title: cut(title, MAX_TITLE), body: cut(body, MAX_BODY) }
  if (!cleaned.title) return undefined
  return { ...cleaned, route: typeof route === "string" && DASHBOARD_ROUTE.test(route) ? route : undefined }
}

export function registerSystemNotificationController(): void {
  handle("notifications:show", {
    access: "public",
    run: async ([request], window) => {
      const notification = sanitizeNotificationRequest(request)
      if (!notification) return { shown: false }
      const { title, body, route } = notification
      const onClick = () => {
        // The click may come long after the window was closed.
        if (window.isDestroyed) return
        void window.show()
        if (route) sendTo(window, "notifications:navigate", route)
      }
      return { shown: await showNotification({ title, body, icon: ICON_PATH, onClick }) }
    },
  })
  handle("notifications:set-badge", {
    access: "public",
    run: ([given]) => {
      const count = Number(given)
      // 3.7 becomes 3 and 5000 becomes 999; negative, infinite or non-numeric input clears the
      // badge.
      return setBadgeCount(Number.isFinite(count) && count > 0 ? Math.min(Math.trunc(count), MAX_BADGE) : 0)
    },
  })
}
