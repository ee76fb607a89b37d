import { existsSync, mkdirSync, writeFileSync } from "node:fs"
import { join } from "node:path"

/**
 * Makes a new profile behave as an application and not as a browser. Above all it must not offer to keep passwords,
 * or suggest what was typed before: the next person at the till would get them.
 */
export function prepareProfile(folder: string, headless: boolean): void {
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
