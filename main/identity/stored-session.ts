import {
  getSetting,
  getTextSetting,
  removeSetting,
  setSetting,
} from "../../platform/storage/settings-store.ts"

const TOKEN = "access_token"
const REMEMBERED_ACCOUNTS = "remembered_accounts"
const MOST_ACCOUNTS = 10

/**
 * The last change of the token, if a full disk could not take it. It holds for this process: otherwise nobody could
 * sign in, and an ended session would come back, whose windows open and close again and again.
 */
let unsaved: { token: string | null } | undefined

/** The token with which this machine's windows and its calls to another server sign their requests. */
export function getToken(): string | null {
  // The disk may have room again, and the next start should be the same person's.
  if (unsaved) change(unsaved.token)
  return unsaved ? unsaved.token : (getTextSetting(TOKEN) ?? null)
}
export const setToken = (token: string): void => change(token)
export const removeToken = (): void => change(null)

function change(token: string | null): void {
  try {
    if (token === null) removeSetting(TOKEN)
    else setSetting(TOKEN, token)
    unsaved = undefined
  } catch (error) {
    if (unsaved?.token !== token)
      console.error("[sesión] El cambio no se pudo guardar:", (error as Error).message)
    unsaved = { token }
  }
}

/** Who has signed in on this machine, the latest first; never a password. */
export function getRememberedAccounts(): string[] {
  const stored = getSetting(REMEMBERED_ACCOUNTS)
  return Array.isArray(stored) ? stored.filter((account) => typeof account === "string") : []
}
export const rememberAccount = (account: string): void =>
  setSetting(REMEMBERED_ACCOUNTS, [account, ...othersThan(account)].slice(0, MOST_ACCOUNTS))
export const forgetAccount = (account: string): void => setSetting(REMEMBERED_ACCOUNTS, othersThan(account))

const othersThan = (account: string) => getRememberedAccounts().filter((other) => other !== account)
