import { mkdtempSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"

// For a test that names no data folder: its settings are neither those of the person who runs it nor of another file.
process.env.XDG_DATA_HOME = mkdtempSync(join(tmpdir(), "data-"))
