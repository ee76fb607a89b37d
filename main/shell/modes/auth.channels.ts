import { takeRenewed } from "../../identity/session-renewal.ts"
import {
  forgetAccount,
  getRememberedAccounts,
  getToken,
  rememberAccount,
  removeToken,
  setToken,
} from "../../identity/stored-session.ts"
import { claimsOf, setSessionFromToken } from "../../identity/tokens.ts"
import { requestFlush } from "../../sales/outbox/outbox.ts"
import { broadcast, handle, listen } from "../../service-access/bridge/channels.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"
import { stopHttpServer } from "../server/http-server.ts"
import { closeAllChildWindows } from "../windows/child-window-registry.ts"
import { createSignUpWindow } from "../windows/main-windows.ts"
import { openWorkplace } from "../windows/till-windows.ts"
import { replaceWindows } from "../windows/window-swap.ts"
import { openFirstWindow, signOut } from "./entry-flow.ts"
import { tellBusinessIsLeft } from "./mode-switches.ts"

const done = { success: true }

/** The way in and out of the application: open to all, since nobody is signed in yet. */
export function registerAuthenticationController() {
  handle("auth:init-app", { access: "public", run: openFirstWindow })
  handle("auth:set-token", {
    access: "public",
    run: async ([token]) => {
      if (!token) return { success: false, message: "Token is required" }
      // A till would sell what it shows into the business of the new token. What it holds waits for the way back.
      if (claimsOf(token).company_id !== claimsOf(getToken()).company_id) tellBusinessIsLeft()
      await closeAllChildWindows()
      setToken(token)
      await setSessionFromToken(token)
      // Other tills would go on selling into books that nobody looks at any more.
      if (getAppMode() === "cloud") await stopHttpServer()
      // Sales that waited for this person can go now.
      requestFlush()
      return done
    },
  })
  handle("auth:get-token", { access: "public", run: getToken })
  handle("auth:renew-token", { access: "public", run: ([token, renewed]) => takeRenewed(token, renewed) })
  handle("auth:remove-token", {
    access: "public",
    run: () => {
      removeToken()
      return done
    },
  })
  handle("auth:get-remembered-accounts", { access: "public", run: getRememberedAccounts })
  handle("auth:remember-account", {
    access: "public",
    run: ([account]) => {
      rememberAccount(account)
      return done
    },
  })
  handle("auth:forget-account", {
    access: "public",
    run: ([account]) => {
      forgetAccount(account)
      return done
    },
  })
  handle("auth:open-dashboard", {
    access: "public",
    run: async () => {
      await openWorkplace()
      return done
    },
  })
  listen("auth:session-ended", { access: "public", run: () => broadcast("auth:session-ended") })
  handle("auth:logout", {
    access: "public",
    run: async () => {
      // Whoever only leaves for a moment has a sale in hand.
      tellBusinessIsLeft()
      await signOut()
      return done
    },
  })
  handle("go:sign-up", {
    access: "public",
    run: () => replaceWindows(createSignUpWindow),
  })
}
