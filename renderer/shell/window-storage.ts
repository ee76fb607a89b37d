/** The window's own storage, shared by all windows of the application. It may be full or closed: a window works on without it. */
export const readStored = (key: string): string | null => {
  try {
    return window.localStorage.getItem(key)
  } catch {
    return null
  }
}

export const writeStored = (key: string, value: string): boolean => {
  try {
    window.localStorage.setItem(key, value)
    return true
  } catch {
    return false
  }
}

export const removeStored = (key: string) => {
  try {
    window.localStorage.removeItem(key)
  } catch {}
}

/** The keys that begin so. */
export const listStored = (prefix: string): string[] => {
  try {
    return Object.keys(window.localStorage).filter((key) => key.startsWith(prefix))
  } catch {
    return []
  }
}
