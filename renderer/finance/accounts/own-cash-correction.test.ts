import { expect, test } from "vitest"
import type { CashRegisterBalanceReply } from "../../../common/treasury/cash-register.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { dialogCloses, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")

const ownCash = () => owner<CashRegisterBalanceReply>("GET /cash-register/balance")
const setCash = (target_balance: number) => owner("POST /cash-register/adjust", { target_balance })

test("the own register is set to the stated figure without a reason, and once more is asked if it moved meanwhile", async () => {
  await setCash(20_000)
  const boxes: string[] = []
  const refusals = ["Servidor no disponible"]
  let balanceMeanwhile = 36_000
  // From the sources, to reach the dialog's store: the banks' page mounts it, but opens it only for a bank.
  await using screen = await openScreen("/dashboard/banks", {
    cloud,
    development: true,
    channels: {
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
      "dialog:confirm": async (message) => {
        boxes.push(message.replaceAll("\u00a0", " "))
        if (balanceMeanwhile) await setCash(balanceMeanwhile)
        balanceMeanwhile = 0
        return true
      },
      "cashRegister:getBalance": async () => ({ ...(await ownCash()), success: true }),
      "cashRegister:adjust": async (body) => {
        if (refusals.length) return { success: false, message: refusals.pop() }
        await owner("POST /cash-register/adjust", body)
        return { success: true }
      },
    },
  })
  const { page } = screen
  const { seesIn, type, press } = cashierAt(page)
  await waitForText(page, "No hay cuentas registradas")
  await page.evaluate(`import("/finance/accounts/cash-adjustment-modal.tsx").then(({ useCashAdjustmentStore }) =>
    useCashAdjustmentStore.getState().openFor({ kind: "cash_register", id: 0, name: "Mi caja" }))`)

  await seesIn(".dialog :is(h2, .adjustment p)", ["Ajustar saldo de caja", "Saldo actual $ 20.000"])
  // A page that has had no key yet sends no focus events.
  await press("Shift")
  const selectedOnFocus = await page.$eval(".adjustment input", (field) => {
    field.blur()
    field.setSelectionRange(0, 0)
    field.focus()
    return field.value.slice(field.selectionStart!, field.selectionEnd!)
  })
  expect(selectedOnFocus).toBe("$ 20 000")
  await type("12.500,5")
  await seesIn(".adjustment .pill", ["Egreso de $ 7.499,5"])
  await press("Enter")
  await expect.poll(() => boxes).toEqual(["Error: Servidor no disponible"])
  await page.waitForSelector(".dialog [type=submit]:not([aria-busy])")

  await setCash(35_000)
  await page.evaluate(() => new BroadcastChannel("changes").postMessage(["money"]))
  await seesIn(".adjustment > :is(p, .pill)", ["Saldo actual $ 35.000", "Egreso de $ 22.499,5"])
  await press("Enter")
  await dialogCloses(page)
  expect(boxes.slice(1)).toEqual([
    "Vas a ajustar el saldo de Mi caja de $ 35.000 a $ 12.500,5. ¿Continuar?",
    "Vas a ajustar el saldo de Mi caja de $ 36.000 a $ 12.500,5. ¿Continuar?",
    "Corrección aplicada: Ajuste registrado correctamente.",
  ])
  expect(await ownCash()).toMatchObject({ balance: 12_500.5 })
  expect(await auditBooks()).toEqual({})
})
