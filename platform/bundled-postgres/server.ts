import { execFile, spawn } from "node:child_process"
import { once } from "node:events"
import { chown, mkdir, readdir, readFile, rename, rm, stat } from "node:fs/promises"
import { createServer, type Socket } from "node:net"
import { userInfo } from "node:os"
import path from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import { promisify } from "node:util"
import { crc32 } from "node:zlib"
import { writePrivateFile } from "../storage/atomic-file.ts"
import { SHARED_FOLDER } from "./server-folder.ts"
import { findServerPrograms, type ServerPrograms } from "./server-programs.ts"
import { findServerUser, type SystemUser } from "./server-user.ts"
import { shellQuote } from "./shell-quote.ts"

const run = promisify(execFile)

/**
 * Below the range from which systems take the ports of outgoing connections, and not PostgreSQL's own. It follows
 * from the folder, so that two installations on one machine don't take turns on one port.
 */
const preferredPort = (folder: string) => 24000 + (crc32(folder) % 8000)

/** The path of a socket holds about a hundred bytes. */
const socketFolderOf = (folder: string) => (Buffer.byteLength(folder) > 85 ? "/tmp" : folder)

export interface BundledServer {
  port: number
  versionMajor: number
  /** The host of a local connection, which needs no password. */
  socketFolder: string
  /** The role that a local connection has: an administrator, named as whoever started the application. */
  administrator: string
  /** Starts it again on its port if it has died, as when the system ran short of memory. */
  revive(): Promise<void>
  /** Stops what this process started; a server that it found running belongs to another copy. */
  stop(): Promise<void>
}

interface Place {
  folder: string
  data: string
  programs: ServerPrograms
  user: SystemUser | undefined
}

/**
 * Starts the server whose data are in a folder, or joins it where it runs already. The first start makes the data;
 * a temporary server gives up safety for speed, and its folder goes with it.
 */
export async function startServer(folder: string, { temporary = false } = {}): Promise<BundledServer> {
  const user = findServerUser()
  const programs = await findServerPrograms(user, path.join(SHARED_FOLDER, "postgresql"))
  const place = { folder, data: path.join(folder, "data"), programs, user }
  await mkdir(folder, { recursive: true, mode: 0o700 })
  if (user) await chown(folder, user.uid, user.gid)
  if (!(await exists(place.data))) await createData(place)

  const access = {
    versionMajor: Number(await readFile(path.join(place.data, "PG_VERSION"), "utf8")),
    socketFolder: socketFolderOf(folder),
    administrator: userInfo().username,
  }
  const running = await findRunningPort(place)
  const port = running ?? (await choosePort(folder, temporary))
  let stopOurs: (() => Promise<void>) | undefined
  let reviving: Promise<void> | undefined

  async function start() {
    await launch(place, [
      `port=${port}`,
      `unix_socket_directories="${access.socketFolder}"`,
      ...(temporary ? ["fsync=off", "full_page_writes=off", "max_connections=300"] : []),
    ])
    stopOurs ??= stopWithThisProcess(place, temporary)
  }

  if (!running) await start()
  return {
    ...access,
    port,
    revive() {
      reviving ??= findRunningPort(place)
        .then((alive) => (alive ? undefined : start()))
        .finally(() => {
          reviving = undefined
        })
      return reviving
    },
    async stop() {
      await Promise.allSettled([reviving])
      await stopOurs?.()
    },
  }
}

/** Local connections prove who they are by their user of the system, all others by password. */
async function createData({ data, folder, programs, user }: Place) {
  const draft = `${data}.new`
  await rm(draft, { recursive: true, force: true })
  await run(
    programs.initdb,
    [
      ...["--pgdata", draft, "--username", userInfo().username],
      ...["--auth-local", "peer", "--auth-host", "scram-sha-256"],
      ...["--encoding", "UTF8", "--locale", "C", "--locale-provider", "icu", "--icu-locale", "es-CO"],
      ...["--set", "log_checkpoints=off"],
    ],
    { ...user, cwd: folder },
  )
  await rename(draft, data)
}

