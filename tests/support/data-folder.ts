import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { beforeEach, vi } from "vitest"

/** Gives each test of the calling file a machine that remembers nothing. */
export function useFreshDataFolder(): void {
  beforeEach(() => {
    const folder = mkdtempSync(join(tmpdir(), "tendalix-test-"))
    vi.stubEnv("TENDALIX_DATA_FOLDER", folder)
    return () => rmSync(folder, { recursive: true, force: true })
  })
}
