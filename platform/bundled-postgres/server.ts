import { execFile, spawn } from "node:child_process"
import { randomUUID } from "node:crypto"
import { once } from "node:events"
import { mkdir, readdir, readFile, rename, rm, stat, statfs } from "node:fs/promises"
import { createServer, type Socket } from "node:net"
import { userInfo } from "node:os"
import path from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import { promisify } from "node:util"
import { crc32 } from "node:zlib"
import { writePrivateFile } from "../storage/atomic-file.ts"
import { SHARED_FOLDER } from "./server-folder.ts"
import { findServerPrograms, type ServerPrograms } from "./server-programs.ts"
import { dataIn, findServerUser, type SystemUser } from "./server-user.ts"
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

interface StartOptions {
  /** Gives up safety for speed, and the folder goes with the server. */
  temporary?: boolean
  /** Hears that the server starts in a process of its own, and needs nothing more of this one. */
  onUnderWay?(): void
}

/** Starts the server whose data are in a folder, or joins it where it runs already. The first start makes the data. */
export async function startServer(
  folder: string,
  { temporary = false, onUnderWay }: StartOptions = {},
): Promise<BundledServer> {
  const user = findServerUser(folder)
  const programs = await findServerPrograms(user, path.join(SHARED_FOLDER, "postgresql"))
  const place = { folder, data: dataIn(folder), programs, user }
  await mkdir(folder, { recursive: true, mode: 0o700 })
  if (user) await giveFolder(place, user)
  if (!(await exists(place.data))) await createData(place)

  const access = {
    versionMajor: await readVersion(place.data),
    socketFolder: socketFolderOf(folder),
    administrator: userInfo().username,
  }
  const running = await findRunningPort(place)
  const port = running ?? (await choosePort(folder, temporary))
  const stopOurs: (() => Promise<void>)[] = []
  let reviving: Promise<void> | undefined

  async function start() {
    const settings = [
      `port=${port}`,
      `unix_socket_directories="${access.socketFolder}"`,
      ...(temporary ? ["fsync=off", "full_page_writes=off", "max_connections=300"] : []),
    ]
    const launched = launch(place, settings, temporary)
    onUnderWay?.()
    stopOurs.push(await launched)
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
      await Promise.all(stopOurs.map((stop) => stop()))
    },
  }
}

/**
 * Root may have copied the data, or brought them from a machine with other users. Without data there are only drafts,
 * whose files come and go while the `initdb` of an application that was killed is still at work.
 */
async function giveFolder({ data, folder }: Place, { uid, gid }: SystemUser) {
  const owner = await stat(data).catch(() => undefined)
  await run("chown", [owner && owner.uid !== uid ? "-hR" : "-h", `${uid}:${gid}`, folder])
}

/**
 * Local connections prove who they are by their user of the system, all others by password. Each try makes its own
 * draft: the `initdb` of an application that was killed may still be at work in another. Nothing else may go: somebody
 * may have put the shop's data aside under a name of their own.
 */
async function createData({ data, folder, programs, user }: Place) {
  const drafts = `${data}.new`
  for (const name of await readdir(folder))
    if (name.startsWith(path.basename(drafts)))
      await rm(path.join(folder, name), { recursive: true, maxRetries: 5 })
  const draft = `${drafts}-${randomUUID()}`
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

/**
 * A small process of its own starts the server, waits for the end of this one, which closes the pipe between them, and
 * then stops the server: so it stops cleanly even when the application was killed, at whatever moment. Answers how to
 * stop it before.
 */
async function launch(place: Place, settings: string[], temporary: boolean) {
  const { data, folder, programs, user } = place
  const script = `"$1" start --silent --timeout 300 --pgdata "$2" --log server.log --options "$3" 2>>server.log || exit 1
    trap "" PIPE; echo; cat >/dev/null
    "$1" stop --silent --mode "$4" --pgdata "$2" 2>>server.log; [ -z "$5" ] || rm -rf "$5"`
  const options = settings.map((setting) => `-c ${shellQuote(setting)}`).join(" ")
  const [mode, ownFolder] = temporary ? ["immediate", folder] : ["fast", ""]
  const keeper = spawn("sh", ["-c", script, "sh", programs.pg_ctl, data, options, mode, ownFolder], {
    ...user,
    cwd: folder,
    stdio: ["pipe", "pipe", "ignore"],
    detached: true,
  })
  const [started] = await Promise.race([once(keeper.stdout, "data"), once(keeper, "exit").then(() => [])])
  if (!started) throw new Error(await explainFailure(place))
  keeper.stdout.destroy()
  keeper.unref()
  ;(keeper.stdin as Socket).unref()
  return async () => {
    if (keeper.exitCode !== null || keeper.signalCode !== null) return
    keeper.ref()
    const stopped = once(keeper, "exit")
    keeper.stdin.end()
    await stopped
  }
}

/** With less than this PostgreSQL can't begin another file of its journal. */
const LEAST_ROOM = 16 * 1024 * 1024

async function explainFailure({ data, folder, programs }: Place): Promise<string> {
  const { bavail, bsize } = await statfs(folder)
  if (bavail * bsize < LEAST_ROOM) return "No space left on device"
  const theirs = await readVersion(data)
  const ours = Number((await run(programs.pg_ctl, ["--version"])).stdout.match(/\d+/)?.[0])
  return theirs === ours
    ? `PostgreSQL no pudo iniciar; el motivo está en ${path.join(folder, "server.log")}`
    : `Los datos son de PostgreSQL ${theirs} y este Tendalix trae el ${ours}. Abre la versión de Tendalix con la que se usaron.`
}

const readVersion = async (data: string) => Number(await readFile(path.join(data, "PG_VERSION"), "utf8"))

/**
 * The port of the server that works on these data now. After an unclean end its notes stay behind, and their process
 * number may belong to another program by then: PostgreSQL would take that for a server and refuse to start.
 */
async function findRunningPort({ data, folder }: Place): Promise<number | undefined> {
  const notes = path.join(data, "postmaster.pid")
  for (;;) {
    const written = await readNotes(notes)
    if (written === undefined) return undefined
    const [pid, , , port, , , , state] = written.split("\n")
    if (!(await isServerProcess(Number(pid), data))) {
      const sockets = (await readdir(folder)).filter((name) => name.startsWith(".s.PGSQL."))
      for (const leftover of [notes, ...sockets.map((name) => path.join(folder, name))])
        await rm(leftover, { force: true })
      return undefined
    }
    if (state?.trim() === "ready") return Number(port)
    await wait(50)
  }
}

/** A server that is stopping takes its notes away at any moment. */
const readNotes = (notes: string) =>
  readFile(notes, "utf8").catch((error) => (error.code === "ENOENT" ? undefined : Promise.reject(error)))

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
  const usual = await readUsualPort(folder)
  const port = (await tryPort(temporary ? 0 : (usual ?? preferredPort(folder)))) ?? (await tryPort(0))
  if (!port) throw new Error("No hay un puerto libre para PostgreSQL")
  // Not at every start: a full disk would stop a shop that needs no more room.
  if (port !== usual) writePrivateFile(path.join(folder, "port"), String(port))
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

function exists(file: string): Promise<boolean> {
  return stat(file).then(
    () => true,
    () => false,
  )
}
