/*
 * Runs the Linux notifications and the badge against a notification service that the test puts on
 * a session bus of its own. The tests share that bus and depend on their order: the dock's name is
 * taken midway, and the bus address is changed only at the end. What the service receives gathers
 * in one array, whose length also supplies the notification ids.
 */
import { defineInterface } from "dbus-native"
import { expect, test, vi } from "vitest"
import { startDesktopSession } from "../tests/support/stand-ins/desktop-session.ts"
import { setBadgeCount, showNotification } from "./notifications.ts"

const NAME = "org.freedesktop.Notifications"
const shown: Record<string, unknown>[] = []

/** The program of the desktop that shows notifications. */
const daemon = defineInterface({
  name: NAME,
  methods: {
    Notify: {
      in: {
        app: "s",
        replaces: "u",
        icon: "s",
        title: "s",
        body: "s",
        actions: "as",
        hints: "a{sv}",
        time: "i",
      },
      out: { id: "u" },
      // push returns the new length, which goes back as the notification's id: 1 for the first, 2
      // for the second.
      handler: (values: Record<string, unknown>) => shown.push(values),
    },
  },
  signals: {
    ActionInvoked: { args: { id: "u", key: "s" } },
    NotificationClosed: { args: { id: "u", reason: "u" } },
  },
})

const desktop = await startDesktopSession()
await desktop.export("/org/freedesktop/Notifications", daemon)
await desktop.ownName(NAME)

test("a notification shows its text as it stands, and a click reaches who asked for it", async () => {
  const onClick = vi.fn()
  expect(await showNotification({ title: "Alerta", body: "Café <b> & té", onClick })).toBe(true)
  expect(await showNotification({ title: "Otra", body: "", onClick: () => expect.fail("wrong click") })).toBe(
    true,
  )
  expect(shown).toMatchObject([
    { title: "Alerta", body: "Café &lt;b&gt; &amp; té", actions: ["default", "Abrir"] },
    { title: "Otra" },
  ])
  // Only the first notification's handler may run; the second one fails the test if the ids get
  // mixed up.
  daemon.emit.ActionInvoked!(1, "default")
  await expect.poll(() => onClick.mock.calls.length).toBe(1)
  // Closing must forget the handler, so the repeated click on id 1 does nothing.
  daemon.emit.NotificationClosed!(1, 2)
  daemon.emit.ActionInvoked!(1, "default")
  // One more round trip: its reply comes after the signals sent before it, so a wrong second click
  // would have been counted by now.
  await showNotification({ title: "Fin", body: "" })
  expect(onClick).toHaveBeenCalledOnce()
})

test("the badge reaches a dock that shows numbers, and nothing is claimed without one", async () => {
  // Nobody owns the dock's name yet, so this has to come before ownName.
  expect(await setBadgeCount(3)).toBe(false)
  await desktop.ownName("com.canonical.Unity")
  const updates: unknown[] = []
  await desktop.addMatch("type='signal',interface='com.canonical.Unity.LauncherEntry'")
  desktop.connection.on("message", (message) => {
    if (message.member === "Update") updates.push(message.body)
  })
  expect(await setBadgeCount(3)).toBe(true)
  expect(await setBadgeCount(0)).toBe(true)
  // A signal has no reply to wait for, so the updates are polled until both have arrived.
  await expect
    .poll(() => updates)
    .toEqual([
      ["application://tendalix.desktop", { count: 3, "count-visible": true }],
      ["application://tendalix.desktop", { count: 0, "count-visible": false }],
    ])
})

test("without a desktop session there are no notifications", async () => {
  // Stays last, because the address is not put back and the tests above need the bus.
  vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", "")
  expect(await showNotification({ title: "Alerta", body: "" })).toBe(false)
  expect(await setBadgeCount(1)).toBe(false)
})
