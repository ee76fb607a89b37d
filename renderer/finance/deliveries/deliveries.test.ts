import { beforeAll, expect, test } from "vitest"
import type { DeliveryCompanyView, DeliveryView } from "../../../common/treasury/deliveries.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import {
  activate,
  choose,
  fill,
  fillDay,
  pick,
  tabTo,
  textOf,
  tryAgain,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
/**
 * Speaks to the cloud without a screen, both to store the data and to play somebody else who acts
 * while a screen is open.
 */
const owner = callerAt(cloud, "owner")

async function open(route: string, answers = {}) {
  // Push returns the new length, so a confirm that comes as the first box gets 1 > 1 and is
  // declined, while one that comes second gets 2 > 1 and is accepted. An alert recorded earlier
  // would count too.
  const boxes: string[] = []
  const screen = await openScreen(route, {
    cloud,
    answers,
    channels: {
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
      "dialog:confirm": (message) => boxes.push(message) > 1,
      "delivery:close-window": () => void boxes.push("closed"),
    },
  })
  return { ...screen, ...cashierAt(screen.page), boxes }
}

/**
 * In the order of creation: Marta's delivery is at 0 and Pedro's at 1.
 */
const deliveryIds: number[] = []

beforeAll(async () => {
  const add = async (name: string) =>
    (await owner<DeliveryCompanyView>("POST /delivery-companies", { name, phones: [] })).id
  // Three are made but two ids are kept; Zipa has no delivery and serves the company picker.
  const [former, andes] = [
    await add("Antigua Mensajería Urbana del Occidente"),
    await add("Andes"),
    await add("Zipa"),
  ]
  // Marta's evening of the 10th is already 01:00 on the 11th in UTC. A last day cut by UTC would
  // lose her, and one cut too late would let in Pedro, from the next morning.
  for (const [delivery_company_id, recipient_name, created_at] of [
    [former, "Marta", "2025-03-10T20:00-05:00"],
    [andes, "Pedro", "2025-03-11T08:00-05:00"],
  ] as const) {
    const { id } = await owner<DeliveryView>("POST /deliveries", {
      ...{ delivery_company_id, recipient_name, amount: 1_250_000, payment_method: "on_delivery" },
      destination_address: "Avenida Boyacá # 152-40, conjunto Los Arrayanes, torre 4, apartamento 1203",
    })
    // The request carries no creation time, so it is set in the table afterwards.
    await getDataSource()
      .updateTable("deliveries")
      .set({ created_at: new Date(created_at) })
      .where("id", "=", id)
      .execute()
    deliveryIds.push(id)
  }
  // Comes after its delivery is stored, so that the history holds a delivery whose company is
  // archived.
  await owner(`PUT /delivery-companies/${former}/archive`)
})

test("the history filters by text, archived company, mode and last day; a void asks first and tells a refusal", async () => {
  await using screen = await open("/dashboard/deliveries?tab=history")
  const { page, boxes } = screen
  // Compares the recipient column with the full list, so an extra row or another order fails as
  // well.
  const lists = (...recipients: string[]) => screen.seesIn("tbody td:nth-child(3)", recipients)
  // Waiting for both rows also shows that no filter was left behind for the next step.
  const clear = async () => {
    await activate(page, "Limpiar filtros")
    await lists("Pedro", "Marta")
  }
  await lists("Pedro", "Marta")
  await fill(page, "Buscar", "pedr")
  await lists("Pedro")
  await clear()
  await pick(page, "Empresa", "Antigua")
  await lists("Marta")
  expect(await findBarriers(page, "delivery-filters")).toEqual([])
  // Adds to the company filter still in force: Marta's delivery is paid on delivery, so nothing
  // meets both.
  await pick(page, "Modalidad de pago", "Pagado de caja")
  await screen.sees("No hay domicilios que coincidan con los filtros.")
  await clear()
  await fillDay(page, "Hasta", "2025-03-10")
  await lists("Marta")
  await screen.seesIn("tbody td:first-child", ["10 mar 2025 8:00 pm"])

  // This first confirm is declined, so the question is the sole box and the delivery stays as it
  // was.
  await activate(page, "Anular")
  await expect
    .poll(() => boxes)
    .toEqual(["Se anulará el domicilio. Esta acción no se puede deshacer. ¿Continuar?"])
  // Somebody else voids Marta's delivery first, while the open screen still offers the button.
  await owner(`PUT /deliveries/${deliveryIds[0]}/archive`)
  // Now the confirm is accepted and the server refuses. The row turns to voided because the list
  // is read again after a failure too.
  await activate(page, "Anular")
  await screen.sees("Anulado")
  // Skips the two questions, leaving the message about the refusal.
  await expect.poll(() => boxes.slice(2)).toEqual(["Error al anular: Este domicilio ya fue archivado."])
})

