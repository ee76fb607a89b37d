/*
 * Runs main.ts in a child process and checks how a refused start exits and what it prints.
 */
import { spawnSync } from "node:child_process"
import { join } from "node:path"
import { expect, test } from "vitest"

test("a data folder that can't be used ends the start with a sentence for the owner", () => {
  // A path below a file, which no user can turn into a folder.
  const folder = join(import.meta.filename, "data")
  const { status, stderr } = spawnSync(process.execPath, [join(import.meta.dirname, "main.ts")], {
    encoding: "utf8",
    env: { ...process.env, TENDALIX_DATA_FOLDER: folder },
  })
  expect([status, stderr]).toEqual([
    1,
    `[boot] Tendalix no pudo iniciar: No se puede escribir en la carpeta de datos, ${folder}. Haz que sea de tu usuario y vuelve a intentarlo.\n`,
  ])
})
