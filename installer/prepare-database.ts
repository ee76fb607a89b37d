// The boot of a server without its window: the same steps, told in the terminal.
import { randomBytes } from "node:crypto"
import { createInterface } from "node:readline/promises"
import { Writable } from "node:stream"
import type { BootEvent, CredentialsRequest } from "../common/machine/boot.ts"
import { closeDataSource } from "../main/database/data-source.ts"
import { BootOrchestrator } from "../main/shell/boot/boot-orchestrator.ts"
import { BOOT_STEPS } from "../main/shell/boot/boot-texts.ts"
import { stopBundledPostgres } from "../main/shell/boot/bundled-postgres.ts"
import { envFileIn } from "../main/shell/boot/env-file.ts"
import { loadSettingsFile } from "../main/shell/settings-file.ts"
import { getDataFolder } from "../platform/storage/data-folder.ts"

async function askHidden(question: string): Promise<string> {
  const silence = new Writable({ write: (_text, _encoding, done) => done() })
  using terminal = createInterface({ input: process.stdin, output: silence, terminal: true })
  process.stdout.write(`${question}: `)
  return await terminal.question("").finally(() => console.log())
}

/** Nobody needs to know the application's password: only the settings file holds it. */
async function answer({ reason, hint = "Contraseña" }: CredentialsRequest) {
  if (reason === "new-app-password") return randomBytes(24).toString("base64url")
  if (process.stdin.isTTY) return askHidden(hint)
  throw new Error(
    `Hace falta: ${hint}\nEjecuta el instalador en una terminal, o abre Tendalix con «npm start».`,
  )
}

const USE_BUNDLED =
  "También sirve el PostgreSQL incluido: TENDALIX_FIND_POSTGRES=false bash installer/install.sh"

let last: BootEvent | undefined
const boot = new BootOrchestrator((event) => {
  last = event
  const label = "stepId" in event && BOOT_STEPS.find(({ id }) => id === event.stepId)?.label
  if (event.kind === "step-progress") console.log(`  ${event.message}`)
  if (event.kind === "step-success") console.log(`✓ ${label}: ${event.message}`)
  if (event.kind === "step-error") console.error(`✗ ${label}: ${event.message}\n${event.hint ?? ""}`.trim())
  if (event.kind === "aborted") console.error(event.reason)
  if (event.kind === "step-error" && event.canUseBundled) console.error(USE_BUNDLED)
  if (event.kind === "credentials-required") {
    if (event.request.canUseBundled) console.error(USE_BUNDLED)
    answer(event.request).then(
      (password) => boot.submitCredentials({ reason: event.request.reason, password }),
      (error: Error) => boot.cancel(error.message),
    )
  }
})

for (const folder of [".", getDataFolder()]) loadSettingsFile(folder)
await boot.start()
// An address that no longer connects is replaced at the second try.
if (last?.kind === "step-error" && last.stepId === "open-datasource") await boot.retry()
await closeDataSource()
await stopBundledPostgres()

if (last?.kind !== "complete") process.exit(1)
console.log(
  `Tendalix está listo; su configuración está en ${envFileIn(getDataFolder())}. Ábrelo con «npm start».`,
)
