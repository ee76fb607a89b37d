/*
 * Takes the closure reports from channel to printed paper, with a test database and a test
 * printer. One `beforeAll` hook records two days of trade, and the later tests read those records
 * back. The first group repeats its tests as a server and as a client, so both must give the same
 * records and the same paper. The second group points a client at a small HTTP server whose
 * answers lack fields, to see what still prints and which message comes back.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from "vitest"
import type { PrintResult } from "../../../common/printing/printers.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { useRoad } from "../../../tests/support/drivers/roads.ts"
import { freshDay, onDay } from "../../../tests/support/fixtures/past-days.ts"
import { cash, sell, transfer } from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { paperOf, startPrinter } from "../../../tests/support/stand-ins/printer.ts"
import { getDataSource } from "../../database/data-source.ts"
import { type CurrentUser, runWithHttpUser } from "../../identity/acting-user.ts"
import { buildTodayByCashier } from "../../reports/closure/cashier-summary.ts"
import { registerClosureChannels } from "../../reports/closure/closure.channels.ts"
import { buildDailyClosureResult } from "../../reports/closure/daily-closure.ts"
import { editTicket } from "../../sales/corrections/edits.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { createExpense } from "../../treasury/expenses/expenses.ts"
import { setThermalPrinterConfig } from "../printer-settings.ts"
import { registerReportPrintChannels } from "./report-print.channels.ts"

useTestDatabase()
useFreshDataFolder()
registerClosureChannels()
registerReportPrintChannels()

/**
 * The tests need `earlier` to come before `day`: the extended summary must accept the range from
 * one to the other and refuse it reversed. No sale or expense is recorded on `quiet`, which gives
 * the papers of a day without movement.
 */
const [earlier, day, quiet] = [freshDay(), freshDay(), freshDay()]
let owner: CurrentUser

/** Ana sells on credit one day. The next she sells in every way, while Berta refunds part of that credit. */
beforeAll(async () => {
  owner = await addUser("owner")
  const berta = await addUser("owner", "Berta")
  const [product, customer_id, bank] = [
    await addProduct({ stock: 1000 }),
    await addCustomer(),
    await addBank(0, { name: "Banco Andino" }),
  ]
  const company = { name: "El Laurel", document_number: "900123456-7", phone_number: "3001234567" }
  await getDataSource()
    .insertInto("companies")
    .values({ ...company, owner_id: owner.user_id })
    .execute()
  const account = { type: "bank", id: bank, name: "Banco Andino" } as const
  // A unit sells at 100.000 and costs 60.000, which leaves 40.000 of profit, or 40 %. The margin
  // expected in the last group follows from these two figures.
  const units = (count: number) => [item(product, count, 100_000, 60_000)]
  const byBank = (amount: number) => ({ ...transfer(amount, bank), bank_name: account.name })

  await runWithHttpUser(owner, async () => {
    // Five units make 500.000: 200.000 in cash and 300.000 on credit. The ticket is kept because
    // the edit below needs its id.
    const old = await onDay(earlier, () =>
      sell(units(5), { payments: [cash(200_000)], credit: 300_000, customer_id }),
    )
    await onDay(day, async () => {
      // Thirty units make 3.000.000, which the payments must match: 2.050.000 in cash less 50.000,
      // plus 1.000.000 by transfer.
      await sell(units(30), { payments: [cash(2_050_000, 50_000), byBank(1_000_000)] })
      await sell(units(4), { payments: [cash(100_000)], credit: 300_000, customer_id })
      await createExpense({ source_type: "bank", source_id: bank, amount: 45_000, description: "Bolsas" })
      // The edit leaves four of the five units, so the old ticket falls from 500.000 to 400.000
      // and the bank account gives back the other 100.000. The nested call makes Berta the acting
      // user, so the summary by cashier has two people to tell apart.
      await runWithHttpUser(berta, () =>
        editTicket(old.id, { ...cart(units(4), { customer_id }), credit_correction_source: account }),
      )
    })
  })
})

let printer: Awaited<ReturnType<typeof startPrinter>>
// A new printer for each test keeps `nextJob` from handing over paper that another test left
// behind. Vitest runs the returned function after the test, which gives `console.error` back.
beforeEach(async () => {
  printer = await startPrinter()
  setThermalPrinterConfig(printer.config)
  const log = vi.spyOn(console, "error").mockReturnValue()
  return () => log.mockRestore()
})

/**
 * Checks that the print succeeded before it takes the job, so a refusal shows up as a failed
 * comparison and not as a wait for paper. The moment of printing is masked: "Impreso: 14/05/2026
 * 18:12" becomes "Impreso: (now)", without which the stored papers would differ on every run.
 */
async function printed(printing: Promise<PrintResult>): Promise<string> {
  expect(await printing).toEqual({ success: true })
  const paper = paperOf(await printer.nextJob()).join("\n")
  return `${paper.replace(/^(Impreso:|Saldos al) \d\d\/\d\d\/\d{4}( \d\d:\d\d)?$/gm, "$1 (now)")}\n`
}

