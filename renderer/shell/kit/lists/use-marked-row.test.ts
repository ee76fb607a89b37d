import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { type Cashier, cashierAt } from "../../../../tests/support/drivers/cashier.ts"
import { activate, tabTo } from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { productRecord } from "../../../../tests/support/fixtures/product-records.ts"
import { ticketView } from "../../../../tests/support/fixtures/tickets.ts"
import { catalogueRow, ticketRow } from "../../../../tests/support/fixtures/till-rows.ts"
import { useTillStandIn } from "../../../../tests/support/stand-ins/till-stand-in.ts"

// Every list whose keys mark a row, while others add to it and take from it.

const openTill = useTillStandIn()

const NAMES = ["Alba", "Berta", "Bruno", "Carla", "Diego"]
let listed: string[]
/**
 * The id comes from the place in `NAMES`, not in `listed`: Carla is 4 in every list, wherever she
 * stands. That is why the single answers below are written for 4.
 */
const rowsOf = (row: (id: number, name: string) => unknown) => () =>
  listed.map((name) => row(NAMES.indexOf(name) + 1, name))

const tickets = rowsOf((id, customerName) => ticketRow(id, { customerName }))
const tillScreen = async () => {
  const { page } = await openTill({
    answers: {
      "GET /pos-data/items": rowsOf((id, name) => catalogueRow(id, name, [1000])),
      "GET /pos-data/customers": rowsOf((id, name) => ({ id, name, address: "", advance_balance: 0 })),
      "GET /customers/4": { id: 4, name: "Carla" },
      "GET /customers/4/sales-history": { invoices: [] },
    },
    channels: {
      "tickets:get": () => ({ success: true, tickets: tickets() as ReturnType<typeof ticketRow>[] }),
      "ticket:get": (id) => ({ success: true, ticket: ticketView({ id, customerName: NAMES[id - 1]! }) }),
    },
  })
  return page
}

const party = (id: number, name: string) => ({ id, name, legal_name: name, accumulated_debt: 0, phones: [] })
/**
 * Gives back an opener instead of opening at once, so that the table can name a route and each
 * test opens its own page.
 */
const screenAt = (route: string) => async () => {
  const { page } = await openScreen(route, {
    answers: {
      "GET /inventory": rowsOf((id, name) => productRecord(id, name, { is_purchasable: true })),
      "GET /packagings": [],
      "GET /suppliers": rowsOf(party),
      "GET /suppliers/4": party(4, "Carla"),
      "GET /suppliers/9": party(9, "Molinos"),
      "GET /carriers": [],
      "GET /purchases": [],
      "GET /purchases/by-supplier/4": [],
      "GET /purchases/by-supplier/9": [],
      "GET /purchases/last-costs": [],
      "GET /app-settings/show-all-base-products-in-purchases": { enabled: false },
      "GET /delivery-companies": rowsOf(party),
      "GET /deliveries/prefill/7": { ticket_number: "V-7", customer_name: "", has_customer: false },
    },
  })
  return page
}

/** Presses a key the moment that the changed list is drawn. */
async function changeList(
  page: Page,
  { names: rows, change }: Pick<List, "names" | "change">,
  names: string[],
  key = "Shift",
) {
  // Must come before the message below, since the answers to what the page then asks are built
  // from it.
  listed = names
  await page.evaluate(
    async (rows, wanted, key, change) => {
      // All of this runs inside the page. A key sent from the test process would arrive a round
      // trip later, when the page has had time to settle.
      const { promise, resolve } = Promise.withResolvers<void>()
      const look = new MutationObserver(() => {
        // The whole list has to match, in order. This is looked at only after something in the
        // page changes, so a call has to ask for a list other than the one on screen.
        const shown = [...document.querySelectorAll(rows)].map((row) => row.textContent.trim())
        if (shown.join() === wanted) resolve()
      })
      // Watching begins before the message is posted, so that no drawing is missed.
      look.observe(document.body, { childList: true, subtree: true, characterData: true })
      new BroadcastChannel("changes").postMessage([change])
      await promise
      look.disconnect()
      // The observer's callback and the code after `await` are both microtasks, so the key comes
      // before the browser turns to another task. It bubbles, which lets handlers above the
      // focused element see it.
      const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })
      document.activeElement!.dispatchEvent(event)
    },
    rows,
    names.join(),
    key,
    change,
  )
}

interface List {
  open: () => Promise<Page>
  /** Opens the list, where that takes a key. */
  begin?: (cashier: Cashier, page: Page) => Promise<void>
  /** The name in each row, and in the marked one. */
  names: string
  /**
   * Matches nothing while no row is marked, which the test reads as an empty list.
   */
  marked: string
  /** What shows the name of what was taken. */
  taken: string
  /**
   * One entry of the message that is posted on the `changes` channel: a plain string such as
   * "tickets", or an array.
   */
  change: unknown
}

