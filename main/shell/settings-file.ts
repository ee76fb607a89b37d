import { join } from "node:path"

/** Adds the folder's `.env`, if it has one, to the environment. What is set already holds. */
export function loadSettingsFile(folder: string): void {
  try {
    process.loadEnvFile(join(folder, ".env"))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error
  }
}
