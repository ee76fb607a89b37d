import { readFile } from "node:fs/promises"
import { IncomingMessage } from "node:http"
import { homedir } from "node:os"
import { basename, join, win32 } from "node:path"
import type { NoFile, PickZipReply, SaveZipReply } from "../../../common/integrations/backups.ts"
import { showOpenDialog, showSaveDialog } from "../../../platform/file-dialogs.ts"
import { writeWhole } from "../../../platform/storage/atomic-file.ts"
import { getToken } from "../../identity/stored-session.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { envelopeOf } from "../../service-access/lan/lan-client.ts"
import { openExchange, readReply } from "../../service-access/lan/lan-request.ts"
import { onRestored } from "./backup.routes.ts"

interface BackupShell {
  /** The server that this machine's windows work against; none while it cannot be reached. */
  getApiUrl(): string | null
  signOut(): unknown
}

const filters = [{ name: "Archivo ZIP", extensions: ["zip"] }]
const CANCELED: NoFile = { success: false, canceled: true }
/** A large shop's archive takes minutes, and its server is silent until it stands. */
const NO_TIME_LIMIT = 0

export function registerBackupController(shell: BackupShell): void {
  onRestored(shell.signOut)
  handle("backup:pick-zip", { access: "owner", run: () => pickZip().catch(reportFailure) })
  handle("backup:save-zip", {
    access: "by-route",
    run: ([{ id }]) => saveZip(shell.getApiUrl(), id).catch(reportFailure),
  })
}

function reportFailure(error: Error): NoFile {
  console.error("[backup]", error)
  return { success: false, error: error.message || "Error desconocido" }
}

/** Of the two ends only the disk has words for the user; the log has the rest. */
function tellWhy(cause: NodeJS.ErrnoException): never {
  const text =
    {
      ECONNRESET: "La descarga del respaldo se interrumpió",
      ENOSPC: "No hay espacio en el disco.",
    }[cause.code ?? ""] ?? "No se pudo guardar en esa carpeta."
  throw new Error(text, { cause })
}

async function pickZip(): Promise<PickZipReply> {
  const path = await showOpenDialog({ title: "Seleccionar archivo de respaldo", filters })
  return path ? { success: true, fileName: basename(path), data: await readFile(path) } : CANCELED
}

/** The archive flows from the server into the chosen file, and never through a window. */
async function saveZip(baseUrl: string | null, id: number | undefined): Promise<SaveZipReply> {
  if (!baseUrl) throw new Error("No hay conexión con el servidor")
  const [method, path] =
    id == null ? (["POST", "/backup"] as const) : (["GET", `/backup/${Number(id)}/download`] as const)
  const reply = await openExchange({ baseUrl, token: getToken() }, method, path, undefined, NO_TIME_LIMIT)
  if (!(reply instanceof IncomingMessage))
    throw new Error(`No hay conexión con el servidor (${reply.detail})`)
  const name = reply.headers["x-backup-name"]
  if (reply.statusCode !== 200 || typeof name !== "string") {
    throw new Error(envelopeOf(await readReply(reply)).error || "El servidor no envió el respaldo")
  }
  try {
    // Whichever slash a server puts into the name, it does not choose the folder.
    const defaultPath = join(homedir(), "Downloads", `${win32.basename(name)}.zip`)
    const filePath = await showSaveDialog({ title: "Guardar respaldo", filters, defaultPath })
    if (!filePath) return CANCELED
    await writeWhole(filePath, reply).catch(tellWhy)
    return { success: true, filePath }
  } finally {
    reply.destroy()
  }
}
