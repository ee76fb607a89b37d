/*
 * Sends a shop's data to a cloud account and takes this machine into that account's session.
 * `migrateToCloud` checks the input and turns errors into answers, while `runCloudMigration`
 * chooses between registering, making up for a failed upload and just signing in. `moveShop` does
 * the transfer in a fixed order while the shop is held: archive, size check, account, upload,
 * entry. A pending note, stored by e-mail, outlives a failed attempt and tells a later one that
 * its account still lacks the data.
 */
import { stat } from "node:fs/promises"
import { z } from "zod"
import type { CloudMigrationInput, CloudMigrationResult } from "../../../common/integrations/cloud-move.ts"
import { holdEverything } from "../../database/restore-flag.ts"
import { requireRight } from "../../identity/rights.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"
import { buildBackupName } from "../backup/archive-format.ts"
import { writeArchive } from "../backup/archive-writer.ts"
import { withDraft } from "../backup/backups-folder.ts"
import {
  checkEmailAvailable,
  describeCloudError,
  hasSalesSince,
  isRefusal,
  loginCloudAccount,
  registerCloudAccount,
  uploadBackup,
} from "./cloud-account.ts"
import {
  getCloudMigrationState,
  getPendingSince,
  setCloudMigrationDone,
  setUploadPending,
} from "./move-state.ts"

/** Makes this machine a till of the cloud service, and a server no longer. A start after `onEntered` finds it so. */
export type EnterCloudSession = (token: string, onEntered?: () => void) => Promise<unknown>

const DAY_MS = 86_400_000
/**
 * An archive of exactly 52,428,800 bytes still goes; one byte more does not.
 */
const MAX_CLOUD_ZIP_BYTES = 50 * 2 ** 20

const filled = z.string().trim().min(1)
/**
 * The other fields are trimmed, so a blank one fails. The password only needs one visible
 * character and keeps its spaces, which belong to it.
 */
const inputSchema = z.object({
  name: filled,
  lastname: filled,
  email: filled,
  password: z.string().regex(/\S/),
  company_name: filled,
})

/**
 * Tells a failure after the account was there from the earlier ones: only this kind is answered as
 * `retryable`.
 */
class UploadFailed extends Error {}

/**
 * Returning `never` leaves the result type of the call it is chained to as it was.
 */
function failAuthentication(cause: unknown): never {
  throw new Error(describeCloudError(cause, "No se pudo autenticar con la nube."), { cause })
}

function failUpload(cause: unknown): never {
  const fallback = "La cuenta se creó pero la subida de datos falló. Vuelve a intentar la migración."
  throw new UploadFailed(describeCloudError(cause, fallback), { cause })
}

/** Never fails: whatever went wrong is its answer. */
export async function migrateToCloud(
  raw: unknown,
  enterSession: EnterCloudSession,
): Promise<CloudMigrationResult> {
  const { data: input } = inputSchema.safeParse(raw)
  if (!input) return { success: false, message: "Datos incompletos para la migración a la nube." }
  try {
    // Without this `await` a rejection would go past the `catch` below.
    return await runCloudMigration(input, enterSession)
  } catch (error) {
    console.error("[config:migrate-to-cloud]", error)
    const message = describeCloudError(error, "Error inesperado durante la migración.")
    return { success: false, message, ...(error instanceof UploadFailed && { retryable: true }) }
  }
}

async function runCloudMigration(
  input: CloudMigrationInput,
  enterSession: EnterCloudSession,
): Promise<CloudMigrationResult> {
  const isServer = getAppMode() === "server"
  if (isServer) await requireRight("owner")
  const { done } = getCloudMigrationState()
  const isFree = await checkEmailAvailable(input.email).catch(failAuthentication)
  if (isFree && !isServer)
    throw new Error("La migración de datos solo se puede hacer desde el equipo servidor.")

  // A free address on a server that has already moved falls through to the sign-in, so no second
  // account is made.
  if (isFree && !done) {
    await moveShop(input, enterSession, () => register(input))
    return { success: true, created: true, migrated: true }
  }
  const token = await loginCloudAccount(input).catch(failAuthentication)
  if (isServer && (await isUploadOwed(input.email, token))) {
    await moveShop(input, enterSession, async () => {
      // Moves the note to this attempt: if the upload fails again, the day and the sales are
      // counted from here.
      setUploadPending(input.email, true)
      return token
    })
  } else await enterSession(token)
  // Read again, because `moveShop` may have just changed it.
  return { success: true, created: false, migrated: getCloudMigrationState().done }
}

/** An account that has lived on since the latest attempt is not replaced: one with a sale, or after a day any. */
async function isUploadOwed(email: string, token: string): Promise<boolean> {
  // A stored 0 is not the same as none: it means pending, but long ago, and so ends in the error
  // below.
  const since = getPendingSince(email)
  if (since === undefined) return false
  // The age is tested first, so an attempt from 25 hours ago is given up without asking the cloud
  // for sales.
  if (Date.now() - since < DAY_MS && !(await hasSalesSince(token, since))) return true
  // Dropped before the error, so that the next try finds nothing pending and signs in.
  setUploadPending(email, false)
  throw new Error(
    "La subida a esta cuenta quedó pendiente, y ya no se hará: reemplazaría lo que se haya hecho en ella desde entonces. Para llevar este negocio a la nube, usa otro correo. Para entrar a la cuenta como está, inténtalo de nuevo.",
  )
}

/** Noted beforehand: the account can come to be although its reply is lost, and would then stay empty. */
async function register(input: CloudMigrationInput): Promise<string> {
  setUploadPending(input.email, true)
  return registerCloudAccount(input).catch((error) => {
    // Only a refusal proves that no account was made. After any other failure the note has to
    // stay.
    if (isRefusal(error)) setUploadPending(input.email, false)
    return failAuthentication(error)
  })
}

/** Nobody sells from the archive on: such a sale would never reach the cloud. No account is made for a shop that does not fit. */
function moveShop(
  input: CloudMigrationInput,
  enterSession: EnterCloudSession,
  getToken: () => Promise<string>,
) {
  const move = () =>
    withDraft(async (path) => {
      const moment = new Date()
      const name = buildBackupName(moment, "cloud-migration")
      await writeArchive(path, {
        name,
        moment,
        author: { id: 0, full_name: `${input.name} ${input.lastname}` },
      })
      // Has to come before `getToken`, which may register the account.
      if ((await stat(path)).size > MAX_CLOUD_ZIP_BYTES) {
        throw new Error(
          "Tu respaldo supera el tamaño máximo permitido en la nube (50 MB). Contacta a soporte para migrar un volumen de datos tan grande.",
        )
      }
      const token = await getToken()
      await uploadBackup(token, name, path).catch(failUpload)
      // Handed over, not called: the move counts as done only once the session is entered, and
      // until then the note stays.
      await enterSession(token, setCloudMigrationDone)
    })
  return holdEverything(move, { isMove: true })
}
