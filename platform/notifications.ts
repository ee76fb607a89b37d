import type { MessageBus } from "dbus-native"
import { DESKTOP_ENTRY } from "./identity.ts"
import { runCommand } from "./system/child-process.ts"
import { runPowerShell } from "./system/powershell.ts"
import { getSessionBus } from "./system/session-bus.ts"

export interface DesktopNotification {
  title: string
  body: string
  /** Path of an image. */
  icon?: string
  /** macOS does not tell of clicks. */
  onClick?: () => void
}

/** Shows a notification of the operating system, with its sound; false where the system offers none. */
export async function showNotification(notification: DesktopNotification): Promise<boolean> {
  try {
    switch (process.platform) {
      case "win32":
        showBalloon(notification)
        return true
      case "darwin":
        await runCommand("osascript", ["-e", MAC_SCRIPT, notification.title, notification.body])
        return true
      default:
        return await notifyDesktop(notification)
    }
  } catch (error) {
    console.warn("[notificaciones] No se pudo mostrar:", (error as Error).message)
    return false
  }
}

const DAEMON = {
  destination: "org.freedesktop.Notifications",
  path: "/org/freedesktop/Notifications",
  interface: "org.freedesktop.Notifications",
}

/** What a click on each notification that still stands on the desktop does. */
const clicks = new Map<number, () => void>()
const listening = new WeakSet<MessageBus>()

async function listenForClicks(bus: MessageBus): Promise<void> {
  if (listening.has(bus)) return
  listening.add(bus)
  const onSignal = (member: string, listener: (values: [id: number, detail: unknown]) => void) =>
    bus.signals.on(bus.mangle(DAEMON.path, DAEMON.interface, member), listener)
  onSignal("ActionInvoked", ([id]) => clicks.get(id)?.())
  onSignal("NotificationClosed", ([id]) => clicks.delete(id))
  await bus.addMatch(`type='signal',interface='${DAEMON.interface}'`)
}

const escapeMarkup = (text: string) =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;")

async function notifyDesktop({ title, body, icon = "", onClick }: DesktopNotification): Promise<boolean> {
  const bus = getSessionBus()
  if (!bus) return false
  if (onClick) await listenForClicks(bus)
  const hints = [
    ["desktop-entry", ["s", DESKTOP_ENTRY]],
    ["sound-name", ["s", "message-new-instant"]],
  ]
  const actions = onClick ? ["default", "Abrir"] : []
  const id = await bus.invoke<number>({
    ...DAEMON,
    member: "Notify",
    signature: "susssasa{sv}i",
    body: ["Tendalix", 0, icon, title, escapeMarkup(body), actions, hints, -1],
  })
  if (onClick) clicks.set(id, onClick)
  return true
}

const MAC_SCRIPT = `on run {heading, content}
  display notification content with title heading sound name "default"
end run`

/** The balloon lives as long as the process that shows it, so the script waits and tells of a click. */
function showBalloon({ title, body, onClick }: DesktopNotification): void {
  const script = `Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$tray = New-Object System.Windows.Forms.NotifyIcon
$tray.Icon = [System.Drawing.SystemIcons]::Information
$tray.Visible = $true
$script:clicked = $false
$tray.add_BalloonTipClicked({ $script:clicked = $true })
$tray.ShowBalloonTip(10000, $values.title, $(if ($values.body) { $values.body } else { ' ' }), 'Info')
for ($i = 0; $i -lt 150 -and -not $script:clicked; $i++) {
  [System.Windows.Forms.Application]::DoEvents()
  Start-Sleep -Milliseconds 100
}
$tray.Dispose()
if ($script:clicked) { 'clicked' }`
  runPowerShell(script, { title, body }).then(
    ({ stdout }) => {
      if (stdout.includes("clicked")) onClick?.()
    },
    (error) => console.warn("[notificaciones] No se pudo mostrar:", error.message),
  )
}

/**
 * Sets the number on the application's icon, 0 for none; false where nothing shows it. Linux docks that show such
 * numbers all answer to the name that Unity gave them.
 */
export async function setBadgeCount(count: number): Promise<boolean> {
  const bus = getSessionBus()
  if (!bus) return false
  const shown = await bus
    .invokeDbus<boolean>({ member: "NameHasOwner", signature: "s", body: ["com.canonical.Unity"] })
    .catch(() => false)
  if (!shown) return false
  bus.sendSignal("/co/tendalix/launcher", "com.canonical.Unity.LauncherEntry", "Update", "sa{sv}", [
    `application://${DESKTOP_ENTRY}.desktop`,
    [
      ["count", ["x", count]],
      ["count-visible", ["b", count > 0]],
    ],
  ])
  return true
}
