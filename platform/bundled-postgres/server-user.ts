import { readFileSync, statSync } from "node:fs"
import path from "node:path"

export interface SystemUser {
  uid: number
  gid: number
}

/** The server's files, inside its folder. */
export const dataIn = (folder: string) => path.join(folder, "data")

/**
 * PostgreSQL refuses to run as root: started by root, it runs under another user of the system. That is the owner of
 * the data where there are some, whichever users the system has got since. Anybody else than root runs it under their
 * own name, and gets undefined here.
 */
export function findServerUser(folder: string): SystemUser | undefined {
  if (process.getuid?.() !== 0) return undefined
  const accounts = readFileSync("/etc/passwd", "utf8")
    .split("\n")
    .map((line) => line.split(":"))
  const owner = statSync(dataIn(folder), { throwIfNoEntry: false })?.uid
  const account =
    accounts.find(([, , uid]) => owner && Number(uid) === owner) ??
    accounts.find(([name]) => name === "postgres") ??
    accounts.find(([name]) => name === "nobody")
  if (!account) throw new Error("No hay un usuario del sistema sin privilegios para ejecutar PostgreSQL")
  return { uid: Number(account[2]), gid: Number(account[3]) }
}
