/*
 * Asks the user for a file path through whatever dialog the platform has, and brings every outcome
 * down to a path, null for a cancel, or an error. Open and save share one question, and a default
 * path alone makes it a save. Windows and macOS each run a script, while Linux tries the desktop's
 * portal over the session bus first and zenity after it. The routes that run a program read the
 * path from its output through the same helper, whereas the portal answers with a signal that
 * carries a file URI.
 */
import { randomUUID } from "node:crypto"
import { basename, dirname } from "node:path"
import { fileURLToPath } from "node:url"
import type { MessageBus } from "dbus-native"
import { CommandError, runCommand } from "./system/child-process.ts"
import { NotSupportedError } from "./system/not-supported.ts"
import { runPowerShell } from "./system/powershell.ts"
import { getSessionBus } from "./system/session-bus.ts"
import { hasDisplay } from "./windows/browser.ts"

export interface FileDialogOptions {
  title: string
  /** Extensions without their dot; "*" admits every file. */
  filters: { name: string; extensions: string[] }[]
}

interface Question extends FileDialogOptions {
  /** The file that a save dialog proposes; an open dialog has none. */
  defaultPath?: string
}

/** Asks for one existing file in the system's own dialog; null when the user cancels. */
export const showOpenDialog = (options: FileDialogOptions): Promise<string | null> => ask(options)

/** Asks where to write a file; null when the user cancels. The dialog itself asks before replacing one. */
export const showSaveDialog = (options: FileDialogOptions & { defaultPath: string }) => ask(options)

async function ask(question: Question): Promise<string | null> {
  if (process.platform === "win32") return askWindows(question)
  if (process.platform === "darwin") return askMac(question)
  const bus = getSessionBus()
  const chosen = bus && (await askPortal(bus, question))
  // Undefined means that no portal took the question, so zenity gets it. Null is a cancel and must
  // be returned as it is, or the user would face a second dialog.
  return chosen === undefined ? askZenity(question) : chosen
}

/** Linux tells "XML" from "xml"; nobody who looks for an invoice does. */
const patternsOf = (extensions: string[]) =>
  extensions.flatMap((name) => (name === "*" ? "*" : [`*.${name.toLowerCase()}`, `*.${name.toUpperCase()}`]))

const PORTAL = {
  destination: "org.freedesktop.portal.Desktop",
  path: "/org/freedesktop/portal/desktop",
  interface: "org.freedesktop.portal.FileChooser",
}
const REQUEST = "org.freedesktop.portal.Request"

type PortalResponse = [outcome: number, results: { uris?: string[] }]

/** The dialog of whichever desktop runs; undefined where none offers one. */
async function askPortal(bus: MessageBus, { title, filters, defaultPath }: Question) {
  const rule = `type='signal',interface='${REQUEST}'`
  // The token becomes the last part of an object path, where D-Bus allows only letters, digits and
  // underscores, hence no hyphens. Being random, it keeps the answers of two dialogs apart.
  const token = `tendalix_${randomUUID().replaceAll("-", "")}`
  const globs = filters.map(({ name, extensions }) => [name, patternsOf(extensions).map((glob) => [0, glob])])
  const options: unknown[] = [
    ["handle_token", ["s", token]],
    ["filters", ["a(sa(us))", globs]],
  ]
  // "/descargas/día 1.xml" gives the name "día 1.xml" and the folder "/descargas" as bytes. The
  // folder travels as a byte array closed by a zero byte, not as a D-Bus string.
  if (defaultPath)
    options.push(
      ["current_name", ["s", basename(defaultPath)]],
      ["current_folder", ["ay", Buffer.from(`${dirname(defaultPath)}\0`)]],
    )

  const response = Promise.withResolvers<PortalResponse>()
  // Declared outside the try so that the catch can take the listener off again.
  let signal = ""
  try {
    // The bus delivers the portal's signals only to those who asked for them, so the rule has to
    // stand before the dialog opens.
    await bus.addMatch(rule)
    // The answer may come before the call returns, so its address is worked out beforehand.
    const sender = String(bus.name).slice(1).replaceAll(".", "_")
    signal = bus.mangle(`${PORTAL.path}/request/${sender}/${token}`, REQUEST, "Response")
    bus.signals.once(signal, response.resolve)
    const member = defaultPath ? "SaveFile" : "OpenFile"
    await bus.invoke({ ...PORTAL, member, signature: "ssa{sv}", body: ["", title, options] })
  } catch {
    // A call that fails brings no response, so the listener goes, and undefined sends the question
    // on to zenity.
    bus.signals.off(signal, response.resolve)
    return undefined
  }
  // Waits as long as the dialog stays open. A response without uris leaves uri undefined, which
  // ends as null below.
  const [outcome, { uris: [uri] = [] }] = await response.promise
  return outcome === 0 && uri ? fileURLToPath(uri) : null
}

