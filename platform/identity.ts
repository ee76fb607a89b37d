import { join } from "node:path"

/** The name under which a Linux desktop knows the application: that of its `.desktop` file. */
export const DESKTOP_ENTRY = "tendalix"

export const ICON_PATH = join(import.meta.dirname, "../resources/logo.svg")
