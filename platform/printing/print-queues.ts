/*
 * Lists the machine's printers and sends them documents or raw printer commands. The platform,
 * read once at load, picks the path: CUPS programs run through runCups, or PowerShell scripts.
 * Both listings end in the same PrintQueue shape, and on CUPS raw commands leave through the same
 * lp call as documents.
 */
import { CommandError, type CommandOptions, runCommand } from "../system/child-process.ts"
import { NotSupportedError } from "../system/not-supported.ts"
import { runPowerShell } from "../system/powershell.ts"

// The print queues of the operating system: CUPS, or the spooler of Windows.

export interface PrintQueue {
  name: string
  description?: string
  isDefault: boolean
  status: string | number
}

const onWindows = process.platform === "win32"

async function runCups(program: "lp" | "lpstat", values: string[], options: CommandOptions = {}) {
  try {
    // The await keeps a rejection inside this try; a bare return would let it pass the catch.
    return await runCommand(program, values, options)
  } catch (error) {
    if (!(error instanceof CommandError && error.missing)) throw error
    throw new NotSupportedError(
      "Este equipo no tiene el sistema de impresión (CUPS). Instálalo, o elige «Red (TCP/IP)».",
    )
  }
}

async function listCupsQueues(): Promise<PrintQueue[]> {
  // In English whatever the system speaks, because the answer is read here.
  const { stdout } = await runCups("lpstat", ["-l", "-p", "-d"], { env: { LC_ALL: "C" } }).catch((error) => {
    // The message is lpstat's error output, in English thanks to LC_ALL. The empty text then
    // matches nothing below and gives an empty list.
    if (error instanceof CommandError && /no destinations/i.test(error.message)) return { stdout: "" }
    throw error
  })
  const defaultName = /^system default destination: (\S+)/m.exec(stdout)?.[1]
  // "printer Office is idle." gives Office and idle, "printer Office now printing Office-7." gives
  // printing, and "printer Office disabled since" gives disabled. The tab-indented lines that
  // follow become the details, where the description is sought.
  const entries = stdout.matchAll(/^printer (\S+) (?:is |now )?(\w+).*((?:\n\t.*)*)/gm)
  return [...entries].map(([, name = "", status = "", details = ""]) => ({
    name,
    description: /^\tDescription: (.+)/m.exec(details)?.[1],
    isDefault: name === defaultName,
    status,
  }))
}

async function listWindowsQueues(): Promise<PrintQueue[]> {
  // Passing @( ) by -InputObject keeps the array: piped in, a single printer would come out as a
  // bare object and fail callers that expect a list.
  const { stdout } = await runPowerShell(`ConvertTo-Json -InputObject @(Get-CimInstance Win32_Printer |
  ForEach-Object { @{ name = $_.Name; isDefault = [bool]$_.Default; status = $_.PrinterStatus } })`)
  return JSON.parse(stdout)
}

/** Fails with `NotSupportedError` on a machine without a printing system. */
export const listPrintQueues = onWindows ? listWindowsQueues : listCupsQueues

/** Hands a document to CUPS, for the named queue or the default one. Fails with CUPS's own reason. */
export async function sendToCups(document: Uint8Array, option: string, queue?: string | null): Promise<void> {
  // With no file named, lp prints its standard input. A null or empty queue drops -d.
  await runCups("lp", ["-t", "Tendalix", ...(queue ? ["-d", queue] : []), "-o", option], { input: document })
}

/**
 * The quoted here-string keeps PowerShell from expanding anything in the C#, and its closing mark
 * must stay at the start of its line. SetLastError lets Check throw the spooler's own reason. The
 * order of the fields in Document is what the spooler reads.
 */
const WINDOWS_RAW_JOB = `Add-Type -TypeDefinition @'
using System; using System.ComponentModel; using System.Runtime.InteropServices;
public static class RawJob {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)] class Document { public string Name, File, Type; }
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinter(IntPtr printer, int level, Document document);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);
  [DllImport("winspool.drv", SetLastError = true)] static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.drv")] static extern bool ClosePrinter(IntPtr printer);
  static void Check(bool done) { if (!done) throw new Win32Exception(); }
  public static void Send(string queue, byte[] bytes) {
    IntPtr printer; int written;
    Check(OpenPrinter(queue, out printer, IntPtr.Zero));
    try {
      Check(StartDocPrinter(printer, 1, new Document { Name = "Tendalix", Type = "RAW" }) != 0);
      Check(WritePrinter(printer, bytes, bytes.Length, out written) && written == bytes.Length);
      Check(EndDocPrinter(printer));
    } finally { ClosePrinter(printer); }
  }
}
'@
[RawJob]::Send($values.queue, [Convert]::FromBase64String([Console]::In.ReadToEnd()))`

/** Sends a printer's own commands through a queue, untouched by any driver. */
export async function printRaw(queue: string, commands: Buffer): Promise<void> {
  // The script reads its input as text, so the bytes travel as base64; decoding them as characters
  // would damage them.
  if (onWindows) await runPowerShell(WINDOWS_RAW_JOB, { queue }, { input: commands.toString("base64") })
  else await sendToCups(commands, "raw", queue)
}