/**
 * Takes off one final line break and nothing else, since spaces may belong to the file name. No
 * output at all means a cancel and becomes null.
 */
const lineOf = ({ stdout }: { stdout: string }) => stdout.replace(/\r?\n$/, "") || null

async function askZenity({ title, filters, defaultPath }: Question) {
  const values = [
    ...["--file-selection", `--title=${title}`],
    ...filters.map(({ name, extensions }) => `--file-filter=${name} | ${patternsOf(extensions).join(" ")}`),
    ...(defaultPath ? ["--save", "--confirm-overwrite", `--filename=${defaultPath}`] : []),
  ]
  try {
    // Without a display it ends just as if somebody had cancelled.
    if (hasDisplay()) return lineOf(await runCommand("zenity", values, { timeoutMs: null }))
  } catch (error) {
    // Exit code 1 counts as a cancel. A missing program falls through to the error below, as a
    // missing display does, and any other failure goes to the caller.
    if (error instanceof CommandError && error.exitCode === 1) return null
    if (!(error instanceof CommandError && error.missing)) throw error
  }
  throw new NotSupportedError(
    "Este equipo no tiene un diálogo para elegir archivos. Instala xdg-desktop-portal o zenity.",
  )
}

async function askWindows({ title, filters, defaultPath }: Question) {
  // The texts reach the script through $values, not by being pasted into it, so quotes in a title
  // or path cannot break it. The topmost owner keeps the dialog in front of other windows. A
  // cancel prints nothing, which lineOf turns into null.
  const script = `Add-Type -AssemblyName System.Windows.Forms
$dialog = New-Object "System.Windows.Forms.$($values.kind)FileDialog"
$dialog.Title = $values.title
$dialog.Filter = $values.filter
if ($values.name) { $dialog.InitialDirectory = $values.folder; $dialog.FileName = $values.name }
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`
  // Windows wants label and patterns in turn, split by bars: "Factura" with xml gives
  // "Factura|*.xml", and "*" gives "*.*". One spelling is enough, as case does not matter there.
  const filter = filters
    .map(({ name, extensions }) => `${name}|${extensions.map((extension) => `*.${extension}`).join(";")}`)
    .join("|")
  const file = defaultPath && { folder: dirname(defaultPath), name: basename(defaultPath) }
  const values = { kind: file ? "Save" : "Open", title, filter, ...file }
  return lineOf(await runPowerShell(script, values, { timeoutMs: null }))
}

/**
 * A "*" among the types drops ofType, so every file can be chosen. Error -128 returns an empty
 * text, which ends as null like any cancel; other errors are thrown again and make osascript fail.
 */
const MAC_SCRIPT = `function run([text]) {
  const { title, types, name, folder } = JSON.parse(text)
  const app = Application.currentApplication()
  app.includeStandardAdditions = true
  app.activate()
  try {
    if (name) return String(app.chooseFileName({ withPrompt: title, defaultName: name, defaultLocation: Path(folder) }))
    return String(app.chooseFile(types.includes("*") ? { withPrompt: title } : { withPrompt: title, ofType: types }))
  } catch (error) {
    if (error.errorNumber === -128) return ""
    throw error
  }
}`

async function askMac({ title, filters, defaultPath }: Question) {
  const file = defaultPath && { folder: dirname(defaultPath), name: basename(defaultPath) }
  // All filters merge into one list of types, so their names are lost here. The JSON goes as a
  // single argument that run() parses, which keeps titles and paths out of the script's source.
  const values = JSON.stringify({ title, types: filters.flatMap(({ extensions }) => extensions), ...file })
  return lineOf(
    await runCommand("osascript", ["-l", "JavaScript", "-e", MAC_SCRIPT, values], { timeoutMs: null }),
  )
}
