import { randomUUID } from "node:crypto"
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { lockRow } from "../../../main/database/row-locks.ts"
import { inTransaction } from "../../../main/database/transaction.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { dismissMessageBox, textOf } from "../../support/drivers/keyboard.ts"
import type { Person } from "../../support/fixtures/people.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { tokenOf } from "../../support/fixtures/shop-people.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"

// Between a press and its answer the till is closed, killed or signed over: what it has announced is in the books once
// and at its own person's register, or that person is told.

useTestDatabase()
const SODA_CODE = "7701001000011"
let soda: number
beforeAll(async () => {
  soda = await addProduct({ name: "Gaseosa", bar_code: SODA_CODE, stock: 1000, show_in_pos: true }, 2000)
})
const shop = useApplication()
const network = await startBadNetwork(() => shop.url)
const till = useApplication({ server: () => network.url, as: "cajero" })

/** A cashier's day begins with a till that opens by itself. */
const startAgain = () => till.restart().then(() => till.window("/pos"))
beforeAll(() => till.window("/pos"))
beforeEach(() => signOver(till, "cajero"))
afterEach(async () => {
  network.state = "sound"
  await expect.poll(async () => (await till.ask("outbox:flush")).pending).toBe(0)
  expect(await auditBooks()).toEqual({})
})

/** The next person at the same machine, with whom its tills close. */
async function signOver(machine: Application, person: Person) {
  await machine.ask("auth:set-token", await tokenOf(person))
  await expect.poll(() => machine.routes().filter((route) => route.startsWith("/pos"))).toEqual([])
}

async function openTill(machine = till, editTicketId?: number) {
  await machine.ask("pos:open-window", { editTicketId })
  const page = await machine.window("/pos")
  await page.waitForSelector(".product-card")
  await page.waitForSelector(".who")
  return { page, cashier: cashierAt(page) }
}

async function order(quantity = 1, machine: Application = shop) {
  const lines = [{ ...item(soda, quantity, 2000), name: "Gaseosa" }]
  const { invoice_id } = await machine.ask("order:create", cart(lines, { client_operation_id: randomUUID() }))
  return read(invoice_id!)
}

const openList = async (page: Page) => (await page.$(".ticket-row")) ?? page.keyboard.press("F2")

/** Collects the order from the till's list. */
async function collect({ page, cashier }: Awaited<ReturnType<typeof openTill>>, number: string) {
  await openList(page)
  await page.locator(`::-p-xpath(//*[@role="listitem"][.//strong[.="${number}"]]//button)`).click()
  await cashier.seesCheckout()
  await cashier.press("Enter")
}

const cashOf = async (name: string) => {
  const { balance } = await getDataSource()
    .selectFrom("cash_register")
    .innerJoin("users", "users.id", "cash_register.user_id")
    .select(({ fn }) => fn.sum<number>("cash_register.balance").as("balance"))
    .where("users.name", "=", name)
    .executeTakeFirstOrThrow()
  return Number(balance)
}
const read = async (id: number) => (await shop.ask("ticket:get", id)).ticket!

const INTERRUPTIONS: [string, () => Promise<unknown>][] = [
  ["is closed", async () => (await till.window("/pos")).close()],
  ["loses its power", startAgain],
  ["is signed over to somebody else", () => signOver(till, "owner")],
]

test.each(INTERRUPTIONS)("a payment and an edit arrive once, though their till %s", async (_, interrupt) => {
  const before = await cashOf("Julián Peña")
  const [edited, paid] = [await order(), await order()]
  const editing = await openTill(till, edited.id)
  await editing.cashier.sees("Editando:")
  network.state = "swallows changes"
  await editing.cashier.scan(SODA_CODE)
  await editing.cashier.press("F4")
  await editing.cashier.dismiss("Edición guardada exitosamente")
  await collect(editing, paid.ticketNumber)
  await editing.cashier.sees("Pago procesado exitosamente")

  await interrupt()
  network.state = "sound"
  await expect.poll(async () => (await read(paid.id)).ticketType).toBe("SALE")
  await expect.poll(async () => (await read(edited.id)).total).toBe(4000)
  expect(await cashOf("Julián Peña")).toBe(before + 2000)
})

