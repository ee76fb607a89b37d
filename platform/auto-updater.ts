/*
 * Looks for a newer release, downloads its installer and starts it, telling listeners of its
 * progress by events. A check verifies the signed release and keeps it in `#found`; a download
 * takes it from there and leaves the installer and the release in the data folder.
 * `quitAndInstall` relies on these two files alone, so it also works after a restart, without
 * another check. Failures reject the promise of the method that was called; no event reports them.
 */
import { createHash, createPublicKey, verify } from "node:crypto"
import { EventEmitter } from "node:events"
import { createReadStream } from "node:fs"
import { mkdir, readFile, writeFile } from "node:fs/promises"
import { join } from "node:path"
import { quit } from "./lifecycle.ts"
import { removeDrafts, writeWhole } from "./storage/atomic-file.ts"
import { getDataFolder } from "./storage/data-folder.ts"
import { startProgram } from "./system/child-process.ts"

/**
 * What `latest.json` at the address TENDALIX_UPDATE_URL says. `signature` is the Ed25519 signature, in base64, of the
 * lines "Tendalix", version, size and sha256, made with the key whose public half (DER in base64) is
 * TENDALIX_UPDATE_KEY. Since it covers the version, an old installer cannot be passed off as a new one.
 */
interface Release {
  version: string
  /** The installer, relative to the feed. */
  file: string
  size: number
  sha256: string
  signature: string
}

interface DownloadProgress {
  /**
   * From 0 to 100, not rounded.
   */
  percent: number
  transferred: number
  total: number
  bytesPerSecond: number
}

interface UpdaterEvents {
  checking: []
  available: [version: string]
  "not-available": []
  progress: [progress: DownloadProgress]
  downloaded: [version: string]
}

/**
 * Limits the wait for the whole answer of a check, but in a download just the pause between two
 * chunks.
 */
const SILENCE_LIMIT_MS = 60_000
const PROGRESS_EVERY_MS = 500

const stored = (name: string) => join(getDataFolder(), "updates", name)
const INSTALLER = "installer.exe"
const RELEASE = "release.json"

/**
 * Read at every use, so an installation without a channel starts normally and fails when it first
 * asks for an update.
 */
