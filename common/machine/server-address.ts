/** Where a server listens unless its settings say otherwise. */
export const DEFAULT_PORT = 3800

/** "192.168.1.50" and "HTTP://192.168.1.50:3800/api/" are one address. Empty when nothing was typed. */
export function normalizeUrl(typed: string): string {
  const trimmed = typed.trim().replace(/\/+$/, "")
  if (!trimmed) return ""
  const address = /^https?:\/\//i.test(trimmed) ? trimmed : `http://${trimmed}`
  const url = URL.parse(address)
  return url ? `${url.protocol}//${url.hostname}:${url.port || DEFAULT_PORT}` : address
}

/** The machine that an address names; the address itself when it is none. */
export const hostOf = (address: string): string => URL.parse(address)?.hostname ?? address
