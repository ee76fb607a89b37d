/*
 * Starts a window: the set-up calls run first, the root is created, and the first render waits for
 * the API address, the snapshot's identification and the deep links. If one of these fails, a
 * message fills the window and the routes are not mounted. Otherwise the router is rendered inside
 * AppProvider, which puts the query cache and the tooltips around it, with alerts and announcer
 * beside it.
 */
import { PersistQueryClientProvider } from "@tanstack/react-query-persist-client"
import { Unplug } from "lucide-react"
import { type ReactNode, StrictMode, useEffect } from "react"
import { createRoot } from "react-dom/client"
import { RouterProvider } from "react-router"
import { followClock } from "./business-clock.ts"
import { bootstrapThemeFromStorage, followTheme, hydrateThemeFromStore } from "./colour-mode.ts"
import { initApiUrl } from "./http/base-url.ts"
import { followSessionEnd } from "./http/force-logout.ts"
import { queryClient } from "./http/query-client.ts"
import { identifySnapshot, persistOptions, watchSnapshotWrites } from "./http/query-snapshot.ts"
import { Announcer } from "./kit/announcer.tsx"
import { actOnceWhenHeld } from "./kit/keyboard/held-keys.ts"
import { keepTabInDialog } from "./kit/keyboard/tab-in-dialog.ts"
import { Alerts } from "./kit/layers/alerts.tsx"
import { TooltipProvider } from "./kit/layers/tooltip.tsx"
import { useEscapeOnTop } from "./kit/layers/use-escape-on-top.ts"
import { followOtherWindows } from "./operations/refresh.ts"
import { followDeepLinks } from "./routing/deep-links.ts"
import { FullWindowMessage } from "./routing/full-window-message.tsx"
import { dashboardRoutes } from "./routing/route-table.tsx"

function AppProvider({ children }: { children: ReactNode }) {
  // Hooks called here run above the providers returned below, so a query hook in this component
  // would find no client.
  useEscapeOnTop()
  useEffect(() => {
    // StrictMode runs this twice on mount in development.
    hydrateThemeFromStore()
  }, [])
  return (
    <PersistQueryClientProvider client={queryClient} persistOptions={persistOptions}>
      <TooltipProvider>
        {children}
        <Alerts />
        <Announcer />
      </TooltipProvider>
    </PersistQueryClientProvider>
  )
}

/** The start of every window. No screen is there before its requests know where to go. */
export const bootstrap = async () => {
  bootstrapThemeFromStorage()
  followTheme()
  actOnceWhenHeld()
  keepTabInDialog()
  watchSnapshotWrites()
  followOtherWindows()
  followClock()
  followSessionEnd()
  const page = createRoot(document.getElementById("root")!)
  try {
    // One rejection is enough to end up in the catch; the other promise is not waited for.
    await Promise.all([identifySnapshot(initApiUrl()), followDeepLinks()])
  } catch (failure) {
    console.error(failure)
    page.render(
      <FullWindowMessage icon={Unplug} title="Esta ventana no pudo abrirse">
        Ciérrala y ábrela otra vez desde Tendalix.
      </FullWindowMessage>,
    )
    // Going on would replace the message, since both renders share one root.
    return
  }
  page.render(
    <StrictMode>
      <AppProvider>
        <RouterProvider router={dashboardRoutes} />
      </AppProvider>
    </StrictMode>,
  )
}
