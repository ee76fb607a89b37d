import { mkdtempSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"

// A test that names no data folder shares its settings with no other file.
process.env.XDG_DATA_HOME = mkdtempSync(join(tmpdir(), "data-"))