test("the narrowest window still shows where an order goes", async () => {
  await using screen = await open("/dashboard/deliveries?tab=history")
  const { page } = screen
  await page.setViewport({ width: 1024, height: 640 })
  await screen.sees("Avenida Boyacá")
  // The text alone would be found even in a column squeezed to a sliver, so the width is measured
  // too.
  expect(await page.$eval("tbody td:nth-child(4)", (address) => address.clientWidth)).toBeGreaterThan(100)
})

test("what could not be read is never shown as nothing, and can be asked for again", async () => {
  // In the order in which the screen meets them: the list, the company being edited, the history.
  const reads = ["GET /delivery-companies", "GET /delivery-companies/:id", "GET /deliveries"] as const
  const mends = reads.map((read) => cloud.refuse(read, 500))
  await using screen = await open("/dashboard/deliveries?tab=other")
  const { page } = screen
  const failsThenRecovers = async (notice: string) => {
    await screen.sees(notice)
    // These are the opening words of an empty list and the button of a loaded edit form; neither
    // may appear while the read has failed.
    expect(await textOf(page)).not.toMatch(/Aún no|Guardar cambios/)
    // Takes the mends from the front, so the calls below must keep the order of the reads.
    await tryAgain(page, mends.shift()!)
  }

  await failsThenRecovers("No se pudieron cargar las empresas.")
  await activate(page, "Editar")
  await failsThenRecovers("No se pudo cargar la empresa")
  await screen.isAt("Nombre")
  await screen.press("Escape")
  await screen.isAt("Editar")
  await page.locator("[role=tab]:last-child").click()
  await failsThenRecovers("No se pudo cargar el historial de domicilios.")
  await screen.sees("Pedro")
})

test("the entry window works without its sale or, for a while, its companies, and keeps what was typed", async () => {
  const mend = cloud.refuse("GET /delivery-companies", 500)
  await using screen = await open("/delivery-entry?invoiceId=999")
  const { page } = screen
  await screen.sees("No pudimos cargar los datos de la factura.")
  await fill(page, "Dirección de destino", "Calle 1")
  await fill(page, "Recibe", "Luz")
  await tryAgain(page, mend)
  await screen.sees("Selecciona una empresa")

  await activate(page, "Empresa")
  await page.waitForSelector(".combobox-list [data-highlighted]")
  // From the first of the three options, ArrowUp stays put and two ArrowDowns reach Zipa. In a
  // list that wraps, the same keys would end on Andes.
  await screen.press("ArrowUp", "ArrowDown", "ArrowDown", "Enter")
  await screen.seesIn("button[role=combobox]", ["Zipa"])
  await page.waitForSelector(".combobox-list", { hidden: true })
  // Enter would go on with the form.
  await screen.press("ArrowDown")
  await screen.seesIn("[role=option]", ["Crear nueva empresa o domiciliario", "Andes", "Zipa Actual"])
  expect(await findBarriers(page, "delivery-picker")).toEqual([])
  // The button inside the chosen entry clears the choice, so saving must ask for a company again.
  await page.locator(".combobox-list .chosen button").click()
  await page.waitForSelector(".combobox-list", { hidden: true })
  await activate(page, "Guardar")
  // One error and no more: the address and the recipient typed before the retry are still there.
  await screen.seesIn(".field .error", ["Elige la empresa que lleva el pedido."])

  await choose(page, "Empresa", "and")
  await activate(page, "Guardar")
  // Sale 999 does not exist, so the server refuses; the notice stands in the form and the window
  // stays open.
  await screen.seesIn(".notice.bad", ["La venta asociada no existe."])
  await activate(page, "Cancelar")
  await expect.poll(() => screen.boxes).toEqual(["closed"])
})

test("a name typed on a sale is not taken for the recipient's, and a stored delivery can't be sent again", async () => {
  // The canned sale has a customer name but no customer, which must leave the recipient empty; the
  // canned post stores nothing.
  await using screen = await open("/delivery-entry?invoiceId=7", {
    "GET /deliveries/prefill/7": { ticket_number: "V-7", customer_name: "Mostrador", has_customer: false },
    "POST /deliveries": {},
  })
  const { page } = screen
  await choose(page, "Empresa", "zipa")
  await fill(page, "Dirección de destino", " Calle 1 ")
  await screen.press("Enter")
  await screen.seesIn(".field .error", ["Escribe el nombre de quien recibe."])
  await tabTo(page, "Recibe")
  await screen.type("Luz\n")
  await expect.poll(() => screen.boxes).toEqual(["Listo: Domicilio registrado correctamente.", "closed"])
  // Closing is merely recorded here, so the page remains and the disabled button can be seen.
  await screen.seesIn("button:disabled", ["Guardar"])
  // The list must match in length, so the attempt without a recipient sent nothing. The address
  // went out trimmed and the blank notes as null.
  expect(screen.asked.filter(({ what }) => what === "POST /deliveries")).toMatchObject([
    {
      values: [
        {
          invoice_id: 7,
          amount: 0,
          payment_method: "on_delivery",
          destination_address: "Calle 1",
          notes: null,
        },
      ],
    },
  ])
})
