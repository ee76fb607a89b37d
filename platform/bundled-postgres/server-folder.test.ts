/*
 * Checks, as root on a real file system, that a data folder which the server's user can't reach
 * gets its server folder elsewhere.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, statSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { expect, onTestFinished, test } from "vitest"
import { prepareServerFolder } from "./server-folder.ts"

test.runIf(process.getuid?.() === 0)(
  "root's closed home stays closed: the server gets a linked folder",
  async () => {
    const machine = mkdtempSync(join(tmpdir(), "tendalix-machine-"))
    onTestFinished(() => rmSync(machine, { recursive: true }))
    // `mkdtemp` opens the folder to its owner alone, but the server's user must pass through it.
    chmodSync(machine, 0o755)
    const [dataFolder, shared] = [join(machine, "root/tendalix"), join(machine, "shared")]
    mkdirSync(dataFolder, { recursive: true, mode: 0o700 })

    const folder = await prepareServerFolder(dataFolder, shared)
    expect(folder.startsWith(shared)).toBe(true)
    // The second call follows the link that the first one made.
    expect(await prepareServerFolder(dataFolder, shared)).toBe(folder)
    expect(statSync(dataFolder).mode & 0o777).toBe(0o700)
  },
)
