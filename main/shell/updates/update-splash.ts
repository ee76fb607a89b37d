/*
 * Builds the markup of a small window with a spinner and a warning, in the colours of the
 * machine's colour mode, and has a function sent as source text write it into a blank page.
 */
import { blankPageAddress } from "../../../platform/windows/blank-page.ts"
import { type AppWindow, createWindow } from "../../../platform/windows/window.ts"
import { getColorMode } from "../../service-access/machine/machine-settings.ts"

/**
 * Keep quiet at six hex digits: the spinner's track appends 40 as alpha, so #94A3B8 becomes
 * #94A3B840, a quarter opaque.
 */
const COLOURS = {
  dark: { ground: "#070B16", ink: "#F1F5F9", quiet: "#94A3B8", warning: "#FBBF24", ring: "#8B9CFA" },
  white: { ground: "#F8FAFC", ink: "#0F172A", quiet: "#475569", warning: "#B45309", ring: "#2F44BC" },
}

/** Runs inside the page. */
function draw(html: string): void {
  // While the page is still loading the body may not exist; once DOMContentLoaded fires the state
  // has moved on, and the second call writes.
  if (document.readyState !== "loading") document.body.innerHTML = html
  else document.addEventListener("DOMContentLoaded", () => draw(html))
}

/** A page of its own, without the bridge: the screens' files are about to be replaced. */
export function createUpdateInstallSplash(): AppWindow {
  const { ground, ink, quiet, warning, ring } = COLOURS[getColorMode()]
  const page = `<style>
  body { height: 100vh; margin: 0; display: grid; place-content: center; justify-items: center; gap: 8px;
    background: ${ground}; color: ${quiet}; font: 13px "Segoe UI", system-ui, sans-serif; user-select: none }
  div { width: 36px; height: 36px; margin-bottom: 10px; border: 3px solid ${quiet}40; border-top-color: ${ring};
    border-radius: 50%; animation: spin 900ms linear infinite }
  h1 { margin: 0; color: ${ink}; font-size: 17px; font-weight: 600 }
  strong { color: ${warning} }
  @keyframes spin { to { rotate: 1turn } }
</style>
<div></div>
<h1>Instalando la última actualización…</h1>
<strong>No apagues el equipo</strong>
<span>Tendalix se reiniciará solo cuando termine.</span>`
  const url = blankPageAddress("actualizacion")
  const splash = createWindow({ url, width: 420, height: 270, resizable: false })
  // The function travels as source text, so it can use nothing of this module but its argument;
  // JSON.stringify escapes the markup's quotes and line breaks into a valid literal.
  splash.runInShellWorld(`(${draw})(${JSON.stringify(page)})`)
  return splash
}
