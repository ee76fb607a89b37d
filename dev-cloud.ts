import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { withDatabase } from "./bench/database.ts"
import { fillShop } from "./bench/shop/fill-shop.ts"
import type { BusinessMode } from "./common/access/profile.ts"
import { generateToken } from "./main/identity/tokens.ts"
import { startCloud } from "./tests/support/stand-ins/cloud/cloud.ts"

// npm run dev:cloud -- restaurant
// The application in cloud mode, against the stand-in and a made-up shop. Nothing of it outlives the run.

const MODES: BusinessMode[] = ["retail", "restaurant", "lender"]
const posMode = MODES.find((mode) => mode === (process.argv[2] ?? "retail"))
if (!posMode) {
  console.error(`Name one of: ${MODES.join(", ")}`)
  process.exit(1)
}

const folder = mkdtempSync(join(tmpdir(), "tendalix-cloud-"))
process.env.TENDALIX_DATA_FOLDER = folder
const environment = { ...process.env, DATABASE_URL: undefined }

try {
  await withDatabase(async () => {
    const { owner, cashiers, password } = await fillShop()
    await using cloud = await startCloud({ posMode, electronicBilling: posMode !== "lender" })
    await cloud.addSamples(owner)
    const settings = { app_mode: "cloud", access_token: await generateToken(owner) }
    writeFileSync(join(folder, "settings.json"), JSON.stringify(settings))
    console.log(`Accounts: ${[owner, ...cashiers].map(({ username }) => username).join(", ")}`)
    console.log(`Password: ${password}`)

    const application = spawn(process.execPath, ["dev.ts"], {
      stdio: "inherit",
      env: { ...environment, TENDALIX_CLOUD_API_URL: cloud.url },
    })
    for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => application.kill(signal))
    await once(application, "exit")
  })
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}
