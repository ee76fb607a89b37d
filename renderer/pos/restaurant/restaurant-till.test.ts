/*
 * Drives the restaurant till in a page by scans, keys and clicks, and checks what it shows and
 * which orders it sends. The tests share one floor of two salons and twenty tables, and replace
 * its answers or hold them back to bring about failures, slow reads and a full house. Each step
 * waits for a text or for the focus where the next key depends on it, as a key pressed too early
 * is itself a case under test.
 */
import { expect, test } from "vitest"
import type { RestaurantTable, Salon } from "../../../common/sales/restaurant.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { NOTHING_WAITS, Refusal } from "../../../tests/support/drivers/screen.ts"
import { item } from "../../../tests/support/fixtures/shop.ts"
import { ticketRow } from "../../../tests/support/fixtures/till-rows.ts"
import { COFFEE, inTurn, RICE, useTillStandIn } from "../../../tests/support/stand-ins/till-stand-in.ts"

const openTill = useTillStandIn("/pos-restaurant")

const SALONS: Salon[] = [
  { id: 1, name: "Salón principal", table_count: 18 },
  { id: 2, name: "Terraza", table_count: 1 },
]
/**
 * Ids 1 to 18 are in the first salon, 19 is in the second and 20 is loose. The remainder 3 falls
 * on the indexes 3, 8, 13 and 18, so tables 4, 9, 14 and 19 are occupied: the second salon has no
 * free table, and the loose one is free.
 */
const TABLES = Array.from({ length: 20 }, (_, index): RestaurantTable => {
  const salon_id = index < 18 ? 1 : index < 19 ? 2 : null
  const name = salon_id ? `Mesa ${index + 1}` : "Barra junto a la ventana grande"
  return { id: index + 1, name, seats: 4, salon_id, status: index % 5 === 3 ? "occupied" : "free" }
})
const FLOOR = { "GET /salons": SALONS, "GET /restaurant-tables": TABLES }

test("a floor that can't be read says so, and an order whose reply is lost keeps its key at any table", async () => {
  let isDown = true
  // Looks at isDown on each request, so the same answer fails first and works on the retry.
  const readTables = () => {
    if (isDown) throw new Refusal(503, "Vuelve en un momento")
    return TABLES
  }
  // The first order gets no reply and the second gets a refusal, so both attempts are there to be
  // compared at the end.
  const { cashier, sent, boxes } = await openTill({
    answers: { ...FLOOR, "GET /restaurant-tables": readTables },
    channels: { "order:create": inTurn(new Error("lost"), { success: false, message: "Sin numeración" }) },
  })
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F6")
  await cashier.sees("No se pudieron cargar las mesas. Vuelve en un momento")
  isDown = false
  await cashier.press("Tab")
  await cashier.isAt("Reintentar")
  await cashier.press("Enter")
  await cashier.isAt("Mesa de un salón")
  await cashier.press("ArrowRight", "Enter")
  await cashier.isAt("Barra")
  // Its Enter would press the table.
  await cashier.scan(RICE.bar_code)
  await cashier.sees("Código ignorado")
  await cashier.press("Enter")
  await expect.poll(() => boxes).toEqual([expect.stringContaining("problema de conexión")])
  // The till has to be free again after the failed order, or F4 would do nothing.
  await cashier.seesIn(".go:enabled", ["Registrar F4"])
  await cashier.press("F4")
  await expect.poll(() => boxes).toHaveLength(2)

  // The first went to table 20, which is loose and so has a null salon; the second was registered
  // with F4 and must not name a table at all.
  const [atTable, without] = sent("order:create")
  expect(atTable).toMatchObject({ table_id: 20, salon_id: null })
  expect(Object.keys(without!)).not.toContain("table_id")
  // A lost reply leaves open whether the order was stored. The retry keeps the key although its
  // table changed, since a new key would make it look like another sale.
  expect(without!.client_operation_id).toBe(atTable!.client_operation_id)
})

test("a waiter in a hurry chooses nothing unseen, with early keys and double clicks", async () => {
  const fullHouse = TABLES.map((table) => ({ ...table, status: "occupied" }))
  // Can be replaced because the answer reads this variable on each request, not once at the start.
  let floor = Promise.withResolvers<object[]>()
  const { page, cashier, sent } = await openTill({
    answers: { ...FLOOR, "GET /restaurant-tables": () => floor.promise },
  })
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F6")
  await cashier.sees("Enviar pedido a")
  // Pressed while the tables are still being read: it must not choose a destination that nobody
  // has seen.
  await cashier.press("Enter")
  floor.resolve(fullHouse)
  await cashier.sees("No hay salones ni mesas libres.")
  await cashier.press("Escape")
  await cashier.isReady()

  // Set before F6, so that the next read waits for it. Until it resolves, the dialog still shows
  // the full house of the first read.
  floor = Promise.withResolvers()
  await cashier.press("F6")
  await cashier.sees("No hay salones ni mesas libres.")
  floor.resolve(TABLES)
  await cashier.isAt("Mesa de un salón")
  // The second click of the pair must not go on to choose a salon that comes up under the pointer.
  await page.click(".destinations > :first-child", { count: 2 })
  await cashier.isAt("Salón principal")
  await cashier.press("Enter")
  await cashier.isAt("Mesa 1")
  // The sixth is table 6, whose index 5 leaves the remainder 0, so it is free.
  await page.click(".tables > :nth-child(6)", { count: 2 })
  await cashier.dismiss("El pedido PED-1 se registró exitosamente.")
  expect(await page.$(".configurator")).toBeNull()
  // An array has to match in its length too, so this also proves that the double click sent one
  // order.
  expect(sent("order:create")).toMatchObject([{ table_id: 6, salon_id: 1 }])
})

