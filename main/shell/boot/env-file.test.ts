/*
 * Checks reading and rewriting the settings file on real files in a fresh data folder: which
 * address is read, which permissions the file and its backup get, and which lines survive a new
 * address.
 */
import { readFileSync, statSync, writeFileSync } from "node:fs"
import { expect, test } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { envFileIn, readEnvDatabaseUrl, writeEnvFile } from "./env-file.ts"

useFreshDataFolder()

test.each([
  ["# DATABASE_URL=a\n\nDATABASE_URL=\n", null],
  ["PORT=1\r\n DATABASE_URL = a=b \r\n", "a=b"],
  ["OLD_DATABASE_URL=a\n", null],
  // As the start reads it: the last line holds, without its quotes.
  ['DATABASE_URL=a\nexport DATABASE_URL="b" # nueva', "b"],
])("the file %j names %s", (content, address) => {
  writeFileSync(envFileIn(getDataFolder()), content)
  expect(readEnvDatabaseUrl(getDataFolder())).toBe(address)
})

test("the file and the backup of the one before are private", () => {
  const path = envFileIn(getDataFolder())
  // The old file starts out readable by others, so the backup must get its own mode 0600 rather
  // than take over 0644.
  writeFileSync(path, "DATABASE_URL=old", { mode: 0o644 })
  expect(writeEnvFile(getDataFolder(), "new")).toEqual({ path, backed: true })
  expect(readFileSync(path, "utf8")).toMatch(
    /^# Generado por el flujo de boot el \d{4}-\d\d-\d\d \d\d:\d\d:\d\d\nDATABASE_URL=new\n$/,
  )
  expect(readFileSync(`${path}.bak`, "utf8")).toBe("DATABASE_URL=old")
  expect([path, `${path}.bak`].map((file) => statSync(file).mode & 0o777)).toEqual([0o600, 0o600])
})

test("a new address leaves the settings that the owner has added", () => {
  const { path } = writeEnvFile(getDataFolder(), "old")
  writeFileSync(path, "# Caja 1\nHTTP_SERVER_PORT=3801", { flag: "a" })
  writeEnvFile(getDataFolder(), "new")
  // The first line is skipped because it holds the time. The old header and address are gone, the
  // owner's lines keep their order, and the last empty string comes from the closing line break.
  const [, ...lines] = readFileSync(path, "utf8").split("\n")
  expect(lines).toEqual(["DATABASE_URL=new", "# Caja 1", "HTTP_SERVER_PORT=3801", ""])
})
