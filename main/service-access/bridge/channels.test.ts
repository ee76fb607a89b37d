/*
 * Tests the bridge between a window's page and the main process from end to end: calls on the
 * page's api pass through the real window script and channel registry to handlers that each test
 * registers, and answers and events come back the same way. Just the list of open windows and the
 * transport are replaced. The registry lives as long as the module and is not emptied between
 * tests, so a request channel that one test handles cannot be handled again in another. Each test
 * starts with no windows and the owner signed in.
 */
import { runInNewContext } from "node:vm"
import { beforeEach, describe, expect, it, vi } from "vitest"
import type { BridgeApi, RawChannels } from "../../../bridge/contract.ts"
import type { Link } from "../../../bridge/window-script.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { clearCurrentUser, setCurrentUser } from "../../identity/acting-user.ts"
import { broadcast, handle, listen, sendTo, windowBridge } from "./channels.ts"

/**
 * The mock below and the tests share this one array, so it must be emptied in place, never
 * replaced.
 */
const openWindows: AppWindow[] = []
// Vitest lifts this call above the imports. The array is touched only when getWindows is called,
// by which time it exists.
vi.mock("../../../platform/windows/window.ts", () => ({ getWindows: () => openWindows }))

/** A window without a browser: the real script in a global scope of its own, the real registry behind it. */
function openWindow() {
  // Does nothing until the script registers its listener through host.receive; post looks the
  // variable up at each call, so it finds the later one.
  let receive: (text: string) => void = () => {}
  const window = { post: async (text: string) => receive(text) } as AppWindow
  openWindows.push(window)
  // Stands for the transport. onMessage gives undefined for a one-way message, and the empty text
  // takes its place, so that ask resolves to a string either way.
  const host: Link = {
    ask: async (text) => (await windowBridge.onMessage(window, text)) ?? "",
    receive: (listener) => {
      receive = listener
    },
  }
  // A new context has a Uint8Array of its own, and instanceof would fail across the two; handing
  // in this one gives both sides the same class. reportError belongs to browsers, not to the
  // language, so the context gets the mock.
  const page = { window: {} as { api: BridgeApi; rawChannels: RawChannels }, host, Uint8Array, reportError }
  // The script puts api and rawChannels on page.window, so it must run before they are spread into
  // the result.
  runInNewContext(windowBridge.script, page)
  return { ...page.window, window }
}

const reportError = vi.fn()
const owner = {
  user_id: 1,
  name: "Ana",
  lastname: "",
  full_name: "Ana",
  type: "owner",
  account: "user",
} as const

beforeEach(() => {
  openWindows.length = 0
  setCurrentUser(owner)
  reportError.mockClear()
})