test("the cart reads in the order of its lines, the configurator knows no amounts, and an edit goes to no table", async () => {
  // Held back so that the order to edit arrives while the dialog for a table is already open.
  const reply = Promise.withResolvers<object>()
  const { page, cashier, sent } = await openTill({
    query: "?editTicket=9",
    answers: FLOOR,
    channels: { "ticket:getConsolidated": () => reply.promise },
  })
  // It comes while a table is being chosen for the order that it replaces.
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  const lines = [{ ...item(RICE.id, 3, 4600), name: RICE.name }]
  reply.resolve({ success: true, invoice: { ...ticketRow(9), customerId: null, lines } })
  await cashier.sees("Editando: PED-9")
  await cashier.isReady()
  await cashier.scan(COFFEE.bar_code)
  // The coffee scanned before the reply went with the replaced cart, so it counts 1 and not 2. The
  // rice comes to 3 × 4.600 = 13.800.
  await cashier.hasInCart("3 Arroz blanco 1 kg $ 13.800", "1 Café molido 500 g $ 21.500")
  await cashier.press("F8", "ArrowUp", "Enter")
  await cashier.isAt("Cantidad")
  await cashier.press("F10")
  // The selector also looks for .by-amount, so the exact list proves that none is shown, even
  // after F10.
  expect(await cashier.read(".configurator h2, .configurator header p, .by-amount")).toEqual([
    "Arroz blanco 1 kg",
    "Stock: 36",
  ])
  await cashier.type("2")
  await cashier.press("Enter")
  await cashier.isReady()

  await cashier.press("F6")
  await cashier.seesIn(".toast", ["Lo que editas se guarda con F4."])
  expect(await page.$(".dialog")).toBeNull()
  await page.waitForSelector(".send-to:disabled")
  await cashier.press("F4")
  await expect.poll(() => sent("ticket:edit")).toHaveLength(1)
})

test("a long word on sales that wait leaves the buttons of the foot in the window", async () => {
  const { page, cashier } = await openTill({
    answers: FLOOR,
    channels: {
      "outbox:get-status": () => ({ ...NOTHING_WAITS, refused: 1, awaitingSignIn: ["Julián Peña"] }),
    },
  })
  await cashier.sees("1 sin sincronizar · Julián Peña debe iniciar sesión")
  // How many pixels each button reaches past the right edge of the window, 0 for one that fits.
  const overflow = await page.$$eval(".till-foot .btn", (buttons) =>
    buttons.map((button) => Math.max(0, button.getBoundingClientRect().right - innerWidth)),
  )
  expect(overflow).toEqual([0, 0, 0, 0])
})

test("every step to a table can be read, in light and in dark", async () => {
  const fullHouse = {
    ...FLOOR,
    "GET /restaurant-tables": TABLES.map((table) => ({ ...table, status: "occupied" })),
  }
  const { page, cashier } = await openTill({ answers: fullHouse })
  const barriers: string[] = []
  // Gathers the findings under the name of each state instead of failing at the first, so one run
  // tells of them all.
  const look = async (state: string) => barriers.push(...(await findBarriers(page, `restaurant-${state}`)))
  await cashier.scan(COFFEE.bar_code)
  await cashier.press("F6")
  await cashier.sees("No hay salones ni mesas libres.")
  await look("full-house")

  // Opened again with free tables, as a full house ends at its message and leads to no salon.
  await openTill({ answers: FLOOR })
  await cashier.scan(COFFEE.bar_code, RICE.bar_code)
  await look("cart")
  await cashier.press("F6")
  await cashier.isAt("Mesa de un salón")
  await look("destinations")
  await cashier.press("Enter")
  await cashier.isAt("Salón principal")
  await look("salons")
  await cashier.press("Enter")
  await cashier.isAt("Mesa 1")
  // Past the taken table below the third, to the nearest that is free.
  await cashier.press("ArrowDown")
  await look("tables")
  expect(barriers).toEqual([])
})
