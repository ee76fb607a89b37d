/*
 * Looks for a browser by walking candidate paths lazily and stopping at the first that may be
 * executed. The lists are in order of preference, and the browser is the outer loop: Chrome in the
 * last folder still wins over Chromium in the first.
 */
import { accessSync, constants } from "node:fs"
import { delimiter, join } from "node:path"

const commands = [
  "google-chrome-stable",
  "google-chrome",
  "chromium",
  "chromium-browser",
  "microsoft-edge-stable",
  "microsoft-edge",
]
const macApplications = ["Google Chrome", "Chromium", "Microsoft Edge"]
const windowsPrograms = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
  "Chromium\\Application\\chrome.exe",
]

function* usualPlaces(): Generator<string> {
  const { PATH = "", ProgramFiles, LOCALAPPDATA, HOME = "" } = process.env
  if (process.platform === "win32") {
    for (const program of windowsPrograms)
      for (const root of [ProgramFiles, process.env["ProgramFiles(x86)"], LOCALAPPDATA])
        if (root) yield join(root, program)
    return
  }
  if (process.platform === "darwin") {
    for (const name of macApplications)
      for (const root of ["/Applications", join(HOME, "Applications")])
        yield join(root, `${name}.app`, "Contents", "MacOS", name)
  }
  // Runs on macOS too, after its application folders. Empty entries are dropped because joining
  // one with a command would give a path relative to the working folder.
  const folders = PATH.split(delimiter).filter(Boolean)
  for (const command of commands)
    for (const folder of [...folders, "/usr/bin", "/usr/local/bin", "/snap/bin"]) yield join(folder, command)
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** An installed browser of the Chromium family; `TENDALIX_BROWSER` names one outside the usual places. */
export function findBrowser(): string | undefined {
  const chosen = process.env.TENDALIX_BROWSER
  // A chosen path that can't be executed gives undefined, without falling back to the usual
  // places.
  if (chosen) return isExecutable(chosen) ? chosen : undefined
  return usualPlaces().find(isExecutable)
}
