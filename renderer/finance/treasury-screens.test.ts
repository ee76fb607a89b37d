/*
 * Drives the wallet, bank and summary screens in a browser, by keyboard where it can, against a
 * cloud service that the tests start themselves. The service can refuse or hold a request, and the
 * owner's calls change its books behind the screen's back. That is how the tests reach stale
 * balances, lost replies and failed reads. The tests share one service, so they tell their
 * accounts apart by name and id.
 */
import { expect, test } from "vitest"
import type { WalletRecord } from "../../common/treasury/bank-accounts.ts"
import { auditBooks } from "../../tests/support/books.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  fill,
  pick,
  tabTo,
  textOf,
  tryAgain,
  waitForText,
} from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { callerAt } from "../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"
import mainBusiness from "../../tests/support/stand-ins/cloud/features/main-business.ts"

useTestDatabase()
/**
 * Awaited at the top level, so the tests are registered once the service is up.
 */
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")

async function open(route: string) {
  // Each alert is kept as "title: message". Tests compare the whole list, so an unexpected box
  // fails them as well.
  const boxes: string[] = []
  const screen = await openScreen(route, {
    cloud,
    channels: { "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`) },
  })
  // The spread also copies own symbol keys, which is how the result can still be used with "await
  // using".
  return { ...screen, ...cashierAt(screen.page), boxes }
}

test("a branch sends money to the main business; a refused transfer starts anew from the true balance", async () => {
  const main = cloud.feature(mainBusiness)
  main.addSamples()
  const { id } = await owner<WalletRecord>("POST /wallets", { name: "Caja menor", initial_balance: 90_000 })
  await using screen = await open("/dashboard/wallets")
  const { page, seesIn, boxes } = screen
  // Enter after the choice must lead on to the amount and not submit the form, so the next keys
  // can type it.
  const prepare = async (amount: string) => {
    await pick(page, "Destino", "Caja fuerte (Billetera)")
    // The destination is chosen, and the button still waits for the amount.
    await screen.press("Enter")
    await screen.isAt("Monto a Transferir")
    await screen.type(amount)
  }

  await activate(page, "Mover saldo")
  await prepare("90000")
  await seesIn(".dialog .hint", ["Negocio Principal · Billetera · Saldo actual: $ 3.150.000"])
  // Spends 10.000 while the dialog still believes in 90.000, so the Enter that follows asks for
  // more than there is.
  await owner(`POST /wallets/${id}/adjustments`, {
    movement_type: "EXPENSE",
    amount: 10_000,
    description: "Taxi",
  })
  await screen.press("Enter")
  await seesIn(".dialog .lead-figure dd", ["$ 80.000 Caja menor"])
  expect(boxes).toEqual(["Error: Saldo insuficiente. Disponible: 80000.00"])

  // The refusal has emptied the form, so the destination has to be chosen again as well.
  await prepare("80000")
  // Whoever looks at the list and leaves it with Escape can open it again: that sends no money.
  await tabTo(page, "Destino")
  // Opens the list, closes it and opens it again. Only after Escape is the list expected to be
  // gone.
  for (const key of ["Enter", "Escape", "Enter"] as const) {
    await screen.press(key)
    await page.waitForSelector(".select-list", { hidden: key === "Escape" })
  }
  await screen.press("Escape")
  await fill(page, "Monto a Transferir", "80000")
  // The hold is placed before the keys are pressed, or the request could slip past it. The second
  // Enter arrives while the first transfer is under way and must not send another.
  const { arrived, release } = cloud.hold("POST /accounts/transfer")
  await screen.press("Enter", "Enter")
  await arrived
  // Escape must not close the dialog while the transfer is still unanswered.
  await screen.press("Escape")
  await seesIn('.dialog[data-state="open"] h2', ["Mover Saldo"])
  release()
  await dialogCloses(page)
  // The first box is the refusal from before; a second transfer would add a box here.
  expect(boxes.slice(1)).toEqual([
    "Traslado Exitoso: Traslado de 80000.00 a Caja fuerte completado exitosamente",
  ])
  // 3.150.000 + 80.000: the money arrived once.
  expect(main.accounts[1]!.balance).toBe(3_230_000)
  expect(await auditBooks()).toEqual({})

  // Changes only the hash, so the page moves to the summary without a reload.
  await page.evaluate(() => window.location.assign("#/dashboard/treasury/summary"))
  // The opening 90.000 came in; 10.000 for the taxi and 80.000 to the other business went out.
  await seesIn('[aria-label="Totales del periodo"] dd', ["$ 90.000", "$ 90.000"])
  // Shows that in cloud mode the accounts came with the summary of the day.
  expect(cloud.heard.map(({ what }) => what)).not.toContain("GET /treasury/accounts")
})

test("a correction whose reply is lost is not made twice", async () => {
  const { id } = await owner<WalletRecord>("POST /wallets", { name: "Reserva", initial_balance: 90_000 })
  await using screen = await open("/dashboard/wallets")
  const { page, seesIn, answers, boxes } = screen
  const correction = `POST /wallets/${id}/adjustments` as const
  // The correction is really made before the reply is replaced by a 504, so the screen sees a
  // failure that changed the books.
  answers[correction] = async (body: object) => {
    await owner(correction, body)
    throw new Refusal(504, "Sin respuesta")
  }

  await activate(page, "Corregir caja")
  await fill(page, "Motivo del ajuste", "Conteo")
  await fill(page, "Saldo final deseado", "70000")
  await screen.press("Enter")
  // The screen has read the balance again: 70.000 is now both the present and the wanted one. A
  // difference of zero counts as income, hence the label of the disabled button, which bars a
  // second correction.
  await seesIn(".adjustment > :is(p, .pill)", ["Saldo actual $ 70.000", "Sin cambios en el saldo"])
  await seesIn(".dialog [type=submit]:disabled", ["Registrar ingreso"])
  expect(boxes).toEqual(["Error: Sin respuesta"])
})

test("what could not be read is never shown as nothing, and can be asked for again", async () => {
  await owner("POST /banks", { name: "Davivienda", account_number: "77", initial_balance: 5000 })
  // In the order in which the screens below fail, because the repairs are taken from the front of
  // this list.
  const reads = [
    "GET /banks",
    "GET /financial-movements",
    "GET /dashboard/today",
    "GET /treasury/movements",
  ] as const
  const mends = reads.map((read) => cloud.refuse(read, 500))
  await using screen = await open("/dashboard/banks")
  const { page } = screen
  const failsThenRecovers = async (notice: string) => {
    await waitForText(page, notice)
    // Neither the texts for an empty list nor a dash may stand in for a failed read.
    expect(await textOf(page)).not.toMatch(/No hay cuentas|Sin movimientos|—/)
    await tryAgain(page, mends.shift()!)
  }

  await failsThenRecovers("No se pudo cargar la lista de cuentas bancarias.")
  await failsThenRecovers("No se pudo cargar la lista de movimientos.")
  // The opening balance of the new account is itself a movement.
  await screen.seesIn(".movements .figure b", ["+$ 5.000"])

  await page.evaluate(() => window.location.assign("#/dashboard/treasury/summary"))
  await failsThenRecovers("No se pudieron cargar las cajas del negocio.")
  await failsThenRecovers("No se pudo cargar la lista de movimientos.")
  await waitForText(page, "→ Davivienda")
})

test("a long period draws only the rows in view, down to its last", async () => {
  const created_at = "2025-03-10T15:00:00.000Z"
  // 5000 times 0.1 must show as exactly 500, where adding floats one by one would drift.
  const movements = Array.from({ length: 5000 }, (_, id) => ({
    ...{ id, created_at, amount: 0.1, description: `Fila ${id + 1}` },
    ...{ movement_type: "INCOME", concept: "SALE_PAYMENT" },
  }))
  await using screen = await openScreen("/dashboard/wallets", {
    as: "administrador",
    answers: {
      "GET /wallets": [{ id: 1, name: "Caja Mayor", balance: 500 }],
      "GET /financial-movements": movements,
    },
  })
  const { page } = screen
  // Nothing went out in the period, so the expense is a dash and not a zero.
  await cashierAt(page).seesIn('[aria-label="Totales del periodo"] dd', ["$ 500", "—"])
  expect(await textOf(page)).not.toContain("Corregir caja")
  // Goes straight to the end, so the last row has to be drawn without the rows between having been
  // in view.
  await page.$eval("main", (main) => main.scrollTo(0, main.scrollHeight))
  await waitForText(page, "Fila 5000")
  expect((await page.$$(".movements li")).length).toBeLessThan(40)
})