async function launch({ data, folder, programs, user }: Place, settings: string[]) {
  const log = path.join(folder, "server.log")
  const options = settings.map((setting) => `-c ${shellQuote(setting)}`).join(" ")
  try {
    await run(
      programs.pg_ctl,
      ["start", "--silent", "--timeout", "300", "--pgdata", data, "--log", log, "--options", options],
      { ...user, cwd: folder },
    )
  } catch (error) {
    throw new Error(`PostgreSQL no pudo iniciar; el motivo está en ${log}`, { cause: error })
  }
}

/**
 * The port of the server that works on these data now. After an unclean end its notes stay behind, and their process
 * number may belong to another program by then: PostgreSQL would take that for a server and refuse to start.
 */
async function findRunningPort({ data, folder }: Place): Promise<number | undefined> {
  const notes = path.join(data, "postmaster.pid")
  while (await exists(notes)) {
    const [pid, , , port, , , , state] = (await readFile(notes, "utf8")).split("\n")
    if (!(await isServerProcess(Number(pid), data))) {
      const sockets = (await readdir(folder)).filter((name) => name.startsWith(".s.PGSQL."))
      for (const leftover of [notes, ...sockets.map((name) => path.join(folder, name))]) await rm(leftover)
      return undefined
    }
    if (state?.trim() === "ready") return Number(port)
    await wait(50)
  }
}

async function isServerProcess(pid: number, data: string): Promise<boolean> {
  try {
    const command =
      process.platform === "linux"
        ? await readFile(`/proc/${pid}/cmdline`, "utf8")
        : (await run("ps", ["-o", "command=", "-p", String(pid)])).stdout
    return command.includes(data)
  } catch {
    return false
  }
}

/** The same port at every start, since the database's address names it; another one when it is taken. */
async function choosePort(folder: string, temporary: boolean): Promise<number> {
  const usual = temporary ? 0 : ((await readUsualPort(folder)) ?? preferredPort(folder))
  const port = (await tryPort(usual)) ?? (await tryPort(0))
  if (!port) throw new Error("No hay un puerto libre para PostgreSQL")
  writePrivateFile(path.join(folder, "port"), String(port))
  return port
}

/** The port on which the server of this folder ran last; none before its first start. */
export async function readUsualPort(folder: string): Promise<number | undefined> {
  return Number(await readFile(path.join(folder, "port"), "utf8").catch(() => "")) || undefined
}

async function tryPort(port: number): Promise<number | undefined> {
  const probe = createServer()
  try {
    probe.listen(port, "127.0.0.1")
    await once(probe, "listening")
    return (probe.address() as { port: number }).port
  } catch {
    return undefined
  } finally {
    probe.close()
  }
}

/**
 * A small process of its own waits for the end of this one, which closes the pipe between them, and then stops the
 * server: so it stops cleanly even when the application was killed.
 */
function stopWithThisProcess({ data, folder, programs, user }: Place, temporary: boolean) {
  const script = `cat; "$1" stop --silent --mode "$2" --pgdata "$3" 2>>server.log; [ -z "$4" ] || rm -rf "$4"`
  const mode = temporary ? "immediate" : "fast"
  const watcher = spawn("sh", ["-c", script, "sh", programs.pg_ctl, mode, data, temporary ? folder : ""], {
    ...user,
    cwd: folder,
    stdio: ["pipe", "ignore", "ignore"],
    detached: true,
  })
  watcher.unref()
  ;(watcher.stdin as Socket).unref()
  return async () => {
    if (watcher.exitCode !== null) return
    watcher.ref()
    const stopped = once(watcher, "exit")
    watcher.stdin.end()
    await stopped
  }
}

function exists(file: string): Promise<boolean> {
  return stat(file).then(
    () => true,
    () => false,
  )
}
