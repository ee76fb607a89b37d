import { enableCompileCache, flushCompileCache } from "node:module"
import { join } from "node:path"
import { findDataFolderFault, getDataFolder } from "../platform/storage/data-folder.ts"

const fault = findDataFolderFault()
if (fault) {
  console.error("[boot] Tendalix no pudo iniciar:", fault)
  process.exit(1)
}

// The back end runs from its sources. What was compiled at the last start halves the time that they take to load,
// so nothing else may be imported before this.
enableCompileCache(join(getDataFolder(), "compiled"))
await import("./shell/process.ts")
// Now rather than at the end: a till is often just switched off.
setTimeout(flushCompileCache, 3000)
