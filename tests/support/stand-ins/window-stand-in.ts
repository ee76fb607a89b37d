import { vi } from "vitest"

/** The few things of a window that the shell's logic needs, for tests that draw nothing. */
export const standInWindow = (api: object) => {
  const stored = new Map<string, string>()
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: vi.fn((key: string, value: string) => void stored.set(key, value)),
    removeItem: (key: string) => void stored.delete(key),
  }
  const location = { replace: vi.fn(), reload: vi.fn() }
  vi.stubGlobal("document", { querySelectorAll: () => [] })
  vi.stubGlobal("window", { api, localStorage: storage, location, addEventListener: vi.fn() })
  return { stored, storage, location }
}
