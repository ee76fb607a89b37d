import { afterAll, beforeAll, beforeEach, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { activate, fill, pressEnter, textsOf, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import * as cards from "../../../tests/support/fixtures/assistant-cards.ts"
import { addProduct, cart, item } from "../../../tests/support/fixtures/shop.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import assistant, { show } from "../../../tests/support/stand-ins/cloud/features/assistant.ts"

useTestDatabase()
const cloud = await startCloud()
const chat = cloud.feature(assistant)
chat.isEnabled = true

/** What the card of an order or a purchase asks of the back end, as each test wants it answered. */
let openTicket: () => unknown
let openPurchase: () => unknown
let screen: Awaited<ReturnType<typeof openScreen>>
beforeAll(async () => {
  // The channels wrap the two variables in arrow functions, so a test can assign a new reply after
  // the screen is already open.
  screen = await openScreen("/dashboard/ai", {
    cloud,
    height: 1600,
    channels: { "ticket:get": () => openTicket(), "purchase-ticket:open-window": () => openPurchase() },
  })
})
afterAll(() => screen[Symbol.asyncDispose]())
// Cards are picked by their position below, so a test must not start with those of the one before.
// Without an answer on screen there is no conversation to leave.
beforeEach(async () => {
  if (await screen.page.$(".answer")) await activate(screen.page, "Nueva conversación")
})

/** Asks a question that is answered with these cards. */
async function ask(...shown: object[]) {
  const { page } = screen
  // The answer has to be queued before the question goes out.
  chat.answers.push(shown.map(show))
  // Counted before sending, so that the poll proves this question arrived. Waiting for the typing
  // sign alone could succeed before the sign has even appeared.
  const asked = chat.asked.length
  await fill(page, "Mensaje para Ixel", "sí")
  await pressEnter(page)
  await expect.poll(() => chat.asked.length).toBe(asked + 1)
  await page.waitForFunction(() => !document.querySelector('[aria-label="Escribiendo"]'))
}

/** The words of every card with this name. */
const cardsCalled = (name: string) => textsOf(screen.page, `[aria-label="${name}"]`)
/**
 * Nothing here empties `screen.asked`, so a count covers whatever earlier tests asked on the same
 * channel.
 */
const requestsOf = (channel: string) => screen.asked.filter(({ what }) => what === channel)

test("an order goes from its preview to the ticket that it became", async () => {
  const owner = callerAt(cloud, "owner")
  const { invoice_id } = await owner<{ invoice_id: number }>(
    "POST /sales",
    cart([item(await addProduct(), 3)]),
  )
  // The fixture's card gets the id of the sale just made, so that opening it looks up an order
  // that exists.
  const created = { ...cards.saleCreated, data: { ...cards.saleCreated.data, sale_id: invoice_id } }
  let isReachable = false
  openTicket = async () =>
    isReachable
      ? { success: true, ticket: await owner(`GET /sales/${invoice_id}`) }
      : { success: false, ticket: null, message: "No hay conexión" }
  const { page } = screen
  // The same preview twice: the second arrival supersedes the first, which still waits. The
  // negative lookahead then checks that the replaced card has lost its footer.
  await ask(cards.salePreview)
  await ask(cards.salePreview)
  expect(await cardsCalled("Vista previa del pedido")).toEqual([
    expect.stringMatching(/Reemplazada(?!.*Responde)/),
    expect.stringMatching(
      /Por confirmar Cliente Tienda La Esperanza .* 500 g Precio detal · molienda gruesa Ganancia \$ 14.800 · Margen 29,7% 2 .* 1,5 .* 2 productos \$ 59.100 Ganancia \$ 16.900 Margen 28,6% Solo quedan .* Responde «sí»/,
    ),
  ])

  await ask(created)
  // Position 1 is the second preview. The first is no longer pending, so the created order leaves
  // it as it is.
  expect((await cardsCalled("Vista previa del pedido"))[1]).toMatch(/Confirmada(?!.*Responde)/)
  expect(await cardsCalled("Pedido creado")).toEqual([
    "Pedido P-0041 creado Tienda La Esperanza · 2 productos · por cobrar en Tickets del POS $ 59.100",
  ])
  await activate(page, "P-0041")
  await waitForText(page, "No se pudo abrir el pedido. Intenta de nuevo.")
  isReachable = true
  // Enter alone has to repeat the request, so the button must still have the focus after the
  // failure.
  await pressEnter(page)
  await page.waitForSelector(".viewer")
  // One request that failed and one that succeeded.
  expect(requestsOf("ticket:get")).toHaveLength(2)
  // It is collected at the till.
  expect(await page.$$("button::-p-text(Cobrar)")).toEqual([])
  await page.keyboard.press("Escape")
  await page.waitForSelector(".viewer", { hidden: true })
  expect((await cardsCalled("Pedido creado"))[0]).toContain("por cobrar")
})

test("a purchase can be confirmed until its deadline, and opens in its window", async () => {
  const { data } = cards.purchasePreview
  const opened = Promise.withResolvers<{ success: boolean }>()
  openPurchase = () => opened.promise
  const { page } = screen
  // Near enough for the deadline to pass while the card is on screen; no further message arrives,
  // so the card must redraw itself.
  const soon = new Date(Date.now() + 3000).toISOString()
  await ask({ ...cards.purchasePreview, data: { ...data, expires_at: soon } })
  await expect
    .poll(() => cardsCalled("Vista previa de la compra"))
    .toEqual([expect.stringMatching(/Vencida(?!.*Responde)/)])

  await ask(cards.purchasePreview)
  expect((await cardsCalled("Vista previa de la compra"))[1]).toMatch(
    /Factura FV-20931 Por confirmar Proveedor Distribuidora del Valle S.A.S. · 900.123.456-7 .* ARR-500 · Paca x25 · IVA 5% Factura: ARROZ .* \$ 55.000 Antes \$ 50.000 · 10% .* x12 und · IVA 19% 1 .* Total · 2 productos \$ 348.096 No incluidos \(1\) FLETE URBANO — no es .* antes de las \d+:\d\d [ap]m\./,
  )

  await ask(cards.purchaseCreated)
  expect((await cardsCalled("Vista previa de la compra"))[1]).toContain("Confirmada")
  await activate(page, "Ver compra")
  // Pressed while the first opening still hangs on the unresolved promise. The single request
  // expected below shows that this second press is dropped.
  await pressEnter(page)
  opened.resolve({ success: false })
  await waitForText(page, "No se pudo abrir la compra. Intenta de nuevo.")
  expect(requestsOf("purchase-ticket:open-window")).toMatchObject([
    { values: [{ purchaseId: 12, autoOpenPayment: false }] },
  ])
})

test("money that moves shows both accounts, before and after", async () => {
  const correction = { ...cards.adjustPreview.data, difference: 25_000, reason: "" }
  await ask(cards.transferPreview)
  // The order within the answer counts: the finished transfer confirms the waiting transfer before
  // the correction arrives. Turned round, the correction would supersede the transfer and then be
  // confirmed in its place, since both are of the kind `treasury_preview`.
  await ask(cards.transferDone, cards.adjustPreview)
  await ask({ ...cards.adjustPreview, data: correction }, cards.adjustDone)
  expect(await cardsCalled("Vista previa del traslado")).toEqual([
    expect.stringMatching(
      /Confirmada Desde CAJA Caja principal Saldo actual \$ 1.240.000 Quedará en \$ 740.000 \$ 500.000 Hacia BANCO/,
    ),
  ])
  expect(await cardsCalled("Saldo movido")).toEqual([
    expect.stringContaining("Caja principal quedó en $ 740.000 · Bancolombia ahorros quedó en $ 3.605.300"),
  ])
  expect(await cardsCalled("Vista previa de la corrección")).toEqual([
    expect.stringMatching(/Reemplazada.*Salida por ajuste de \$ 25.000 · comisión sin registrar$/),
    expect.stringMatching(/Confirmada.*Quedará en \$ 300.000 Entrada por ajuste de \$ 25.000$/),
  ])
  expect(await cardsCalled("Saldo corregido")).toEqual([expect.stringContaining("Nequi quedó en $ 300.000")])
  expect(await findBarriers(screen.page, "assistant-cards")).toEqual([])
})
