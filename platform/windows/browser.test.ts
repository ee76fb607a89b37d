/*
 * Puts a shell script in the browser's place, which records its arguments, prints typical
 * complaints and fails, then checks both the arguments and the reason passed on to the user.
 */
import { readFileSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { getDataFolder } from "../storage/data-folder.ts"
import { setDarkMode, startBrowser } from "./browser.ts"

useFreshDataFolder()

test("an ordinary user's browser keeps its sandbox, warns of nothing, starts dark in dark mode, and says why it can't start", async () => {
  vi.stubEnv("DISPLAY", ":0")
  vi.spyOn(process as { getuid(): number }, "getuid").mockReturnValue(1000)
  const program = join(getDataFolder(), "browser")
  // Only the middle line should survive: the first is a remark on the bus, the last a stack frame,
  // and the bracketed prefix is cut off.
  const said = [
    "[7:9:1227/154930.392710:ERROR:dbus/bus.cc:405] Failed to connect to the bus",
    "[7:7:1227/154930.492710:FATAL:content/browser/zygote_host/zygote_host_impl_linux.cc:128] No usable sandbox!",
    "#0 0x55d0c8f3d2b2 (/usr/lib/chromium/chromium+0x1234)",
  ]
  // What bars its windows may leave one without any unharmed.
  const windowless = 'case "$*" in *--headless*) exit;; *-pipe*) echo "$*" >"$0.values";; esac'
  writeFileSync(program, `#!/bin/sh\n${windowless}\ncat >&2 <<'END'\n${said.join("\n")}\nEND\nexit 1\n`, {
    mode: 0o700,
  })
  vi.stubEnv("TENDALIX_BROWSER", program)
  setDarkMode(true)
  // Five profiles are tried before the script is started once more without the pipe to learn the
  // reason.
  await expect(startBrowser(1)).rejects.toThrow(
    /^No se pudo iniciar el navegador de las ventanas: No usable sandbox!$/,
  )
  // That last start has no `-pipe` argument, so the file still holds those of a real launch.
  const values = readFileSync(`${program}.values`, "utf8").split(" ")
  expect(values).toEqual(expect.arrayContaining(["--test-type", "--force-dark-mode"]))
  expect(values).not.toContain("--no-sandbox")
})