function readFeed() {
  const { TENDALIX_UPDATE_URL: url, TENDALIX_UPDATE_KEY: key } = process.env
  if (!url || !key) throw new Error("Esta instalación no tiene un canal de actualizaciones configurado")
  return {
    url: url.replace(/\/*$/, "/"),
    key: createPublicKey({ key: Buffer.from(key, "base64"), format: "der", type: "spki" }),
  }
}

/**
 * The fields count for nothing until the signature holds, so callers take a release from here and
 * not from the bare JSON.
 */
function verifyRelease(text: string): Release {
  const release: Release = JSON.parse(text)
  // Order and line breaks must match what was signed, byte for byte. Ed25519 does its own hashing,
  // hence the null algorithm below.
  const signed = Buffer.from(["Tendalix", release.version, release.size, release.sha256].join("\n"))
  if (!verify(null, signed, readFeed().key, Buffer.from(String(release.signature), "base64")))
    throw new Error("La firma de la actualización no es válida")
  return release
}

/**
 * A missing file is hashed as empty content, which doesn't match the digest of an installer. Other
 * read errors go up to the caller.
 */
async function holds(path: string, { sha256 }: Release): Promise<boolean> {
  const hash = createHash("sha256")
  try {
    for await (const chunk of createReadStream(path)) hash.update(chunk)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error
  }
  return hash.digest("hex") === sha256
}

async function request(file: string, signal: AbortSignal): Promise<Response> {
  const response = await fetch(new URL(file, readFeed().url), { signal }).catch((cause) => {
    throw new Error("No se pudo conectar con el servidor de actualizaciones", { cause })
  })
  if (!response.ok) throw new Error(`El servidor de actualizaciones respondió ${response.status}`)
  return response
}

/**
 * Digits compare as numbers: "1.10.0" is newer than "1.9.0", since 10 is more than 9, where plain
 * text order would say the opposite. An equal version gives 0 and is not newer.
 */
const isNewer = (version: string, than: string) => version.localeCompare(than, "en", { numeric: true }) > 0

/** Finds, fetches and starts the installer of a newer version. It never installs by itself, also not on quitting. */
export class AutoUpdater extends EventEmitter<UpdaterEvents> {
  readonly #running: string
  #found: Release | undefined
  #downloading: Promise<void> | undefined

  constructor(runningVersion: string) {
    super()
    this.#running = runningVersion
  }

  async checkForUpdates({ download }: { download: boolean }): Promise<void> {
    this.emit("checking")
    const response = await request("latest.json", AbortSignal.timeout(SILENCE_LIMIT_MS))
    const release = verifyRelease(await response.text())
    // Also forgets a release found earlier, so that a later `downloadUpdate` can't fetch it.
    this.#found = isNewer(release.version, this.#running) ? release : undefined
    if (!this.#found) return void this.emit("not-available")
    this.emit("available", release.version)
    if (download) await this.downloadUpdate()
  }

  /** Fetches what the last check found. An installer that is here already counts as downloaded, without progress. */
  downloadUpdate(): Promise<void> {
    // Callers that come during a download share its promise, so two never write the same file. It
    // is cleared on failure too, which allows another try.
    this.#downloading ??= this.#download().finally(() => {
      this.#downloading = undefined
    })
    return this.#downloading
  }

  async #download(): Promise<void> {
    // Held from here on: a check that ends meanwhile may change `#found`, but not what this
    // download verifies and stores.
    const release = this.#found
    if (!release) throw new Error("No hay ninguna actualización por descargar")
    if (!(await holds(stored(INSTALLER), release))) {
      await mkdir(stored("."), { recursive: true })
      removeDrafts(stored("."))
      await this.#fetchInstaller(release)
    }
    // Written after the installer is in place. If the process ends between the two, an older note
    // doesn't match the new installer, and `quitAndInstall` refuses; the next download finds the
    // installer here and writes the note.
    await writeFile(stored(RELEASE), JSON.stringify(release))
    this.emit("downloaded", release.version)
  }

  async #fetchInstaller({ file, size: total, sha256 }: Release): Promise<void> {
    const hash = createHash("sha256")
    const stalled = new AbortController()
    const silence = setTimeout(() => stalled.abort(new Error("La descarga se detuvo")), SILENCE_LIMIT_MS)
    const start = Date.now()
    let [transferred, toldAt] = [0, 0]
    const count = (bytes: number) => {
      // Every chunk starts the 60 seconds anew, so a slow download may last for hours as long as
      // it keeps moving.
      silence.refresh()
      transferred += bytes
      // Stops at the first byte too many, without reading an endless answer to its end. One that
      // is too short fails at the digest.
      if (transferred > total) throw new Error("La descarga no coincide con su firma")
      // The last chunk is told even within the 500 ms, so that listeners see 100 percent. The
      // first is told at once, because `toldAt` begins at 0.
      if (Date.now() - toldAt < PROGRESS_EVERY_MS && transferred < total) return
      toldAt = Date.now()
      // The average since the start: 3,000,000 bytes after 1,500 ms give 2,000,000 per second. The
      // minimum of 1 avoids a division by zero.
      const bytesPerSecond = Math.round((1000 * transferred) / Math.max(1, toldAt - start))
      this.emit("progress", { percent: (100 * transferred) / total, transferred, total, bytesPerSecond })
    }
    async function* counted() {
      for await (const chunk of (await request(file, stalled.signal)).body ?? []) {
        count(chunk.length)
        hash.update(chunk)
        yield chunk
      }
      // Thrown before the generator ends, so `writeWhole` meets an error and not a normal end of
      // the content.
      if (hash.digest("hex") !== sha256) throw new Error("La descarga no coincide con su firma")
    }
    await writeWhole(stored(INSTALLER), counted()).finally(() => clearTimeout(silence))
  }

  /** Verifies once more: the installer may have lain on the disk for days. It starts the application when it ends. */
  async quitAndInstall(): Promise<void> {
    const text = await readFile(stored(RELEASE), "utf8").catch(() => undefined)
    const release = text && verifyRelease(text)
    // After an update the stored release is the running version itself, no longer newer, so it
    // isn't installed again.
    if (!release || !isNewer(release.version, this.#running) || !(await holds(stored(INSTALLER), release)))
      throw new Error("La actualización descargada ya no es válida. Búscala de nuevo.")
    if (!(await startProgram(stored(INSTALLER), ["--start-after-install"])))
      throw new Error("No se pudo iniciar el instalador")
    // Quits after the installer has started; if that fails, the application stays open.
    void quit()
  }
}
