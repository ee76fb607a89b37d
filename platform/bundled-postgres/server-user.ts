import { readFileSync } from "node:fs"

export interface SystemUser {
  uid: number
  gid: number
}

/**
 * PostgreSQL refuses to run as root: started by root, it runs under this user of the system. Anybody else runs it
 * under their own name, and gets undefined here.
 */
export function findServerUser(): SystemUser | undefined {
  if (process.getuid?.() !== 0) return undefined
  const accounts = readFileSync("/etc/passwd", "utf8")
    .split("\n")
    .map((line) => line.split(":"))
  const account = ["postgres", "nobody"].flatMap((name) => accounts.filter((fields) => fields[0] === name))[0]
  if (!account) throw new Error("No hay un usuario del sistema sin privilegios para ejecutar PostgreSQL")
  return { uid: Number(account[2]), gid: Number(account[3]) }
}
