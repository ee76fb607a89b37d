import { test } from "vitest"
import { typeAhead } from "../../support/drivers/keyboard.ts"
import { catalogueRow } from "../../support/fixtures/till-rows.ts"
import { useTillStandIn } from "../../support/stand-ins/till-stand-in.ts"

// On an old computer the window is always some keys behind a quick hand.

const openTill = useTillStandIn()

/** Each word without its first letter finds another product: "an" is in "Sabana". */
const GOODS = ["Leche entera", "Pan tajado", "Arroz La Sabana", "Sal refinada", "Gaseosa de manzana", "Papel"]

test("what is typed after a quantity finds the product that was meant", async () => {
  const items = GOODS.map((name, index) => catalogueRow(index + 1, name, [1000]))
  const { page, cashier } = await openTill({ answers: { "GET /pos-data/items": items } })
  await page.emulateCPUThrottling(6)
  try {
    const order = [
      ["leche", 3],
      ["pan", 2],
      ["sal", 4],
      ["papel", 5],
    ] as const
    const keys = order.flatMap(([word, count]) => [...word, "ArrowDown", "Enter", `${count}`, "Enter"])
    await typeAhead(page, 90, ...keys)
    await cashier.hasInCart(
      "5 Papel $ 5.000",
      "4 Sal refinada $ 4.000",
      "2 Pan tajado $ 2.000",
      "3 Leche entera $ 3.000",
    )
  } finally {
    await page.emulateCPUThrottling(null)
  }
})
