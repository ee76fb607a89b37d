/*
 * Checks on Linux, with the command runner mocked, that a copy with its own data folder registers
 * nothing, while one without it writes the desktop entry and calls `xdg-mime` once.
 */
import { readFileSync } from "node:fs"
import { join } from "node:path"
import { expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../tests/support/data-folder.ts"
import { getDataFolder } from "./storage/data-folder.ts"
import { runCommand } from "./system/child-process.ts"
import { registerUrlScheme } from "./url-scheme.ts"

vi.mock("./system/child-process.ts")
useFreshDataFolder()

test.runIf(process.platform === "linux")(
  "only the real installation has the desktop send it its links",
  async () => {
    const folder = getDataFolder()
    vi.stubEnv("XDG_DATA_HOME", folder)
    vi.stubEnv("DISPLAY", ":0")
    expect(await registerUrlScheme("tendalix")).toBe(false)

    vi.stubEnv("TENDALIX_DATA_FOLDER", undefined)
    process.argv[1] = "/mi tienda/100% $uya/main.ts"
    expect(await registerUrlScheme("tendalix")).toBe(true)
    const entry = readFileSync(join(folder, "applications", "tendalix.desktop"), "utf8")
    // Quoting first turns `$uya` into `\$uya`; the entry format then needs that backslash doubled
    // and `%` written as `%%`, or it would read as a field code like the final `%u`.
    expect(entry).toContain(String.raw` "/mi tienda/100%% \\$uya/main.ts" %u`)
    expect(runCommand).toHaveBeenCalledExactlyOnceWith("xdg-mime", [
      "default",
      "tendalix.desktop",
      "x-scheme-handler/tendalix",
    ])
  },
)
