import { execFile } from "node:child_process"
import { randomBytes } from "node:crypto"
import { chown, mkdir, readFile, rm, writeFile } from "node:fs/promises"
import { createServer } from "node:net"
import { userInfo } from "node:os"
import path from "node:path"
import { promisify } from "node:util"
import { type Binaries, findBinaries, type SystemUser, unprivilegedUser } from "./binaries.ts"

const run = promisify(execFile)

export interface ServerOptions {
  /** Holds the cluster, its sockets and its log; made at first use. */
  folder: string
  /** Server settings beside those of the cluster, as `name=value`. */
  settings?: string[]
}

export interface BundledServer {
  pid: number
  port: number
  /** The host of a local connection. */
  socketFolder: string
  /** The role that the user who started the application has over a local connection, without a password. */
  administrator: string
  stop(): Promise<void>
}

/** Starts the server of a folder; the first start makes the cluster. */
export async function startServer({ folder, settings = [] }: ServerOptions): Promise<BundledServer> {
  const user = unprivilegedUser()
  const binaries = await findBinaries()
  const data = path.join(folder, "data")
  await mkdir(folder, { recursive: true, mode: 0o755 })
  if (user) await chown(folder, user.uid, user.gid)
  if (!(await hasCluster(data))) await createCluster(binaries, data, user)

  const port = await freePort()
  const options = [`port=${port}`, `unix_socket_directories=${folder}`, ...settings]
  await run(
    binaries.pgCtl,
    [
      "start",
      "--silent",
      "--wait",
      ...["--pgdata", data],
      ...["--log", path.join(folder, "server.log")],
      ...["--options", options.map((option) => `-c "${option}"`).join(" ")],
    ],
    { ...user, cwd: folder },
  )
  return {
    pid: Number((await readFile(path.join(data, "postmaster.pid"), "utf8")).split("\n")[0]),
    port,
    socketFolder: folder,
    administrator: userInfo().username,
    stop: async () => {
      await run(binaries.pgCtl, ["stop", "--silent", "--mode", "fast", "--pgdata", data], {
        ...user,
        cwd: folder,
      })
    },
  }
}

async function hasCluster(data: string): Promise<boolean> {
  return readFile(path.join(data, "PG_VERSION")).then(
    () => true,
    () => false,
  )
}

/** Its administrator is the user who starts the application: local connections need no password. */
async function createCluster(binaries: Binaries, data: string, user: SystemUser | undefined) {
  const passwordFile = path.join(path.dirname(data), `${randomBytes(8).toString("hex")}.tmp`)
  await writeFile(passwordFile, randomBytes(24).toString("base64url"), { mode: 0o600 })
  if (user) await chown(passwordFile, user.uid, user.gid)
  try {
    await run(
      binaries.initdb,
      [
        ...["--pgdata", data, "--username", userInfo().username, "--pwfile", passwordFile],
        ...["--auth-local", "peer", "--auth-host", "scram-sha-256"],
        ...["--encoding", "UTF8", "--locale", "C", "--locale-provider", "icu", "--icu-locale", "es-CO"],
        "--no-instructions",
      ],
      { ...user, cwd: path.dirname(data) },
    )
  } catch (error) {
    await rm(data, { recursive: true, force: true })
    throw error
  } finally {
    await rm(passwordFile, { force: true })
  }
}

function freePort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const probe = createServer()
    probe.on("error", reject)
    probe.listen(0, "127.0.0.1", () => {
      const address = probe.address()
      probe.close(() => resolve((address as { port: number }).port))
    })
  })
}
