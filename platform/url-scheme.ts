import { mkdir, readFile, writeFile } from "node:fs/promises"
import { homedir } from "node:os"
import { join } from "node:path"
import { DESKTOP_ENTRY, ICON_PATH } from "./identity.ts"
import { runCommand } from "./system/child-process.ts"
import { hasDisplay } from "./windows/browser.ts"

/**
 * Has the system start this application with each link of the scheme on its command line; false where it cannot.
 * macOS gives schemes to application bundles only, and a copy with a data folder of its own must not take the links
 * of the real installation.
 */
export async function registerUrlScheme(scheme: string): Promise<boolean> {
  if (process.platform === "darwin" || process.env.TENDALIX_DATA_FOLDER || !hasDisplay()) return false
  const command = [process.execPath, process.argv[1]!]
  await (process.platform === "win32" ? writeRegistry : writeDesktopEntry)(scheme, command)
  return true
}

async function writeRegistry(scheme: string, command: string[]): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`
  const line = [...command, "%1"].map((word) => `"${word}"`).join(" ")
  await runCommand("reg", ["add", key, "/ve", "/d", "URL:Tendalix", "/f"])
  await runCommand("reg", ["add", key, "/v", "URL Protocol", "/d", "", "/f"])
  await runCommand("reg", ["add", `${key}\\shell\\open\\command`, "/ve", "/d", line, "/f"])
}

/** Only where it must be: the plainest openers do not read quotes. */
function quoteForExec(word: string): string {
  const quoted = /^[\w/.@+-]+$/.test(word) ? word : `"${word.replace(/["`$\\]/g, "\\$&")}"`
  return quoted.replaceAll("\\", "\\\\").replaceAll("%", "%%")
}

/** The same file puts the application into the desktop's menu, and gives its notifications their name and icon. */
async function writeDesktopEntry(scheme: string, command: string[]): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), ".local", "share"), "applications")
  const name = `${DESKTOP_ENTRY}.desktop`
  const type = `x-scheme-handler/${scheme}`
  const entry = `[Desktop Entry]
Type=Application
Name=Tendalix
Comment=Sistema de Punto de Venta Profesional
Categories=Office;Finance;
Exec=${command.map(quoteForExec).join(" ")} %u
Path=${process.cwd()}
Icon=${ICON_PATH}
StartupWMClass=Tendalix
MimeType=${type};
`
  if ((await readFile(join(folder, name), "utf8").catch(() => "")) !== entry) {
    await mkdir(folder, { recursive: true })
    await writeFile(join(folder, name), entry)
  }
  await runCommand("xdg-mime", ["default", name, type])
}
