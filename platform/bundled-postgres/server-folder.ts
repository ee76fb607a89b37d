import { execFile } from "node:child_process"
import { existsSync } from "node:fs"
import { chmod, chown, mkdir, mkdtemp, realpath, symlink } from "node:fs/promises"
import path from "node:path"
import { promisify } from "node:util"
import { findServerUser, type SystemUser } from "./server-user.ts"

/** Where root keeps what the server's user could not reach in root's home. */
export const SHARED_FOLDER = "/var/lib/tendalix"

export const serverFolderIn = (dataFolder: string) => path.join(dataFolder, "postgresql")

/**
 * The server's folder, inside the user's data folder. Root's home is closed to the server's user: there the data
 * folder holds a link to it.
 */
export async function prepareServerFolder(dataFolder: string, sharedFolder = SHARED_FOLDER): Promise<string> {
  const folder = serverFolderIn(dataFolder)
  const user = findServerUser(folder)
  if (!user) return folder
  if (!(await canEnter(path.dirname(dataFolder), user))) {
    if (!existsSync(folder)) {
      await mkdir(sharedFolder, { recursive: true, mode: 0o755 })
      await symlink(await mkdtemp(path.join(sharedFolder, "data-")), folder)
    }
  } else if (!(await canEnter(dataFolder, user))) {
    // The server's group may pass through, but neither list nor change anything.
    await chown(dataFolder, -1, user.gid)
    await chmod(dataFolder, 0o710)
  }
  return existsSync(folder) ? realpath(folder) : folder
}

const canEnter = (folder: string, user: SystemUser) =>
  promisify(execFile)("test", ["-x", folder], { ...user, cwd: "/" }).then(
    () => true,
    () => false,
  )