const TICKETS = { names: ".ticket-row p", change: "tickets" }
const PICKER = { names: ".picker-row strong", marked: ".picker-row[aria-selected=true] strong" }

test.each<[string, List]>([
  [
    "the day's tickets",
    {
      open: tillScreen,
      begin: (cashier) => cashier.press("F2"),
      ...TICKETS,
      marked: ".ticket-row[aria-current=true] p",
      taken: ".viewer",
    },
  ],
  [
    "the till's products",
    {
      open: tillScreen,
      names: ".product-card h3",
      marked: ".product-card[aria-selected=true] h3",
      taken: ".configurator",
      change: "catalogue",
    },
  ],
  [
    "the till's customers",
    {
      open: tillScreen,
      begin: (cashier) => cashier.press("Control"),
      ...PICKER,
      taken: ".customer-card",
      change: "customers",
    },
  ],
  ["the suppliers", { open: screenAt("/purchase"), ...PICKER, taken: ".purchase-nav", change: "purchases" }],
  [
    "the products of a purchase",
    {
      open: screenAt("/purchase?supplierId=9"),
      names: ".product-row strong",
      marked: ".product-row[aria-selected=true] strong",
      taken: ".purchase-line",
      change: "catalogue",
    },
  ],
  [
    "a field with a list",
    {
      open: screenAt("/delivery-entry?invoiceId=7"),
      begin: (_, page) => activate(page, "Empresa"),
      names: ".combobox-list .option .text",
      marked: ".combobox-list [data-highlighted] .text",
      taken: "button[role=combobox]",
      change: ["delivery-companies"],
    },
  ],
])(
  "what is marked in %s stays marked while the list changes, and Enter takes nothing else",
  async (_, list) => {
    listed = ["Berta", "Carla"]
    const page = await list.open()
    const cashier = cashierAt(page)
    await list.begin?.(cashier, page)
    await cashier.seesIn(list.names, listed)
    // Lists may open with no mark or with their first row marked, so the presses needed differ:
    // two from none, one from Berta. The limit of four ends the loop when Carla is never reached,
    // and the first expectation below then fails.
    for (let presses = 0; (await cashier.read(list.marked))[0] !== "Carla" && presses < 4; presses++)
      await cashier.press("ArrowDown")

    const changeTo = (names: string[], key?: string) => changeList(page, list, names, key)
    // Carla starts at index 1 and goes to 2, 3, 3 and 0: rows come in above her, then below, then
    // those above her go. A mark kept by index would land on another name.
    for (const names of [
      ["Alba", "Berta", "Carla"],
      ["Alba", "Berta", "Bruno", "Carla"],
      ["Alba", "Berta", "Bruno", "Carla", "Diego"],
      ["Carla", "Diego"],
    ]) {
      await changeTo(names)
      expect(await cashier.read(list.marked)).toEqual(["Carla"])
    }
    // Enter arrives just as Carla has gone. Diego now stands at index 1, where she was at the
    // start, and must not be marked in her stead.
    await changeTo(["Berta", "Diego"], "Enter")
    expect(await cashier.read(list.marked)).toEqual([])
    // Once she is back, Enter works on her again: `useMarkedRow` holds on to an id that no row has
    // at the moment.
    await changeTo(["Alba", "Berta", "Carla", "Diego"], "Enter")
    // Polled, since what was taken may show a little later. Exactly one element has to match, and
    // it must name Carla.
    await expect.poll(() => cashier.read(list.taken)).toEqual([expect.stringContaining("Carla")])
  },
)

test("the button that charges an order keeps the keyboard, and gives it to no other order once that one is gone", async () => {
  listed = ["Berta", "Carla"]
  const page = await tillScreen()
  const cashier = cashierAt(page)
  await cashier.press("F2")
  await cashier.seesIn(TICKETS.names, listed)
  await cashier.press("ArrowDown")
  await tabTo(page, "Cobrar")
  await changeList(page, TICKETS, ["Alba", "Berta", "Carla"])
  // Reads the name in the row that contains the focused button, so it follows the keyboard and not
  // the mark.
  expect(await cashier.read(".ticket-row:has(:focus) p")).toEqual(["Carla"])
  // Diego takes the third place, where Carla was. Focus given back by place would put the next
  // press on the button of his order, so it has to go to the search field.
  await changeList(page, TICKETS, ["Alba", "Berta", "Diego"])
  await cashier.isAt("Buscar ticket")
})