describe.each(["server", "client"] as const)("on a %s", (mode) => {
  const signIn = useRoad(mode)
  // `owner` is read inside the callback because the body of `describe` runs while tests are
  // collected, before `beforeAll` has set it.
  beforeEach(() => signIn(owner))

  test("the channels give the records of the routes", async () => {
    expect(await ask("offline:get-daily-closure", day)).toEqual({
      success: true,
      data: await buildDailyClosureResult(day),
    })
    expect(await ask("offline:get-day-summary-by-cashier", day)).toEqual({
      success: true,
      data: await buildTodayByCashier(day),
    })
    expect(await ask("offline:get-daily-closure", "")).toMatchObject({ data: { finalTotal: 0 } })
  })

  test("the three papers", async () => {
    // The prints run one after another, since each `await` ends before the next entry starts.
    // Started together, their jobs could reach the printer in another order and end up under the
    // wrong name.
    const papers = {
      "daily-closure": await printed(ask("offline:print-daily-closure", day)),
      "cashier-summary": await printed(ask("offline:print-day-summary-by-cashier", day)),
      "extended-summary": await printed(ask("offline:print-extended-summary", { from: earlier, to: day })),
    }
    // The file name leaves out the mode, so server and client are held to the same stored paper.
    for (const [name, paper] of Object.entries(papers))
      await expect(paper).toMatchFileSnapshot(`./papers/${name}.txt`)
  })

  test("a quiet day prints no line for what did not happen", async () => {
    expect(await printed(ask("offline:print-daily-closure", quiet))).not.toMatch(
      /de contado|sin cobrar|Recaudo de creditos por|Pedidos|transportistas|proveedores/,
    )
    expect(await printed(ask("offline:print-day-summary-by-cashier", quiet))).toMatch(
      /\nSin movimientos registrados\.\n$/,
    )
    // Called without a range, the summary must still print. The `m` flag lets `^` and `$` match
    // one line within the paper, which is a single string.
    expect(await printed(ask("offline:print-extended-summary"))).toMatch(/^Creditos: +\$ 0$/m)
  })

  test("bad dates, and who may not read, are refused", async () => {
    const noDay = { success: false, message: "Formato de fecha inválido (YYYY-MM-DD)" }
    expect(await ask("offline:get-daily-closure", "../../users")).toEqual(noDay)
    // This one has the right format but names a day that February doesn't have, so a check of the
    // pattern alone would let it through.
    expect(await ask("offline:print-day-summary-by-cashier", "2024-02-30")).toEqual(noDay)
    expect(await ask("offline:print-extended-summary", { from: day, to: earlier })).toEqual({
      success: false,
      message: '"to" no puede ser anterior a "from"',
    })
    // The sign-in lasts for the rest of this test; the `beforeEach` above puts the owner back for
    // the next one.
    await signIn({ ...(await addUser("employee")), account: "employee" })
    expect(await ask("offline:print-daily-closure", day)).toMatchObject({ success: false })
    expect(await ask("offline:get-day-summary-by-cashier", day)).toMatchObject({ success: false })
  })
})

describe("a till of another kind of server", () => {
  // Makes this till a client of a server that knows the given paths. The query string is cut off
  // before the lookup, so a date in it doesn't matter. For a path that isn't listed the payload is
  // undefined, which `JSON.stringify` drops: the reply still claims success but carries no data.
  async function serverAnswers(payloads: Record<string, unknown>) {
    setAppMode("client")
    const address = await serveLocally((request, response) =>
      response.end(JSON.stringify({ success: true, payload: payloads[request.url!.split("?")[0]!] })),
    )
    setServerUrl(address)
  }

  test("prints a closure that lacks the newer figures", async () => {
    // Takes four figures out of the closure by naming them; `creditsBreakdown` is named too, so
    // that it can go back in without its split by credit age. That split is set to undefined and
    // so disappears from the JSON.
    const {
      directSalesTotal,
      directSalesProfit,
      directSalesMargin,
      carrierPaymentsTotal,
      creditsBreakdown,
      ...closure
    } = await buildDailyClosureResult(day)
    await serverAnswers({
      "/reports/daily-closure": {
        ...closure,
        creditsBreakdown: { ...creditsBreakdown, abonosByCreditAge: undefined },
      },
      "/dashboard/today": {},
      "/companies": { name: "" },
    })
    // Shrinks the padding between columns to one space but keeps the indent at the start of a
    // line, because the pattern needs a visible character before the spaces.
    const lines = (await printed(ask("offline:print-daily-closure", day)))
      .replace(/(\S) {2,}/g, "$1 ")
      .split("\n")
    // Other lines may stand between these. The cash sales must come out right although their total
    // wasn't sent: 30 units at 100.000 make 3.000.000, and 30 times 40.000 makes the profit of
    // 1.200.000.
    expect(lines).toEqual(
      expect.arrayContaining([
        "EMPRESA",
        "  Recaudo creditos en efectivo $ 100.000",
        "  Banco Andino -$ 100.000",
        "Total venta de contado $ 3.000.000",
        "  Ganancia (40.0%) $ 1.200.000",
        "Abonos a compras $ 0",
        "(-) Credito sin cobrar -$ 160.000",
      ]),
    )
  })

  test("names the first thing that is missing: the printer, the report, the company", async () => {
    const failure = async () =>
      ((await ask("offline:print-daily-closure", day)) as { message: string }).message
    // Each step below supplies one more answer than the last, so the message moves on to the next
    // thing that is absent.
    await serverAnswers({})
    expect(await failure()).toBe("No se pudo obtener el cierre diario")
    await serverAnswers({ "/reports/daily-closure": {} })
    expect(await failure()).toBe("No se pudo obtener el resumen del día")
    await serverAnswers({ "/reports/daily-closure": {}, "/dashboard/today": {} })
    expect(await failure()).toBe("No se pudo obtener la información de la empresa")
    // The server still lacks the company here, yet the printer is what gets named: its settings
    // are looked at before any data.
    setThermalPrinterConfig(null)
    expect(await failure()).toMatch(/^Configurá la impresora térmica/)
  })
})
