import { chmodSync, mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"

/** Whatever a test, its browser or its database makes under `tmpdir()` lies in one folder, which goes with the run. */
export default function makeTemporaryRoot() {
  // Short, since sockets lie below it; open, since PostgreSQL may run as another user.
  const root = mkdtempSync(join(tmpdir(), "tendalix-"))
  chmodSync(root, 0o755)
  // The last is the data folder where nobody names one: it must not be that of the person who runs the tests.
  Object.assign(process.env, { TMPDIR: root, TEMP: root, XDG_DATA_HOME: root })
  return () => rmSync(root, { recursive: true, force: true, maxRetries: 5 })
}
