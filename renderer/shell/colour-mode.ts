import { create } from "zustand"
import type { ColorMode } from "../../common/machine/app-mode.ts"
import { readStored, writeStored } from "./window-storage.ts"

const STORAGE_KEY = "app_color_mode"

export const isAppColorMode = (value: unknown): value is ColorMode => value === "white" || value === "dark"

const storedMode = (): ColorMode => {
  const stored = readStored(STORAGE_KEY)
  return isAppColorMode(stored) ? stored : "white"
}

const applyToDom = (mode: ColorMode) => document.documentElement.classList.toggle("dark", mode === "dark")

interface ThemeStore {
  colorMode: ColorMode
  setColorMode: (mode: ColorMode) => void
}

export const useThemeStore = create<ThemeStore>(() => ({
  colorMode: storedMode(),
  setColorMode: (colorMode) => {
    show(colorMode)
    window.api?.theme.set(colorMode).catch(() => {})
  },
}))

function show(colorMode: ColorMode) {
  applyToDom(colorMode)
  writeStored(STORAGE_KEY, colorMode)
  useThemeStore.setState({ colorMode })
}

/** A choice made in another window holds here too. */
export const followTheme = () => window.api?.theme.onChanged(show)

/** Before the first paint: the window's own copy, without waiting for anybody. */
export const bootstrapThemeFromStorage = () => applyToDom(storedMode())

/** After the first paint: the back end's mode wins over the window's copy. */
export const hydrateThemeFromStore = async () => {
  const reply = await window.api?.theme.get().catch(() => undefined)
  const colorMode = reply?.success ? reply.payload?.color_mode : undefined
  if (isAppColorMode(colorMode)) show(colorMode)
}

/** The colour mode as a screen reads and changes it. */
export const useColorMode = () => {
  const colorMode = useThemeStore((store) => store.colorMode)
  const setColorMode = (mode: ColorMode) => {
    if (mode !== colorMode) useThemeStore.getState().setColorMode(mode)
  }
  return { colorMode, setColorMode, isPending: false, error: "" }
}