describe("requests", () => {
  it("carry what the method makes of its values", async () => {
    // Returns the values it got, so that each answer shows what reached the handler.
    const received = vi.fn((values: unknown[]) => values as never)
    const channels = [
      "purchase-ticket:open-window",
      "ticket:print",
      "ticket:void",
      "ticket:deletePayment",
      "pos:open-window",
      "dialog:alert",
    ] as const
    for (const channel of channels) handle(channel, { access: "public", run: received })
    const { api } = openWindow()
    // The expected lists include the defaults that the api fills in: print(9) arrives as 9, false,
    // false. Both pos methods share one channel and differ just in the value they send. The
    // undefined title of the alert must keep its place and not turn into null.
    const cases: [Promise<unknown>, unknown[]][] = [
      [api.purchaseTicket.openWindow(4), [{ purchaseId: 4, autoOpenPayment: false }]],
      [
        api.purchaseTicket.openWindow(4, { autoOpenPayment: true }),
        [{ purchaseId: 4, autoOpenPayment: true }],
      ],
      [api.tickets.print(9), [9, false, false]],
      [api.tickets.void(9, "Error de digitación"), [9, "Error de digitación", null]],
      [api.tickets.deletePayment(9, 3), [9, 3, null, null]],
      [api.pos.openWindow(), [{}]],
      [api.pos.openWithAgentOrder(5), [{ agentOrderId: 5 }]],
      [api.dialog.alert("Listo", undefined, "Copia"), ["Listo", undefined, "Copia"]],
    ]
    for (const [answer, values] of cases) expect(await answer).toEqual(values)
  })

  it("pass bytes both ways, also nested", async () => {
    // Bytes go out inside an array in an object and come back as a property of the answer, so both
    // directions are checked below the top level. Values such as 250 lie beyond ASCII and would
    // not survive being handled as plain ASCII text.
    let sent: unknown
    handle("config:set-mode", {
      access: "public",
      run: ([value]) => {
        sent = value
        return { success: true }
      },
    })
    const picked = { success: true, fileName: "copia.zip", data: new Uint8Array([2, 251]) } as const
    handle("backup:pick-zip", { access: "public", run: () => picked })
    const { api } = openWindow()
    await api.config.setMode({ copies: [new Uint8Array([1, 250])] } as never)
    expect(sent).toEqual({ copies: [new Uint8Array([1, 250])] })
    expect(await api.backup.pickZip()).toEqual(picked)
  })

  it("answer in the order of completion", async () => {
    // Holds the resolver of each request by its key, so that the test decides which one finishes
    // first.
    const release = new Map<string, () => void>()
    handle("user-prefs:get", {
      access: "public",
      run: ([key]) => new Promise((resolve) => release.set(key, () => resolve(key))),
    })
    const { api } = openWindow()
    const order: unknown[] = []
    const all = ["first", "second"].map((key) => api.userPrefs.get(key).then((value) => order.push(value)))
    // Both handlers must have started before either is released; otherwise the map would have no
    // entry to call.
    await expect.poll(() => release.size).toBe(2)
    release.get("second")!()
    await expect.poll(() => order).toEqual(["second"])
    release.get("first")!()
    await Promise.all(all)
    expect(order).toEqual(["second", "first"])
  })

  it("fail with the handler's text, and on a channel without handler", async () => {
    // Failures other than a BusinessError are logged by answerRequest, which would clutter the
    // test output.
    vi.spyOn(console, "error").mockImplementation(() => {})
    handle("order:create", {
      access: "public",
      run: () => {
        throw invalidInput("El pedido no tiene productos")
      },
    })
    // This handler succeeds; it is the encoding of its answer that fails. As that happens inside
    // the try of answerRequest, the page gets a rejection instead of waiting for an answer.
    const circular: Record<string, unknown> = {}
    circular.self = circular
    handle("ticket:edit", { access: "public", run: () => circular as never })
    const { api, rawChannels } = openWindow()
    // The pattern is anchored at both ends: the text has to arrive with nothing added.
    await expect(api.order.create({} as never)).rejects.toThrow(/^El pedido no tiene productos$/)
    await expect(api.tickets.edit(1, {} as never)).rejects.toThrow(/circular/)
    await expect(rawChannels.invoke("loan:process", { invoice_id: 1 })).rejects.toThrow(
      'El canal "loan:process" no existe',
    )
  })

  it("reach a handler only with the right that it asks for", async () => {
    const run = vi.fn(() => ({ success: true as const, creditNote: null }))
    handle("config:relaunch", { access: "signed-in", run })
    // The right depends on the values: ticket 1 asks for any signed-in token, any other for the
    // owner.
    handle("ticket:getCreditNote", { access: ([id]) => (id === 1 ? "any-token" : "owner"), run })
    const { api } = openWindow()
    clearCurrentUser()
    await expect(api.config.relaunch()).rejects.toThrow("No autorizado")
    setCurrentUser({ ...owner, type: "employee" })
    expect(await api.tickets.getCreditNote(1)).toEqual({ success: true, creditNote: null })
    await expect(api.tickets.getCreditNote(2)).rejects.toThrow("Sin permisos")
    // Of the three calls just the one for ticket 1 got through: the right is checked before run,
    // so a refused call has no effect.
    expect(run).toHaveBeenCalledOnce()
  })

  it("have one handler for each channel", () => {
    handle("printer:list", { access: "public", run: () => ({ success: true }) })
    // The second registration throws at once, and the error names the channel.
    expect(() => handle("printer:list", { access: "public", run: () => ({ success: true }) })).toThrow(
      "printer:list",
    )
  })
})

describe("messages and events", () => {
  it("a message reaches those who listen, until they stop", async () => {
    const heard = vi.fn()
    const stop = listen("open-customer-sales-history", {
      access: "public",
      run: ([id], window) => heard(id, window),
    })
    const { rawChannels, window } = openWindow()
    expect(rawChannels.send("open-customer-sales-history", 12)).toBeUndefined()
    // send returns before the handler has run, since the right is awaited in between, so the test
    // has to poll.
    await expect.poll(() => heard).toHaveBeenCalledWith(12, window)
    stop()
    rawChannels.send("open-customer-sales-history", 13)
    // There is nothing to poll for when a message must not arrive; one turn of the event loop
    // gives it time to show up if it were still heard.
    await new Promise(setImmediate)
    expect(heard).toHaveBeenCalledOnce()
  })

  it("an event reaches every window, or the one it is for, and only who still listens", () => {
    const [till, office] = [openWindow(), openWindow()]
    const [first, second, elsewhere] = [vi.fn(), vi.fn(), vi.fn()]
    // Stops the first listener alone; the second, on the same event and window, must go on
    // hearing.
    const stop = till.api.saleTicket.onOpenInApp(first)
    till.api.saleTicket.onOpenInApp(second)
    office.api.saleTicket.onOpenInApp(elsewhere)

    // Sale 1 goes to both windows, sale 2 to the till alone and after the first listener has
    // stopped. So the second hears 1 and 2, the other two just 1. No wait is needed, as post hands
    // the text over within the call.
    broadcast("sale-ticket:open-in-app", { saleId: 1 })
    stop()
    sendTo(till.window, "sale-ticket:open-in-app", { saleId: 2 })

    expect(first.mock.calls).toEqual([[{ saleId: 1 }]])
    expect(second.mock.calls).toEqual([[{ saleId: 1 }], [{ saleId: 2 }]])
    expect(elsewhere.mock.calls).toEqual([[{ saleId: 1 }]])
  })

  it("a listener that fails does not keep the next from hearing", () => {
    const { api, window } = openWindow()
    const next = vi.fn()
    // Registered ahead of next, so its error comes up before next has had its turn.
    api.deepLink.onNavigate(() => {
      throw new Error("no")
    })
    api.deepLink.onNavigate(next)
    sendTo(window, "deep-link:navigate", "/reset-password")
    expect(next).toHaveBeenCalledWith("/reset-password")
    // The error is not swallowed either: the page reports it once.
    expect(reportError).toHaveBeenCalledOnce()
  })
})
