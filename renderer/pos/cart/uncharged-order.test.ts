/*
 * Drives the till through an order saved without charging, then voids it behind the till's back
 * and takes the ticket away. The notice must go after the void and stay gone, with no further
 * reads.
 */
import { expect, test } from "vitest"
import type { TicketView } from "../../../common/sales/ticket-view.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { holdCountdown } from "../../../tests/support/drivers/notices.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { AS_ORDER, ticketView } from "../../../tests/support/fixtures/tickets.ts"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"

test("an order that was voided elsewhere is not called open again while the server is away", async () => {
  // The "ticket:get" channel reads this variable at each call, so assigning it changes what the
  // next read finds.
  let ticket: TicketView | null = ticketView(AS_ORDER)
  await using screen = await openScreen("/pos", {
    answers: { "GET /pos-data/items": [catalogueRow(1, "Arroz", [4600])] },
    channels: {
      "order:create": () => ({
        success: true,
        message: "Pedido PED-7 guardado.",
        invoice_id: 7,
        ticket_number: "PED-7",
      }),
      "ticket:get": () => ({ success: ticket !== null, ticket }),
    },
  })
  const { page } = screen
  const cashier = cashierAt(page)
  const countdown = await holdCountdown(page)
  await cashier.isReady()
  await cashier.pick("Arroz")
  await cashier.press("Enter")
  await cashier.hasInCart("1 Arroz $ 4.600")
  await cashier.press("F4")
  await cashier.sees("Cobrar Pedido")
  await countdown.run()
  await cashier.sees("Para cobrarlo, búscalo en Tickets (F2).")

  // Going to Tickets and back mounts the cart anew, which reads the ticket at once instead of
  // waiting for the interval.
  const lookAgain = async () => {
    for (const tab of ["Tickets", "Carrito"]) {
      await cashier.press("F2")
      await cashier.seesIn(".till-side [role=tab][aria-selected=true]", [tab])
    }
  }
  ticket = ticketView({ ...AS_ORDER, isDeleted: true })
  await lookAgain()
  await cashier.seesIn(".till-side .notice", [])
  const reads = () => screen.asked.filter(({ what }) => what === "ticket:get").length
  // From here a read would find no ticket, which counts as open and would bring the notice back.
  ticket = null
  const before = reads()
  await lookAgain()
  // A read that should not happen cannot be waited for, so a second is left for a stray one to
  // show up.
  await page.evaluate(() => new Promise((passed) => setTimeout(passed, 1000)))
  expect([await cashier.read(".till-side .notice"), reads() - before]).toEqual([[], 0])
})
