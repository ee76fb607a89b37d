import { getBaseUrl } from "../http/base-url.ts"

/** What an image element can show of a stored address: a path on the server gets the server's address. */
export function resolveImageSrc(address: string | null | undefined): string | undefined {
  const source = address?.trim()
  if (!source) return undefined
  return source.startsWith("/") && !source.startsWith("//") ? `${getBaseUrl()}${source}` : source
}
