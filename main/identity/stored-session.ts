import {
  getSetting,
  getTextSetting,
  removeSetting,
  setSetting,
} from "../../platform/storage/settings-store.ts"

const TOKEN = "access_token"
const REMEMBERED_ACCOUNTS = "remembered_accounts"
const MOST_ACCOUNTS = 10

/** The token with which this machine's windows and its calls to another server sign their requests. */
export const getToken = (): string | null => getTextSetting(TOKEN) ?? null
export const setToken = (token: string): void => setSetting(TOKEN, token)
export const removeToken = (): void => removeSetting(TOKEN)

/** Who has signed in on this machine, the latest first; never a password. */
export function getRememberedAccounts(): string[] {
  const stored = getSetting(REMEMBERED_ACCOUNTS)
  return Array.isArray(stored) ? stored.filter((account) => typeof account === "string") : []
}
export const rememberAccount = (account: string): void =>
  setSetting(REMEMBERED_ACCOUNTS, [account, ...othersThan(account)].slice(0, MOST_ACCOUNTS))
export const forgetAccount = (account: string): void => setSetting(REMEMBERED_ACCOUNTS, othersThan(account))

const othersThan = (account: string) => getRememberedAccounts().filter((other) => other !== account)
