/*
 * Cuts the cloud's replies after it has done the work, once for an expense and once for a transfer
 * through the assistant. The application reaches the cloud through `network`, whose state each
 * test switches, while balances are read directly to see what really happened. The tests run in
 * order on one bank account: the first leaves it at 450.000 and the second counts from there.
 */
import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  pick,
  pressEnter,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addBank, addWallet } from "../../support/fixtures/shop.ts"
import { startBadNetwork } from "../../support/stand-ins/bad-network.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import assistant from "../../support/stand-ins/cloud/features/assistant.ts"

// An owner whose connection to the cloud service breaks after the work is done. Nobody can be asked what became of it.

useTestDatabase()
const cloud = await startCloud()
const service = cloud.feature(assistant)
service.isEnabled = true
const network = await startBadNetwork(() => cloud.url)
/**
 * The application is given the network's address in place of the cloud's own, so every cut falls
 * between the two.
 */
const office = useApplication({ cloud, env: { TENDALIX_CLOUD_API_URL: network.url } })

let bank: number
beforeAll(async () => {
  await addWallet(500_000)
  bank = await addBank(500_000, { name: "Banco Andino" })
})

test("an expense that may be paid is paid again only by somebody who has said so", async () => {
  const page = await office.goTo("/dashboard/expenses?tab=other")
  const owner = cashierAt(page)
  // Fills the form without sending it, so each use can choose the state of the network before
  // pressing Enter.
  const begin = async () => {
    await activate(page, "Nuevo gasto")
    await pick(page, "Medio de pago", "Banco Andino")
    await fill(page, "Descripción del gasto", "Bolsas")
    await fill(page, "Monto del gasto", "20000")
  }
  await begin()
  network.state = "cuts replies"
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/Servidor no disponible/)
  network.state = "sound"
  // The screen reported a failure, yet 20.000 of the 500.000 is gone: the expense was recorded and
  // just its reply was lost.
  expect(await balanceOf("banks", bank)).toBe(480_000)

  // Changed, it may be the same expense all the same.
  await fill(page, "Monto del gasto", "25000")
  // The first Enter brings the question and the second answers it. Since the answer reached this
  // way is no, the balance must stay at 480.000.
  await page.keyboard.press("Enter")
  await owner.sees("puede estar registrado. Búscalo en la lista antes de repetirlo.")
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/No se registró otra vez/)
  expect(await balanceOf("banks", bank)).toBe(480_000)

  // Whoever starts anew to be rid of the trouble is asked all the same, and a second Enter in a hurry means no.
  await page.reload()
  await begin()
  await page.keyboard.press("Enter")
  await owner.sees("puede estar registrado. Búscalo en la lista antes de repetirlo.")
  if (process.env.PICTURES) await page.screenshot({ path: `${process.env.PICTURES}/ask.png` })
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toMatch(/No se registró otra vez/)
  expect(await balanceOf("banks", bank)).toBe(480_000)
  // After the second refusal a single Enter is enough for the changed expense, and 480.000 less
  // 30.000 leaves 450.000.
  await fill(page, "Monto del gasto", "30000")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  expect(await balanceOf("banks", bank)).toBe(450_000)
})

test("a «sí» reaches the assistant once, and is not offered again", async () => {
  const page = await office.goTo("/dashboard/ai")
  const say = async (text: string) => {
    await fill(page, "Mensaje para Ixel", text)
    // Enter is pressed only once the send button is enabled, so the message is not typed into a
    // page that cannot send it yet.
    await page.waitForSelector('[aria-label="Enviar (Enter)"]:enabled')
    await pressEnter(page)
  }
  await say("Pasa 50000 al banco")
  await page.waitForSelector(".action-card ::-p-text(Por confirmar)")
  await page.waitForSelector('[aria-label="Enviar (Enter)"]')
  // Counted after the proposal has been answered, so the "sí" alone should add one. A higher
  // number would mean it had been sent again.
  const asked = service.asked.length
  network.state = "cuts replies"
  await say("sí")
  await waitForText(page, "No llegó respuesta: revisa los saldos antes de repetirlo.")
  if (process.env.PICTURES) await page.screenshot({ path: `${process.env.PICTURES}/yes.png` })
  expect(service.asked).toHaveLength(asked + 1)
  // 450.000 and the 50.000 of the transfer: it was carried out once, though no reply came. A retry
  // button here would invite a second transfer.
  expect(await balanceOf("banks", bank)).toBe(500_000)
  expect(await page.$("button ::-p-text(Reintentar)")).toBeNull()
})
