import { existsSync, mkdirSync, readlinkSync, rmSync, writeFileSync } from "node:fs"
import { hostname } from "node:os"
import { join } from "node:path"

/**
 * After a power cut the browser's own mark stays in its profile. It ignores that of a process that has gone, but not
 * the one of another computer, which is what a new host name or a copied data folder make of it.
 */
function forgetOtherHost(folder: string): void {
  let holder: string
  try {
    holder = readlinkSync(join(folder, "SingletonLock"))
  } catch {
    return
  }
  if (holder.slice(0, holder.lastIndexOf("-")) === hostname()) return
  for (const name of ["Lock", "Socket", "Cookie"]) rmSync(join(folder, `Singleton${name}`), { force: true })
}

/**
 * Makes a new profile behave as an application and not as a browser. Above all it must not offer to keep passwords,
 * or suggest what was typed before: the next person at the till would get them.
 */
export function prepareProfile(folder: string, headless: boolean): void {
  forgetOtherHost(folder)
  const file = join(folder, "Default", "Preferences")
  if (existsSync(file)) return
  const preferences = {
    credentials_enable_service: false,
    autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
    browser: { enable_spellchecking: false },
    translate: { enabled: false },
    profile: {
      password_manager_leak_detection: false,
      default_content_setting_values: { automatic_downloads: 1 },
    },
    // A window without toolbars shows no list of downloads: who exports a file chooses where it goes.
    download: { prompt_for_download: !headless },
    download_bubble: { partial_view_enabled: false },
  }
  mkdirSync(join(folder, "Default"), { recursive: true, mode: 0o700 })
  writeFileSync(file, JSON.stringify(preferences))
}
