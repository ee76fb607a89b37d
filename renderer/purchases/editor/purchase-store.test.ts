/*
 * Checks the purchase store through its actions, without drawing anything: how lines are
 * recomputed, what the carrier takes along, what each reset leaves and how the invoice gets its
 * day. All tests share the one store of the module, so each starts from a reset.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { createEmptyCartLine, usePurchaseStore } from "./purchase-store.ts"

/**
 * The getter itself, to be called anew each time: a state kept from before an action doesn't show
 * its changes.
 */
const editor = usePurchaseStore.getState
const supplier = { id: 4, legal_name: "Molinos" }

const line = (product_id: number, packaging_value: number | null = null) =>
  createEmptyCartLine({
    product_id,
    name: `Producto ${product_id}`,
    packaging_id: null,
    packaging_name: null,
    packaging_value,
    packaging_qty: 3,
    packaging_price: 1200,
    iva_rate: 19,
  })

// A reset leaves the supplier alone, so it is set separately.
beforeEach(() => {
  editor().resetPurchase()
  editor().setSupplier(supplier)
})

test("a changed line is computed anew, and the others stay the very same objects", () => {
  editor().addLine(line(1))
  editor().addLine(line(2))
  const [first, second] = editor().lines
  // 3 packages of 12 make 36 units, 1200 / 12 is 100 a unit, 36 × 100 is 3600, and 19 % on top
  // gives 4284.
  editor().updateLine(first!.id, { packaging_value: 12 })
  expect(editor().lines[0]).toMatchObject({ unit_qty: 36, unit_price: 100, subtotal: 3600, total: 4284 })
  expect(editor().lines[1]).toBe(second)
})

test("freight and weight go with the carrier, and stay when another one brings the goods", () => {
  editor().setCarrierId(1)
  editor().setTransportCost(50_000)
  editor().setTotalKilos(120)
  editor().setCarrierId(2)
  expect(editor().transport).toEqual({ carrierId: 2, transportCost: 50_000, totalKilos: 120 })
  editor().setCarrierId(null)
  expect(editor().transport).toEqual({ carrierId: null, transportCost: 0, totalKilos: null })
})

test("the supplier outlives every reset; only a save closes the configurator, which counts as no closing", () => {
  const begin = () => {
    editor().addLine(line(1))
    editor().setInvoiceNumber("F-1")
    editor().setNotes("Llegó tarde")
    editor().setPaymentDueDate("2025-03-10")
    editor().setLineToEdit(editor().lines[0]!)
  }
  const empty = { lines: [], invoiceNumber: null, notes: "", paymentDueDate: null, supplier }
  // Compared with its earlier value, because no reset puts the count back to 0.
  const { configuratorCloseTick } = editor()

  begin()
  editor().clearCart()
  // `clearCart` leaves the configurator open on its line, though that line is gone from the cart.
  expect(editor()).toMatchObject({ ...empty, lineToEdit: { product_id: 1 } })
  begin()
  editor().resetPurchase()
  expect(editor()).toMatchObject({ ...empty, lineToEdit: null, configuratorCloseTick })

  begin()
  editor().clearLines()
  expect(editor()).toMatchObject({ lines: [], invoiceNumber: "F-1", paymentDueDate: "2025-03-10" })
})

test("an invoice that nobody has dated is of the day of its first line, also in a window left open overnight", () => {
  // Only the date is faked; timers run as usual.
  vi.useFakeTimers({ toFake: ["Date"] })
  const at = (moment: string) => vi.setSystemTime(moment)
  try {
    at("2026-05-04T20:00:00")
    editor().clearCart()
    at("2026-05-05T08:00:00")
    editor().addLine(line(1))
    at("2026-05-06T08:00:00")
    editor().addLine(line(2))
    // The first line replaced the day of `clearCart`, 4 May; the second, on 6 May, changed
    // nothing.
    expect(editor().invoiceDate).toEqual(new Date("2026-05-05T08:00:00"))

    const chosen = new Date("2026-04-30T12:00:00")
    editor().setInvoiceDate(chosen)
    // Emptying the lines makes the next one a first line again, yet a chosen date has to survive
    // that.
    editor().clearLines()
    editor().addLine(line(1))
    expect(editor().invoiceDate).toBe(chosen)
  } finally {
    // In `finally`, so that a failed check doesn't leave later tests with the false clock.
    vi.useRealTimers()
  }
})