test("what is on its way is neither charged nor edited again, also by a till that opens since", async () => {
  const [edited, paid] = [await order(), await order()]
  let { page, cashier } = await openTill(till, edited.id)
  await cashier.sees("Editando:")
  network.state = "swallows changes"
  await cashier.scan(SODA_CODE)
  await cashier.press("F4")
  await cashier.dismiss("Edición guardada exitosamente")
  await collect({ page, cashier }, paid.ticketNumber)
  await cashier.dismiss("Pago procesado exitosamente")

  await page.close()
  ;({ page, cashier } = await openTill())
  await openList(page)
  await cashier.sees(edited.ticketNumber)
  const rows = (await cashier.read(".ticket-row")).slice(0, 2)
  expect(rows).toEqual([
    expect.stringMatching(new RegExp(`^${paid.ticketNumber} Venta (?!.*Cobrar)`)),
    expect.stringMatching(new RegExp(`^${edited.ticketNumber} Pedido .*Cobrar`)),
  ])
  expect(await page.$$(".ticket-row [aria-label='Pendiente de sincronizar']")).toHaveLength(2)
  await collect({ page, cashier }, edited.ticketNumber)
  expect(await dismissMessageBox(page)).toContain("Edición pendiente")
  await page.close()
  ;({ page } = await openTill(till, paid.id))
  expect(await dismissMessageBox(page)).toContain("Esta venta ya está cobrada")
})

test("a refusal that comes once its till is closed finds its cashier, and no colleague", async () => {
  const [changed, collected] = [await order(), await order()]
  network.state = "swallows changes"
  const first = await openTill()
  await collect(first, changed.ticketNumber)
  await first.cashier.dismiss("Pago procesado exitosamente")
  await collect(first, collected.ticketNumber)
  await first.cashier.sees("Pago procesado exitosamente")
  await signOver(till, "vendedor")
  await shop.ask("ticket:edit", changed.id, cart([{ ...item(soda, 2, 2000), name: "Gaseosa" }]))
  const cash = { payment_method: "CASH", amount_paid: 2000, change_amount: 0 } as const
  const request = { invoice_id: collected.id, amount_due: 2000, payments: [cash] }
  expect(await shop.ask("payment:process", request)).toMatchObject({ success: true })

  const { cashier: colleague } = await openTill()
  network.state = "sound"
  await colleague.sees("Julián Peña debe iniciar sesión en este equipo: el servidor rechazó parte")
  expect(await colleague.read("[role=alertdialog]")).toEqual([])

  await signOver(till, "cajero")
  const { page, cashier } = await openTill()
  const boxes = [await dismissMessageBox(page), await dismissMessageBox(page)]
  const told = boxes.join("\n").replaceAll("\u00a0", " ")
  expect(told).toContain("El pedido cambió: ahora son $ 4.000. Cóbralo de nuevo. Llevaba: 2 Gaseosa.")
  expect(told).toContain(
    "El pedido ya fue cobrado por Marcela Ríos. Lo que hayas recibido por este cobro está de más.",
  )
  await cashier.seesIn(".till-foot [role=status]", [])
})

test("on the server's own machine a payment is its cashier's, whoever signs in before it is done", async () => {
  const [{ id, ticketNumber }, before] = [await order(), await cashOf("Julián Peña")]
  await signOver(shop, "cajero")
  const { page, cashier } = await openTill(shop)
  const isHeld = Promise.withResolvers<void>()
  const release = Promise.withResolvers<void>()
  const holding = inTransaction(async (tx) => {
    await lockRow(tx, "sale_invoices", id)
    isHeld.resolve()
    await release.promise
  })
  await isHeld.promise
  await collect({ page, cashier }, ticketNumber)
  // A power cut would undo it, and nobody would say so.
  await cashier.sees("Procesando…")
  expect(await textOf(page)).not.toContain("Pago procesado exitosamente")
  await signOver(shop, "owner")
  release.resolve()
  await holding
  await expect.poll(async () => (await read(id)).ticketType).toBe("SALE")
  expect(await cashOf("Julián Peña")).toBe(before + 2000)
})
