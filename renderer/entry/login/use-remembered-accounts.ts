import { useEffect, useState } from "react"
import { bridge } from "../../shell/bridge.ts"

async function fetchAccounts(): Promise<string[]> {
  const accounts = await bridge()
    .auth.getRememberedAccounts()
    .catch(() => [])
  return Array.isArray(accounts) ? accounts : []
}

/** Who has signed in on this machine before; signing in works without the list. */
export function useRememberedAccounts() {
  const [accounts, setAccounts] = useState<string[]>()
  useEffect(() => {
    fetchAccounts().then(setAccounts)
  }, [])
  const forget = (identifier: string) =>
    bridge()
      .auth.forgetAccount(identifier)
      .then(fetchAccounts)
      .then(setAccounts, () => {})
  return { accounts: accounts ?? [], loaded: accounts !== undefined, forget }
}
