/*
 * Answers the backup routes: it lists, makes and hands out archives, and previews or runs a
 * restore. Both restore handlers pass through withArchive, which opens a stored archive when the
 * path has an id and otherwise spools the body into a draft, then lends the open archive to a
 * callback. For a real restore that callback runs inside holdEverything, so the shop stands still
 * only after the archive has arrived and been opened. The listener given to onRestored runs once a
 * restore has succeeded.
 */
import { AsyncLocalStorage } from "node:async_hooks"
import { createWriteStream } from "node:fs"
import type { Readable } from "node:stream"
import { pipeline } from "node:stream/promises"
import { BusinessError, forbidden, invalidInput, notFound } from "../../../common/business-error.ts"
import { holdEverything, refuseSecondRestore } from "../../database/restore-flag.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import type { Right } from "../../identity/rights.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"
import { describeFailure } from "../../service-access/rest/failure-reply.ts"
import { FileReply } from "../../service-access/rest/file-reply.ts"
import { pathId } from "../../service-access/rest/request-values.ts"
import { type RouteRequest, resource } from "../../service-access/rest/resource.ts"
import { type OpenArchive, parseBackupZip } from "./archive-reader.ts"
import { generateBackup, listBackups, loadBackupFromLog, type StoredBackup } from "./backups.ts"
import { withDraft } from "./backups-folder.ts"
import { executeRestore } from "./restore.ts"
import { buildRestorePreview } from "./restore-preview.ts"

/**
 * This is 2,147,483,648 bytes, and an upload of exactly that size still passes.
 */
const MOST_UPLOAD_BYTES = 2 * 2 ** 30
const FILE_IS_GONE = "Archivo de respaldo no encontrado en el servidor"

type RestoreSource = { type: "log"; id: number; name: string } | { type: "upload" }

export const backups = resource("/backup", {
  "GET /": { access: "owner", run: listBackups },
  "POST /": { access: "owner", run: async () => asDownload(await generateBackup(getCurrentUser())) },
  "GET /:id/download": {
    access: "owner",
    run: async (request) => {
      const backup = await loadBackupFromLog(logIdOf(request))
      if (!backup) throw notFound("Respaldo no encontrado")
      if (!backup.isReadable) throw notFound(FILE_IS_GONE)
      return asDownload(backup)
    },
  },
  "POST /restore/preview": { access: checkRestoreAccess, run: handleRestorePreview },
  "POST /restore": { access: checkRestoreAccess, run: handleRestoreExecute },
  "POST /:id/restore/preview": { access: checkRestoreAccess, run: handleRestorePreview },
  "POST /:id/restore": { access: checkRestoreAccess, run: handleRestoreExecute },
})

/**
 * The save channel takes the name from X-Backup-Name and treats a reply without it as a failure,
 * so the header must stay.
 */
const asDownload = ({ name, filePath }: StoredBackup) =>
  new FileReply(filePath, {
    "Content-Type": "application/zip",
    "Content-Disposition": `attachment; filename="${name}.zip"`,
    "X-Backup-Name": name,
  })

function logIdOf(request: RouteRequest): number {
  // An id such as abc becomes NaN and is refused here, as are 0 and negatives, before pathId reads
  // it.
  const id = Number(request.params.id)
  if (!Number.isFinite(id) || id <= 0) throw invalidInput("ID inválido")
  return pathId(request)
}

/**
 * Runs for each request, so a change of mode counts at once. Outside server mode even the owner is
 * refused.
 */
function checkRestoreAccess(): Right {
  if (getAppMode() !== "server") throw forbidden("La restauración solo está permitida desde la PC servidor")
  return "owner"
}

function handleRestorePreview(request: RouteRequest) {
  return withArchive(request, async ({ manifest }, source) => ({
    ...(await buildRestorePreview(manifest)),
    source,
  })).catch(refuseWith(400, "Respaldo inválido"))
}

let afterRestore = () => {}

/** Names what this machine does once a restore has been answered. It runs in nobody's name. */
export function onRestored(listener: () => unknown): void {
  // bind keeps the async context of the registration. Without it the listener would run in the
  // context of the request that restored.
  afterRestore = AsyncLocalStorage.bind(listener)
}

async function handleRestoreExecute(request: RouteRequest) {
  // Asked before the body is spooled, so a second restore is turned away without waiting for its
  // upload.
  refuseSecondRestore()
  // The shop goes on selling while the archive arrives: an upload can be slow, and its sender can fall asleep.
  const outcome = await withArchive(request, (archive, source) =>
    holdEverything(async () => {
      const { manifest, warnings } = await buildRestorePreview(archive.manifest)
      const { snapshot, summary } = await executeRestore(archive, getCurrentUser())
      return { source, snapshot, manifest, summary, warnings, requireReauth: true }
    }),
  ).catch(refuseWith(500, "Error al restaurar"))
  // A failed restore has thrown by now. setImmediate puts the listener off until this handler has
  // returned its outcome.
  setImmediate(afterRestore)
  return outcome
}

/** Whatever an archive makes fail is told in its own words, under one status. What ails the machine, as everywhere else. */
const refuseWith = (status: number, fallback: string) => (error: Error) => {
  // These keep their own status: an upload over the limit stays a 413 and does not become the 400
  // or 500 given here.
  if (error instanceof BusinessError || describeFailure(error).status === 503) throw error
  console.error("[backup]", error)
  throw new BusinessError(error.message || fallback, { status })
}

/** Opens the stored archive that the path names, or else the one in the body. */
async function withArchive<Result>(
  request: RouteRequest,
  use: (archive: OpenArchive, source: RestoreSource) => Promise<Result>,
): Promise<Result> {
  const open = async (path: string, source: RestoreSource) => {
    using archive = await parseBackupZip(path)
    // The await matters: returning the bare promise would dispose of the archive while the
    // callback still reads it.
    return await use(archive, source)
  }
  if (request.params.id === undefined) {
    return withDraft(async (path) => {
      // Undefined when there is no upload, 0 when it is empty; both are refused.
      const size = request.upload && (await spool(request.upload, path))
      if (!size) throw invalidInput("No se recibió ningún archivo .zip en el cuerpo de la solicitud")
      return open(path, { type: "upload" })
    })
  }
  const id = logIdOf(request)
  const backup = await loadBackupFromLog(id)
  if (!backup?.isReadable) throw invalidInput(FILE_IS_GONE)
  return open(backup.filePath, { type: "log", id, name: backup.name })
}

/** Answers the size. */
async function spool(upload: Readable, path: string): Promise<number> {
  let size = 0
  async function* withinLimit() {
    // The connection must outlive a refusal, to carry it.
    for await (const bytes of upload.iterator({ destroyOnReturn: false })) {
      size += bytes.length
      // Checked before the bytes are passed on, so the chunk that crosses the limit is not
      // written.
      if (size > MOST_UPLOAD_BYTES)
        throw new BusinessError("La solicitud es demasiado grande", { status: 413 })
      yield bytes
    }
  }
  await pipeline(withinLimit, createWriteStream(path, { flags: "wx", mode: 0o600 }))
  return size
}
