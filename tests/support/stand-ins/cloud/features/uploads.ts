import { invalidInput } from "../../../../../common/business-error.ts"
import type { BackupManifest } from "../../../../../main/integrations/backup/archive-format.ts"
import { unzip } from "../../../archives.ts"
import type { Cloud } from "../cloud.ts"

/** The archive of a shop that moves to the cloud. It is checked and noted, not loaded: its rows are in the one database. */
export default function uploads(cloud: Cloud) {
  const state = { received: [] as BackupManifest[] }

  cloud.route(
    "POST /backup/restore",
    async ({ form }) => {
      const file = (await form()).get("file")
      if (!(file instanceof File && file.type === "application/zip"))
        throw invalidInput("Falta el archivo .zip")
      const entries = await unzip(await file.bytes())
      const manifest: BackupManifest = JSON.parse(entries["manifest.json"] ?? "")
      const isWhole = manifest.tables.every(
        ({ name, count }) => JSON.parse(entries[`data/${name}.json`] ?? "").length === count,
      )
      if (!isWhole || file.name !== `${manifest.name}.zip`) throw invalidInput("Respaldo inválido")
      state.received.push(manifest)
    },
    { access: "owner" },
  )
  return state
}
