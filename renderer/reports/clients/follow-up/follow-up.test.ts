import { beforeAll, describe, expect, test } from "vitest"
import type { WhatsappFollowUpReply } from "../../../../common/whatsapp.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { findBarriers } from "../../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../../tests/support/drivers/cashier.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { addCustomer, addProduct, cart, item } from "../../../../tests/support/fixtures/shop.ts"
import { callerAt } from "../../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"
import followUps from "../../../../tests/support/stand-ins/cloud/features/follow-ups.ts"
import { type FollowUpCapability, followUpButtonState, timeAgo, whatsappSegments } from "./follow-up-rules.ts"

describe("who can be greeted", () => {
  // Nothing stands in the way here, so each case below only names what it changes.
  const ready: FollowUpCapability = {
    visible: true,
    availabilityLoading: false,
    availability: { enabled: true },
    whatsappConnected: true,
  }
  // Some cases set two obstacles at once to pin which is reported: hidden wins over checking, and
  // an unlinked WhatsApp over a missing phone.
  test.each<[string, Partial<FollowUpCapability>, string | null]>([
    ["hidden", { visible: false, availabilityLoading: true }, "3001234567"],
    ["checking", { availabilityLoading: true, availability: null }, "3001234567"],
    ["No se pudo verificar el agente", { availability: null }, "3001234567"],
    ["Agente no disponible", { availability: { enabled: false } }, "3001234567"],
    ["Conecta WhatsApp", { whatsappConnected: false }, null],
    ["Sin teléfono", {}, "60-12-34"],
    ["ready", {}, "601 234 5"],
  ])("%s", (expected, changes, phone) => {
    const state = followUpButtonState({ ...ready, ...changes }, { phone })
    // Blocked cases are told apart by their short text, the others by their kind.
    expect(state.kind === "blocked" ? state.short : state.kind).toBe(expected)
  })
})

test("what stands between two asterisks is bold, and a lone one stays", () => {
  // Bold pieces are put in angle brackets and pieces joined with a bar, so the expected text shows
  // where each cut falls.
  const write = (line: string) =>
    whatsappSegments(line)
      .map(({ text, isBold }) => (isBold ? `<${text}>` : text))
      .join("|")
  // The asterisk in "3 * 4" has no partner, and "**" has nothing between its two, so both stay as
  // typed. An empty line gives no pieces at all.
  expect(["Hola *Marta Gil*, 3 * 4", "*a**b*", "**", ""].map(write)).toEqual([
    "Hola |<Marta Gil>|, 3 * 4",
    "<a>|<b>",
    "**",
    "",
  ])
  // A fixed present keeps the results from depending on the day of the run.
  const now = Date.parse("2026-05-10T12:00:00Z")
  // Thirty seconds round down to no minutes, and the last moment lies twelve hours ahead; both
  // fall through to the same words.
  expect(
    ["2026-05-10T11:59:30Z", "2026-05-10T11:00:00Z", "2026-05-07T11:00:00Z", "2026-05-11T00:00:00Z"].map(
      (moment) => timeAgo(moment, now),
    ),
  ).toEqual(["hace un momento", "hace 1 hora", "hace 3 días", "hace un momento"])
})

describe("on the customers' report", () => {
  useTestDatabase()
  let customer: number
  let cloud: Awaited<ReturnType<typeof startCloud>>
  // The report lists customers with purchases, so the customer needs a sale. The payment comes
  // second because it needs the invoice id that the sale returns.
  beforeAll(async () => {
    cloud = await startCloud()
    const owner = callerAt(cloud, "owner")
    const rice = await addProduct({ name: "Arroz" })
    customer = await addCustomer({ name: "MARTA gil", phone: "3001234567" })
    const terms = { customer_id: customer, customer_name: "MARTA gil" }
    const { invoice_id } = await owner<{ invoice_id: number }>("POST /sales", cart([item(rice)], terms))
    const payment = { payment_method: "CASH", amount_paid: 1000, change_amount: 0 }
    await owner("POST /payments", { invoice_id, amount_due: 1000, payments: [payment] })
  })

  test("the agent writes, the owner asks for another, and it goes out once", async () => {
    // `grounds` sets what the drafts are said to rest on, and `sent` collects the greetings that
    // get recorded.
    const state = cloud.feature(followUps)
    state.grounds = {
      ...state.grounds,
      ...{
        recalled: [{ id: 7, name: "Arroz" }],
        suggested: [{ id: 9, name: "Lentejas" }],
        analyzed_sales: 1,
      },
    }
    // Taken one per attempt, in this order: the first send is refused and the second goes out.
    const replies: WhatsappFollowUpReply[] = [
      { success: false, error: "Ya le enviaste un mensaje a este cliente. Espera 40 s." },
      { success: true, chat_id: "573001234567@c.us", phone: "573001234567" },
    ]
    const sent: unknown[] = []
    await using screen = await openScreen("/dashboard/reports/clients", {
      cloud,
      answers: { "GET /sales-bot/access": { enabled: true } },
      channels: {
        "whatsapp:get-state": () => ({ status: "connected", phone: "573110000000" }),
        "whatsapp:send-follow-up": (message) => {
          sent.push(message)
          return replies.shift()!
        },
      },
    })
    const { page } = screen
    const { sees, seesIn, press, read } = cashierAt(page)
    // Focused and then pressed with Enter, so the dialog is opened from the keyboard.
    await (await page.waitForSelector(".greet:not(:disabled)"))!.focus()
    // Must be held before the press: the draft then waits for `release`, which leaves time to
    // check the drafting state.
    const drafting = cloud.hold("POST /sales-bot/follow-ups/draft")
    await press("Enter")
    await drafting.arrived
    await sees("Revisando sus últimas compras")
    expect(await findBarriers(page, "follow-up-drafting")).toEqual([])
    drafting.release()
    // The preview reads without asterisks, since they were turned into bold.
    await seesIn(".sent-message", ["Hola, MARTA gil. Hace días no te vemos. Te esperamos."])
    expect(await findBarriers(page, "follow-up")).toEqual([])
    expect(await read(".grounding")).toEqual([
      "Basado en su última compra y en tu inventario Compró Arroz Le sugiere Lentejas",
    ])

    await page.locator("button::-p-text(Generar otro)").click()
    await sees("Vista previa · versión 2")
    await page.locator("button::-p-text(Enviar por WhatsApp)").click()
    await sees("Espera 40 s.")
    // Only dismisses the alert. Sending is disabled until then, and takes a press of its own
    // afterwards.
    await page.locator("button::-p-text(Entendido)").click()
    await page.locator("button::-p-text(Enviar por WhatsApp)").click()
    await sees("Saludo enviado a Marta")
    await sees("Saludado hace un momento")

    // The second draft as raw text: asterisks and line breaks go to WhatsApp untouched.
    const greeting = "Buen día, *MARTA gil*.\n\nHace días no te vemos.\nTe esperamos."
    // Both attempts carry the same text, as a refused send keeps the draft.
    expect(sent).toEqual(Array(2).fill({ number: "3001234567", text: greeting }))
    // Two attempts but one record, because recording waits for a send that succeeded.
    expect(state.sent).toMatchObject([
      { customer_id: customer, message: greeting, recalled_product_ids: [7], suggested_product_ids: [9] },
    ])
    expect(await read(".purchase-days")).toEqual([])
  })
})
