import { showOpenDialog } from "../../../platform/file-dialogs.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { handleFromSqlite } from "./legacy-import.ts"

async function handlePickSqliteFile() {
  const path = await showOpenDialog({
    title: "Seleccionar archivo de base de datos SQLite",
    filters: [
      { name: "SQLite", extensions: ["db", "sqlite", "sqlite3"] },
      { name: "Todos", extensions: ["*"] },
    ],
  })
  return { canceled: path === null, path }
}

/** A new installation has nobody to sign in; once it has an owner the import asks for one itself, in every mode. */
export function registerImportDataController(): void {
  handle("import:pick-sqlite-file", { access: "public", run: handlePickSqliteFile })
  handle("import:from-sqlite", { access: "public", run: ([file]) => handleFromSqlite(file?.sqlitePath) })
}
