/*
 * Drives forms in the application's windows while a second caller changes the same record behind
 * them, and checks that a save keeps the changes of both. Two tables, `LOCAL` and `CLOUD`,
 * describe a form per entry: what makes its record, what the colleague sends, the way to the field
 * and the expected outcome. `beforeAll` makes the records and keeps their ids, which `readRecord`,
 * `changeRecord` and `open` put into paths and routes. Later tests make a record of their own or
 * first put a known one back, and cover changes that can't be merged, lost replies and stock sold
 * meanwhile. The closing tests hold the tables against the renderer's sources, so that a new form
 * or list isn't left out unnoticed.
 */
import { globSync, readFileSync } from "node:fs"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { beforeAll, describe, expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { runWithHttpUser } from "../../../main/identity/acting-user.ts"
import { useTestDatabase } from "../../support/database.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import {
  choose,
  dialogCloses,
  dismissMessageBox,
  fill,
  focusedName,
  selectAll,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { sell } from "../../support/fixtures/sales.ts"
import { addUser, item } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import profile from "../../support/stand-ins/cloud/features/profile.ts"
import salesBot from "../../support/stand-ins/cloud/features/sales-bot.ts"
import type { Signature } from "../../support/stand-ins/cloud/request.ts"

// Somebody has a form open while a colleague changes all the rest of its record, types into one field and saves.

useTestDatabase()
/**
 * The mode is not fixed for the whole run: the entry for loan plans switches it to "lender" when
 * its window opens.
 */
const cloud = await startCloud({ posMode: "restaurant" })
cloud.feature(salesBot).isEnabled = true
/**
 * Two applications run side by side: this one without the cloud, the next one joined to it. Each
 * table is tried in its own application.
 */
const shop = useApplication()
const office = useApplication({ cloud })
/**
 * One caller does all the work outside the windows: it makes the records, plays the colleague and
 * reads back what was stored. Its requests don't pass through a form, so an open window has to
 * find out about them by itself.
 */
const colleague = callerAt(cloud, "owner")

/**
 * A request's body or a stored record, by field name. Values are unknown because the same helpers
 * serve records of very different shapes.
 */
type Body = Record<string, unknown>

/**
 * One form and the two changes that meet in it. Wherever a path or route holds `:id`, the id that
 * came back from `first` is put in its place. A path without `:id`, as for settings, is used as it
 * stands.
 */
interface EditedRecord {
  /** What gives it its first state. */
  first: [Signature, Body]
  /**
   * May answer with one record or with a list of them. `readRecord` picks the right one out of a
   * list by its id.
   */
  read: Signature
  /** All that the form holds, but for what is typed. */
  others: [Signature, Body]
  /** Where the form is, and what to press there. */
  at: [route: string, ...press: string[]]
  /** Opens its window, where that is not the dashboard. */
  openWindow?: (id: number) => Promise<unknown>
  /**
   * The label does double duty: `open` looks for a field whose label contains it, and `fill` later
   * types the text there.
   */
  typed: [label: string, text: string]
  /** What is typed, as the record has it. */
  becomes: Body
  /** The save ends with a message box. */
  isTold?: boolean
  /** By their names in the record. */
  lists?: Record<string, EditedList>
}

/** A colleague changes one row of a list, and somebody else another one. */
interface EditedList {
  /**
   * The list as it is stored before the form opens.
   */
  rows: unknown[]
  /**
   * The same list as the colleague sends it while the form is open, with a row other than the one
   * in `mine` changed, added or taken away.
   */
  theirs: unknown[]
  /** What to press before the list is in sight. */
  at?: string
  /**
   * Changes the list in the open form. It must leave the focus within the form, because `save`
   * finds the form by the focused element.
   */
  mine: (page: Page) => Promise<unknown>
  /**
   * What must be stored in the end. It is compared with `toMatchObject`, so rows may have further
   * fields such as ids, but the number of rows must be exactly this.
   */
  both: unknown[]
}

/**
 * Finds by accessible name and role, so the same words in a heading or a cell are not taken for
 * the button.
 */
const button = (name: string) => `::-p-aria(${name}[role="button"])`
/**
 * Keeps to `main`, so that equal words outside the page's content, as in a menu beside it, don't
 * match.
 */
const text = (text: string) => `main ::-p-text(${text})`
const tab = (name: string) => `::-p-aria(${name}[role="tab"])`
/**
 * Two selectors, to be pressed in this order: the first opens the options of the row, the second
 * picks from the menu that is then open. The name must fit the row's label entirely: "Huevo" does
 * not find the row of "Huevo criollo".
 */
const rowAction = (row: string, action: string) => [
  `tr:has([aria-label="Seleccionar ${row}"]) [aria-label="Opciones"]`,
  `[role="menu"][data-state="open"] ::-p-text(${action})`,
]
/**
 * Accounts made here differ in their number alone, so a mixed-up row shows in a comparison as a
 * wrong number.
 */
const account = (account_number: string) => ({
  ...{ entity_name: "Banco Andino", account_type: "Ahorros", account_number },
  ...{ document_type: "NIT", document_number: "900", agreement_number: null },
})
/**
 * One row per level, in order: `prices(2000, 1800)` gives `[{ sale_price: 2000 }, { sale_price:
 * 1800 }]`.
 */
const prices = (...levels: number[]) => levels.map((sale_price) => ({ sale_price }))
const attribute = (name: string, value: string) => ({ name, value })
const related = (product_id: number, kind: string) => ({ product_id, kind })
/**
 * The position decides the product: `recipe(5, 3)` is five of product 1 and three of product 2.
 * Those are the first two products that `beforeAll` makes.
 */
const recipe = (...quantities: number[]) =>
  quantities.map((quantity, index) => ({ component_product_id: index + 1, quantity }))

/** How a form is reached is no matter here: what shows only under the mouse is pressed all the same. */
const press = async (page: Page, selector: string) =>
  (await page.waitForSelector(selector))!.evaluate((element) => {
    // `click()` sends a click event and no mouse events before it, so a control that opens on
    // mousedown would stay shut without this. It bubbles so that handlers further up the tree hear
    // it too. Neither event moves the focus, which tests rely on when they press something and
    // then save.
    element.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }))
    ;(element as HTMLElement).click()
  })
/**
 * Turns a press into the shape that `mine` needs, with the page given later.
 */
const pressing = (selector: string) => (page: Page) => press(page, selector)

/**
 * Takes a selector instead of a label, because the rows of a list can share their labels while
 * names like `prices.1.sale_price` tell them apart.
 */
const typing = (field: string, text: string) => async (page: Page) => {
  // Waits for the field first, since a row may appear only after the form has loaded.
  await (await page.waitForSelector(field))!.focus()
  // With everything selected, the text replaces the old value. Otherwise 1900 would be added to
  // the 1800 that is there.
  await selectAll(page)
  // Puts the text in at once, as input without key presses.
  await page.keyboard.sendCharacter(text)
}
/**
 * The colleague raises the first price from 2000 to 2600, and the form changes the second from
 * 1800 to 1900. A save that sent the form's whole list would store 2000 and 1900 and undo the
 * colleague's change, so 2600 and 1900 shows that rows are merged one by one.
 */
const SECOND_PRICE: EditedList = {
  rows: prices(2000, 1800),
  theirs: prices(2600, 1800),
  mine: typing('[name="prices.1.sale_price"]', "1900"),
  both: prices(2600, 1900),
}

/** By the file of the form. */
const LOCAL: Record<string, EditedRecord> = {
  "catalogue/forms/inventory-form.tsx": {
    first: [
      "POST /inventory",
      {
        ...{ name: "Fríjol", bar_code: "771", description: "Rojo", packaging_id: 1, category_id: 1 },
        ...{ cost: 1000, stock: 10, show_in_pos: true, is_purchasable: false, prices: prices(2000) },
      },
    ],
    read: "GET /inventory/:id",
    others: [
      "PUT /inventory/:id",
      {
        ...{ name: "Fríjol bola", bar_code: "772", description: "Negro", packaging_id: 2, category_id: 2 },
        ...{
          cost: 9000,
          stock: 24,
          show_in_pos: false,
          is_purchasable: true,
          prices: prices(12_000, 11_000),
        },
      },
    ],
    at: ["/dashboard/inventory", ...rowAction("Fríjol", "Editar")],
    typed: ["Código SKU", "FRI"],
    becomes: { sku_code: "FRI" },
    lists: { prices: SECOND_PRICE },
  },
  "catalogue/forms/variant-form.tsx": {
    first: [
      "POST /inventory",
      {
        ...{ name: "Arroz x12", bar_code: "773", description: "Caja", parent_id: 1, packaging_id: 2 },
        ...{ cost: 12_000, category_id: 1, show_in_pos: true, prices: prices(15_000) },
      },
    ],
    read: "GET /inventory/:id",
    others: [
      "PUT /inventory/:id",
      {
        ...{ name: "Azúcar x6", bar_code: "774", description: "Bolsa", parent_id: 2, packaging_id: 3 },
        ...{ cost: 6000.03, category_id: 2, show_in_pos: false, prices: prices(3000, 2900) },
      },
    ],
    at: ["/dashboard/inventory", ...rowAction("Arroz x12", "Editar")],
    typed: ["Código SKU", "ARR"],
    becomes: { sku_code: "ARR" },
    lists: { prices: SECOND_PRICE },
  },
  "catalogue/forms/combo-form.tsx": {
    first: [
      "POST /inventory",
      {
        ...{ name: "Mercado", bar_code: "775", description: "Mes", product_type: "COMBO", category_id: 1 },
        ...{
          components: [{ component_product_id: 1, quantity: 2 }],
          show_in_pos: true,
          prices: prices(5000),
        },
      },
    ],
    read: "GET /inventory/:id",
    others: [
      "PUT /inventory/:id",
      {
        ...{ name: "Mercadito", bar_code: "776", description: "Semana", category_id: 2, show_in_pos: false },
        ...{ components: [{ component_product_id: 2, quantity: 5 }], prices: prices(9000, 8000) },
      },
    ],
    at: ["/dashboard/inventory", ...rowAction("Mercado", "Editar")],
    typed: ["Código SKU", "MER"],
    becomes: { sku_code: "MER" },
    lists: {
      prices: SECOND_PRICE,
      components: {
        rows: recipe(2, 1),
        theirs: recipe(5, 1),
        mine: typing('[name="components.1.quantity"]', "3"),
        both: recipe(5, 3),
      },
    },
  },
  "catalogue/groupings/packaging-form.tsx": {
    first: ["POST /packagings", { name: "Atado", value: 25 }],
    read: "GET /packagings",
    others: ["PUT /packagings/:id", { name: "Atado", value: 50 }],
    at: ["/dashboard/packaging", `li:has([title="Atado"]) [aria-label="Editar empaque"]`],
    typed: ["Nombre", "Manojo"],
    becomes: { name: "Manojo" },
  },
  "purchases/suppliers/supplier-form.tsx": {
    first: [
      "POST /suppliers",
      {
        ...{
          legal_name: "Granos SAS",
          broker: "Ana",
          doc_number: "900",
          email: "a@b.co",
          address: "Calle 1",
        },
        payment_accounts: [account("111")],
      },
    ],
    read: "GET /suppliers/:id",
    others: [
      "PUT /suppliers/:id",
      {
        ...{
          legal_name: "Granos Ltda",
          broker: "Luz",
          doc_number: "901",
          email: "c@d.co",
          address: "Calle 2",
        },
        payment_accounts: [account("999"), account("998")],
      },
    ],
    at: ["/dashboard/suppliers", text("Granos SAS")],
    typed: ["Teléfono", "311"],
    becomes: { phone: "311" },
    lists: {
      payment_accounts: {
        rows: [account("111"), account("222")],
        theirs: [account("999"), account("222")],
        at: tab("Cuentas de pago"),
        mine: typing('[name="payment_accounts.1.account_number"]', "333"),
        both: [account("999"), account("333")],
      },
    },
  },
  "purchases/carriers/carrier-form.tsx": {
    first: ["POST /carriers", { name: "Rápido", identification: "1", email: "a@b.co", notes: "Martes" }],
    read: "GET /carriers/:id",
    others: ["PUT /carriers/:id", { name: "Veloz", identification: "2", email: "c@d.co", notes: "Jueves" }],
    at: ["/dashboard/carriers", button("Editar transportista")],
    typed: ["Teléfono", "311"],
    becomes: { phone: "311" },
  },
  "purchases/transport/edit-transport-dialog.tsx": {
    first: [
      "POST /purchases",
      {
        ...{ supplier_id: 1, carrier_id: 1, transport_cost: 30_000, total_kilos: 10 },
        lines: [line(1, 10, 1000)],
      },
    ],
    read: "GET /purchases/:id",
    others: ["PUT /purchases/:id", { carrier_id: 2, transport_cost: 45_000 }],
    at: ["/purchase-ticket-window", "button ::-p-text(Transporte)", button("Editar transportista")],
    // A purchase has a window of its own, which the application must be asked to open. After that
    // `open` can get hold of it by its route, which doesn't start with `/dashboard`.
    openWindow: (purchaseId) =>
      shop.ask("purchase-ticket:open-window", { purchaseId, autoOpenPayment: false }),
    typed: ["Total kilos", "12"],
    becomes: { total_kilos: 12 },
  },
  "customers/form/customer-form.tsx": {
    first: [
      "POST /customers",
      { person_type: "INDIVIDUAL", name: "Rosa", email: "a@b.co", doc_number: "1", address: "Calle 1" },
    ],
    read: "GET /customers/:id",
    others: [
      "PUT /customers/:id",
      { person_type: "COMPANY", name: "Rosas SAS", email: "c@d.co", doc_number: "2", address: "Calle 2" },
    ],
    at: ["/dashboard/customers", text("Rosa")],
    typed: ["Teléfono", "311"],
    becomes: { phone: "311" },
  },
  "finance/accounts/account-form.tsx": {
    first: ["POST /banks", { name: "Caja Social", account_number: "77", available_in_pos: true }],
    read: "GET /banks",
    others: [
      "PUT /banks/:id",
      { name: "Caja Social", account_number: "78", account_type: "checking", available_in_pos: false },
    ],
    at: ["/dashboard/banks", button("Editar")],
    typed: ["Entidad bancaria", "Bancoomeva"],
    becomes: { name: "Bancoomeva" },
  },
  "finance/fixed-expenses/fixed-expense-form.tsx": {
    first: [
      "POST /fixed-expenses",
      {
        ...{ name: "Arriendo", amount: 1_000_000, description: "Local", period_unit: "end_of_month" },
        ...{ period_quantity: 1, start_date: "2026-12-01T15:00:00.000Z" },
      },
    ],
    read: "GET /fixed-expenses/:id",
    others: [
      "PUT /fixed-expenses/:id",
      {
        ...{ name: "Arriendo", amount: 1_200_000, description: "Bodega", period_unit: "day" },
        ...{ period_quantity: 15, start_date: "2026-12-02T16:00:00.000Z" },
      },
    ],
    at: ["/dashboard/expenses?tab=fixed", ".fixed-expense ::-p-text(Editar)"],
    typed: ["Nombre", "Alquiler"],
    becomes: { name: "Alquiler" },
  },
  "finance/deliveries/delivery-company-form.tsx": {
    first: ["POST /delivery-companies", { name: "Rayo", address: "Calle 1", phones: ["300"] }],
    read: "GET /delivery-companies/:id",
    others: ["PUT /delivery-companies/:id", { name: "Rayo", address: "Calle 2", phones: ["301", "302"] }],
    at: ["/dashboard/deliveries", ".couriers ::-p-text(Editar)"],
    typed: ["Nombre", "Centella"],
    becomes: { name: "Centella" },
    lists: {
      phones: {
        rows: ["300", "301"],
        theirs: ["310", "301"],
        mine: typing('[name="phones.1.value"]', "311"),
        both: ["310", "311"],
      },
    },
  },
  "settings/roles/role-editor.tsx": {
    first: [
      "POST /roles",
      { name: "Bodega", color: "#3b82f6", icon: "Truck", permissions: ["canAccessPOS", "canViewAllSales"] },
    ],
    read: "GET /roles",
    others: [
      "PUT /roles/:id",
      { name: "Bodega", color: "#10b981", icon: "Shield", permissions: ["canAccessInventory"] },
    ],
    at: ["/dashboard/roles/:id/edit"],
    typed: ["Nombre del rol", "Depósito"],
    becomes: { name: "Depósito" },
    lists: {
      permissions: {
        rows: ["canAccessPOS", "canAccessBanks"],
        theirs: ["canAccessPOS"],
        mine: pressing('::-p-aria(Inicio[role="checkbox"])'),
        both: ["canAccessPOS", "canAccessDashboard"],
      },
    },
  },
  "settings/employees/info-panel.tsx": {
    first: ["POST /employees", { name: "Luis", email: "a@b.co", address: "Calle 1" }],
    read: "GET /employees/:id",
    others: ["PUT /employees/:id", { name: "Luis Paz", email: "c@d.co", address: "Calle 2" }],
    at: ["/dashboard/employees/:id"],
    typed: ["Teléfono", "311"],
    becomes: { phone: "311" },
    isTold: true,
  },
  "settings/account/personal-info-form.tsx": {
    first: ["PUT /users/me", { name: "Ana", email: "ana@tienda.co" }],
    read: "GET /users/me",
    others: ["PUT /users/me", { name: "Ana María", email: "ana.maria@tienda.co" }],
    at: ["/dashboard/settings", tab("Mi cuenta")],
    typed: ["Apellido", "Ruiz"],
    becomes: { lastname: "Ruiz" },
  },
  // Not after another employee: the tab of that page would be pressed.
  "settings/employees/access-panel.tsx": {
    first: ["POST /employees", { name: "Eva", login_enabled: true, username: "eva", password: "una-clave" }],
    read: "GET /employees/:id",
    others: ["PUT /employees/:id/credentials", { username: "eva.paz" }],
    at: ["/dashboard/employees/:id", tab("Acceso")],
    typed: ["Contraseña", "otra-clave"],
    becomes: {},
    isTold: true,
  },
  "settings/company/company-form.tsx": {
    first: [
      "PUT /companies/1",
      { name: "El Laurel", document_number: "900", email: "a@b.co", address: "Calle 1" },
    ],
    read: "GET /companies",
    others: [
      "PUT /companies/1",
      { name: "Laurel", document_number: "901", email: "c@d.co", address: "Calle 2" },
    ],
    at: ["/dashboard/settings", tab("Mi Negocio"), tab("Información")],
    typed: ["Número de Teléfono", "311"],
    becomes: { phone_number: "311" },
  },
  "settings/company/admin-info-form.tsx": {
    first: ["PUT /companies/1", { break_even_period_days: 20 }],
    read: "GET /companies",
    others: ["PUT /companies/1", { break_even_period_days: 26 }],
    at: ["/dashboard/settings", tab("Mi Negocio"), tab("Información Administrativa")],
    typed: ["Punto de equilibrio mensual", "5000000"],
    becomes: { break_even_amount: 5_000_000 },
  },
  "settings/pos/pos-margins-form.tsx": {
    first: ["PUT /app-settings/pos-margins", { enabled: true, margins: [10, 20] }],
    read: "GET /app-settings/pos-margins",
    others: ["PUT /app-settings/pos-margins", { enabled: true, margins: [15, 20, 40] }],
    at: ["/dashboard/settings", tab("P.O.S")],
    typed: ["Margen medio", "30"],
    becomes: { margins: [15, 30, 40] },
  },
  "settings/pos/customer-points-card.tsx": {
    first: ["PUT /app-settings/customer-points", { enabled: true, pesoBase: 1000, perBase: 1 }],
    read: "GET /app-settings/customer-points",
    others: ["PUT /app-settings/customer-points", { enabled: false, pesoBase: 2000, perBase: 1 }],
    at: ["/dashboard/settings", tab("P.O.S")],
    typed: ["Puntos otorgados", "3"],
    becomes: { perBase: 3 },
  },
}

/**
 * The agent's settings before anybody edits them. The list test sends them again in full with only
 * `payment_methods` replaced, so this has to be a complete body and not just the fields of
 * interest.
 */
const AGENT = {
  ...{ bot_name: "Valentina", personality: "amable_profesional", stock_policy: "inform" },
  ...{ greeting_style: "Saluda", selling_style: "Pregunta", closing_style: "Agradece" },
  ...{ payment_methods: ["cash"], payment_instructions: "Nequi 300" },
  ...{ delivery_modes: ["pickup"], pickup_address: "Calle 1", off_topic_limit: 3 },
}
/**
 * The product's sheet at the start, with two lists filled and two empty. In a list test one of the
 * four is replaced and the rest go along as they are here.
 */
const SHEET = {
  description: "Arroz blanco",
  uses: ["sopa"],
  aliases: ["arrocito"],
  attributes: [],
  related: [],
}
/**
 * The colleague's request keeps the name and changes the remaining fields, so the name is free to
 * be typed in the form.
 */
const PLAN = {
  ...{ name: "Mensual", description: "Vecinos", plan_type: "fixed_installment", interest_rate: 5 },
  ...{ rate_period: "monthly", installments_count: 12, collection_days: null },
}

/**
 * The plans come last on purpose: opening their window changes the mode of the whole cloud, and
 * the entries before it, such as the restaurant tables, are to be tried while the mode is still
 * "restaurant".
 */
const CLOUD: Record<string, EditedRecord> = {
  "settings/web-catalogue/catalogue-form.tsx": {
    first: [
      "PUT /companies/catalog",
      { slug: "laurel", catalog_enabled: false, catalog_group_by_category: false },
    ],
    read: "GET /companies",
    others: [
      "PUT /companies/catalog",
      { slug: "laurel", catalog_enabled: true, catalog_group_by_category: true },
    ],
    at: ["/dashboard/settings", tab("Catálogo")],
    typed: ["Nombre de usuario del catálogo", "ellaurel"],
    becomes: { catalog_slug: "ellaurel" },
  },
  "assistant/sales-agent/channels/telegram-panel.tsx": {
    first: ["PUT /sales-bot/config", { enabled: false, owner_chat_id: "1", token: "123456789:AAH4k-laurel" }],
    read: "GET /sales-bot/config",
    others: ["PUT /sales-bot/config", { enabled: true, owner_chat_id: "1" }],
    at: ["/dashboard/settings", tab("Asistente de ventas")],
    typed: ["Chat de avisos", "2"],
    becomes: { owner_chat_id: "2" },
  },
  "assistant/sales-agent/channels/whatsapp-panel.tsx": {
    first: ["PUT /sales-bot/whatsapp/config", { enabled: true, owner_chat_id: "57300" }],
    read: "GET /sales-bot/whatsapp/config",
    others: ["PUT /sales-bot/whatsapp/config", { enabled: false, owner_chat_id: "57300" }],
    at: ["/dashboard/settings", tab("Asistente de ventas"), ".channel-picker ::-p-text(WhatsApp)"],
    typed: ["Número de avisos", "57311"],
    becomes: { owner_chat_id: "57311" },
  },
  "assistant/sales-agent/profile/agent-settings-panel.tsx": {
    first: ["PUT /sales-bot/settings", AGENT],
    read: "GET /sales-bot/settings",
    others: [
      "PUT /sales-bot/settings",
      {
        ...{ bot_name: "Valentina", personality: "directo_comercial", stock_policy: "offer_always" },
        ...{ greeting_style: "Hola", selling_style: "Asesora", closing_style: "Despide" },
        ...{ payment_methods: ["bank_transfer"], payment_instructions: "Nequi 311" },
        ...{ delivery_modes: ["pickup", "delivery"], pickup_address: "Calle 2", off_topic_limit: 5 },
      },
    ],
    at: ["/dashboard/settings", tab("Asistente de ventas"), tab("Ajustes del agente")],
    typed: ["Nombre del agente", "Camila"],
    becomes: { bot_name: "Camila" },
    lists: {
      payment_methods: {
        rows: ["cash"],
        theirs: ["cash", "bank_transfer"],
        mine: pressing(".choice ::-p-text(Tarjeta débito)"),
        both: ["cash", "bank_transfer", "debit_card"],
      },
    },
  },
  "catalogue/assistant-profile/profile-editor.tsx": {
    first: ["PUT /inventory/1/assistant-profile", SHEET],
    read: "GET /inventory/1/assistant-profile",
    others: [
      "PUT /inventory/1/assistant-profile",
      {
        ...{ description: "Arroz blanco", uses: ["paella", "sopa"], aliases: ["arroz corriente"] },
        attributes: [{ name: "Peso", value: "500 g" }],
        related: [{ product_id: 2, kind: "complement" }],
      },
    ],
    at: ["/dashboard/inventory", ...rowAction("Arroz", "Ficha para el asistente")],
    typed: ["Qué es", "Arroz integral"],
    becomes: { description: "Arroz integral" },
    lists: {
      uses: {
        rows: ["sopa", "paella"],
        theirs: ["sancocho", "paella"],
        mine: pressing(`[aria-label="Quitar paella"]`),
        both: ["sancocho"],
      },
      aliases: {
        rows: ["arrocito"],
        theirs: ["arrocito", "corriente"],
        mine: pressing(`[aria-label="Quitar arrocito"]`),
        both: ["corriente"],
      },
      attributes: {
        rows: [attribute("Peso", "500 g"), attribute("Grano", "largo")],
        theirs: [attribute("Peso", "1 kg"), attribute("Grano", "largo")],
        mine: typing(".attribute:last-of-type [aria-label=Valor]", "corto"),
        both: [attribute("Peso", "1 kg"), attribute("Grano", "corto")],
      },
      related: {
        rows: [related(2, "upgrade"), related(3, "upgrade")],
        theirs: [related(2, "alternative"), related(3, "upgrade")],
        mine: pressing(".related-list li:last-child button"),
        both: [related(2, "alternative")],
      },
    },
  },
  "pos/restaurant/salons/table-form.tsx": {
    first: ["POST /restaurant-tables", { name: "Mesa 1", seats: 4 }],
    read: "GET /restaurant-tables?scope=all",
    others: ["PUT /restaurant-tables/:id", { name: "Mesa 1", seats: 6 }],
    at: ["/dashboard/salones", tab("Mesas"), button("Editar Mesa 1")],
    typed: ["Nombre", "Terraza"],
    becomes: { name: "Terraza" },
  },
  "settings/pos/turnos-card.tsx": {
    first: ["PUT /app-settings/turnos", { enabled: false, max: 99 }],
    read: "GET /app-settings/turnos",
    others: ["PUT /app-settings/turnos", { enabled: true, max: 99 }],
    at: ["/dashboard/settings", tab("P.O.S"), tab("Turnos")],
    typed: ["Cantidad máxima de turnos", "50"],
    becomes: { max: 50 },
  },
  "customers/lending/plans/plan-form.tsx": {
    first: ["POST /loan-plans", PLAN],
    read: "GET /loan-plans",
    others: [
      "PUT /loan-plans/:id",
      {
        ...{ name: "Mensual", description: "Comercio", plan_type: "daily_installment", interest_rate: 4 },
        ...{ rate_period: "biweekly", installments_count: 6, collection_days: 12 },
      },
    ],
    // Only a lender has plans, and a window learns of it when it loads.
    openWindow: async () => {
      // The switch is not undone afterwards, so whatever runs later against this cloud finds it in
      // this mode.
      cloud.feature(profile).posMode = "lender"
      // The page has to exist before it can be reloaded, and the reload is what makes the window
      // ask for the mode again.
      const page = await office.window("/dashboard")
      await page.reload()
      // Waits until the reloaded page shows its heading, so that the navigation that follows
      // doesn't run into the reload.
      await page.waitForSelector(".sheet h1")
    },
    at: ["/dashboard/loan-plans", ".plan-card ::-p-text(Editar)"],
    typed: ["Nombre", "Diario"],
    becomes: { name: "Diario" },
  },
}

/** These follow from whatever is saved. */
const STAMPS = ["updated_at", "revision"]
/**
 * A replacer that returns undefined makes `JSON.stringify` leave the field out, at whatever depth
 * it is. So `{ name: "Atado", revision: 4 }` becomes `{ name: "Atado" }`. The result is a new
 * object, and fields that are undefined are gone as well, which makes both sides of a comparison
 * alike in form.
 */
const withoutStamps = (record: Body): Body =>
  JSON.parse(JSON.stringify(record, (name, value) => (STAMPS.includes(name) ? undefined : value)))

/**
 * Keyed by the table entry itself and not by its file name, so helpers that get an entry need
 * nothing else. A copy of an entry would not be found.
 */
const ids = new Map<EditedRecord, number>()

// The bodies in the tables name packagings, categories, products, suppliers and carriers by
// number, so all of this is made one after the other and the order decides the ids. Something new
// put in between would move the numbers that follow.
beforeAll(async () => {
  // Gives packaging 1 one piece, packaging 2 twelve and packaging 3 six. Tests below count on the
  // twelve when they turn pieces into boxes.
  for (const [name, value] of Object.entries({ Unidad: 1, Caja: 12, Bolsa: 6 }))
    await colleague("POST /packagings", { name, value })
  // Two are needed, since the colleague moves goods from category 1 to category 2.
  for (const name of ["Granos", "Despensa"]) await colleague("POST /categories", { name })
  for (const [index, name] of ["Arroz", "Azúcar"].entries()) {
    // Ids start at 1 and the index at 0, so Arroz goes to Granos and Azúcar to Despensa.
    const category_id = index + 1
    const goods = { name, cost: 1000, stock: 100, packaging_id: 1, category_id, prices: prices(2000) }
    // Makes products 1 and 2, which serve as components, parents and related products in the
    // tables.
    await colleague("POST /inventory", goods)
  }
  // Supplier 1 of the purchase whose transport is edited. It must exist before the suppliers and
  // purchases of the tables are made.
  await colleague("POST /suppliers", { legal_name: "Molinos del Valle" })
  // Carriers 1 and 2: the purchase starts with the first, and the colleague changes it to the
  // second.
  for (const name of ["Sur", "Norte"]) await colleague("POST /carriers", { name })
  // Goes through the entries in the order they are written, awaiting each. An answer without an id
  // counts as 1. That is harmless for settings, whose paths have no `:id`, and it fits the
  // company, whose path is written with a 1.
  for (const form of [LOCAL, CLOUD].flatMap(Object.values<EditedRecord>))
    ids.set(form, (await colleague<{ id?: number }>(...form.first))?.id ?? 1)
})

/**
 * Reads what is stored now, past any window, so a form can't pass a test by merely showing the
 * right value.
 */
async function readRecord(form: EditedRecord): Promise<Body> {
  const id = ids.get(form)!
  // `replace` with a string changes the first `:id` and leaves a path without one alone. The
  // result is no longer a known literal, hence the cast.
  const found = await colleague<Body | Body[]>(form.read.replace(":id", String(id)) as Signature)
  // Where there is no path for a single record, as with packagings, the whole list comes back and
  // the one with the kept id is taken.
  return Array.isArray(found) ? found.find((each) => each.id === id)! : found
}

/**
 * Uses the path of `others` but takes the body separately, because the list tests send bodies of
 * their own to the same place.
 */
const changeRecord = (form: EditedRecord, body: Body) =>
  colleague(form.others[0].replace(":id", String(ids.get(form))) as Signature, body)

/** Opens the form, with the focus in the field where something is to be typed. */
async function open(application: Application, form: EditedRecord, label = form.typed[0]): Promise<Page> {
  // Known from `beforeAll`, which must have gone through this entry.
  const id = ids.get(form)!
  // The first item is the route and the rest are presses, possibly none.
  const [route, ...steps] = form.at
  // Has to come before the route is looked up, since a separate window or a switched mode must be
  // there by then. Entries without it skip this.
  await form.openWindow?.(id)
  // Dashboard routes are visited in the main window, other routes belong to windows of their own.
  const go = route.startsWith("/dashboard") ? application.goTo : application.window
  // The method was taken off its object one line up, so `call` gives it back its `this`.
  const page = await go.call(application, route.replace(":id", String(id)))
  // One at a time, because a press may bring forth the element that the next one waits for.
  for (const step of steps) await press(page, step)
  // Runs again every 20 ms until the field is there and really has the focus. A single attempt
  // could come too early, or lose the focus to a dialog that is still opening.
  await page.waitForFunction(
    (label) => {
      // With several dialogs the last in the document is taken, and without one the whole page is
      // searched.
      const dialog = [...document.querySelectorAll("[role=dialog]")].at(-1) ?? document
      const fields = [...dialog.querySelectorAll<HTMLInputElement>("input, textarea")]
      // The accessible label goes before the text of a `<label>`. A part of the label is enough,
      // and the first field that fits wins, so a short label such as "Nombre" depends on the order
      // of the fields.
      const field = fields.find(({ ariaLabel, labels }) =>
        (ariaLabel ?? labels?.[0]?.textContent)?.includes(label),
      )
      field?.focus()
      // Anything falsy, be it no field yet or a field without the focus, leads to another round.
      return field && document.activeElement === field
    },
    { polling: 20 },
    label,
  )
  return page
}

/** Presses the button that sends the form with the focus. */
const save = (page: Page) =>
  page.evaluate(() =>
    document.activeElement!.closest("form")!.querySelector<HTMLElement>("[type=submit]")!.click(),
  )

// The colleague switches the setting off while 60 is being typed, and the request is then held
// back at the cloud, so the form can be looked at in the middle of sending.
test("a form takes no keys while it is being sent, also with what others have changed", async () => {
  // Puts a known state in place of the one from `beforeAll`, where the setting is off. With
  // `enabled` true at first, the colleague's false is a change that can be seen.
  await colleague("PUT /app-settings/turnos", { enabled: true, max: 99 })
  const page = await open(office, CLOUD["settings/pos/turnos-card.tsx"]!)
  await colleague("PUT /app-settings/turnos", { enabled: false, max: 99 })
  await fill(page, "Cantidad máxima de turnos", "60")
  // The hold must be there before the save is pressed, or the request could slip through.
  const { arrived, release } = cloud.hold("PUT /app-settings/turnos")
  await save(page)
  // From here on the request is under way and unanswered, which is the state to be examined.
  await arrived
  // The selector `:disabled` also fits a field within a disabled fieldset, where the field's own
  // `disabled` property would still be false.
  expect(await page.$eval('[name="max"]', (field) => field.matches(":disabled"))).toBe(true)
  release()
  // After the release the save still has to finish, so the result is polled for. 60 comes from the
  // form and false from the colleague.
  await expect.poll(() => colleague("GET /app-settings/turnos")).toMatchObject({ enabled: false, max: 60 })
})

// The same two tests for both tables. Each table goes with the application that can show its
// forms.
describe.each([
  ["the shop's server", shop, LOCAL],
  ["the cloud", office, CLOUD],
])("at %s", (_where, application, forms) => {
  // Makes one row per list rather than per form: the sheet for the assistant has four lists and
  // gives four tests. The file and the name come first, because the title takes its two words from
  // there.
  const lists = Object.entries(forms).flatMap(([file, form]) =>
    Object.entries(form.lists ?? {}).map(([name, list]) => [file, name, form, list] as const),
  )
  test.each(lists)("%s keeps both changes in a list: %s", async (_file, name, form, list) => {
    // Sends the complete first body with one list replaced. Both calls in the test thus differ in
    // that list alone, and nothing else can be the cause of a conflict.
    const change = (rows: unknown[]) => changeRecord(form, { ...form.first[1], [name]: rows })
    // Before the form opens, so that the form starts from these rows.
    await change(list.rows)
    const page = await open(application, form)
    if (list.at) await press(page, list.at)
    // Here the form is changed before the colleague's request, unlike in the next test, where
    // typing comes after it. Between them both orders are covered.
    await list.mine(page)
    await change(list.theirs)
    await save(page)
    // Reads the store until it has both changes. For the phones that is "310" from the colleague
    // and "311" from the form, where it began with "300" and "301".
    await expect.poll(async () => (await readRecord(form))[name]).toMatchObject(list.both)
    // Met at once where the form is no dialog. Otherwise it keeps a closing dialog from getting in
    // the way of the next test.
    await page.waitForSelector(".dialog", { hidden: true })
  })

  // Compares the whole record, not just the typed field, so a value that the form sends back from
  // its older copy makes the test fail.
  test.each(Object.entries(forms))("%s saves what was typed, and nothing else", async (_file, form) => {
    const { first, others, typed, becomes, isTold } = form
    const stored = () => readRecord(form)
    const page = await open(application, form)

    // Read from the store, because the list tests have already changed some of these records since
    // `beforeAll`.
    const before = await stored()
    await changeRecord(form, others[1])
    // The record as the colleague left it, including whatever the server worked out by itself.
    // This is what the save must leave alone.
    const theirs = await stored()
    // Makes sure that there was something to lose. For the packaging the name is the same in both
    // bodies and is passed over, while `value` goes from 25 to 50 and must differ in the store.
    // Arrays are compared by reference and so are looked at even if their contents are equal.
    for (const field of Object.keys(others[1]).filter((field) => others[1][field] !== first[1][field]))
      expect(theirs[field], field).not.toEqual(before[field])

    // Typed after the colleague's change, into a form that was opened before it.
    await fill(page, ...typed)
    await save(page)
    // The box has to go first, since it lies over the window that the next test uses.
    if (isTold) await dismissMessageBox(page)
    // Expects the colleague's record with `becomes` laid over it. For the margins the colleague
    // leaves 15, 20, 40, the form types 30 in the middle, and 15, 30, 40 must be stored. Where
    // `becomes` is empty, as for a new password, the record must read just as the colleague left
    // it.
    await expect
      .poll(async () => withoutStamps(await stored()))
      .toEqual(withoutStamps({ ...theirs, ...becomes }))
    await page.waitForSelector(".dialog", { hidden: true })
    // The main window goes on to the next test, but a window of its own would stay open beside it.
    if (!form.at[0].startsWith("/dashboard")) await page.close()
  })
})

const OTHERS_CHANGED = "Otra persona cambió estos datos mientras los editabas"

// The form opens with 10 and 20, and 30 would be fine there. The colleague's 40 and 50 turn it
// into 40 and 30, which doesn't rise, so the merged result has to be refused and shown.
test("what doesn't go with others' changes is not saved before somebody has seen both", async () => {
  const margins = () => colleague("GET /app-settings/pos-margins")
  await colleague("PUT /app-settings/pos-margins", { enabled: true, margins: [10, 20] })
  // An earlier test may have left the form open.
  await (await shop.goTo("/dashboard")).waitForSelector('[name="margin2"]', { hidden: true })
  const page = await open(shop, LOCAL["settings/pos/pos-margins-form.tsx"]!)
  const theirs = { enabled: true, margins: [40, 50] }
  await colleague("PUT /app-settings/pos-margins", theirs)
  await fill(page, "Margen medio", "30")
  await save(page)
  await waitForText(page, OTHERS_CHANGED)
  await waitForText(page, "Cada margen debe ser mayor que el anterior")
  // Neither the typed 30 nor a mixture may have reached the store.
  expect(await margins()).toEqual(theirs)
  // 45 does go with the colleague's 40, and the second save passes without anybody having to open
  // the form anew.
  await fill(page, "Margen medio", "45")
  await save(page)
  await expect.poll(margins).toEqual({ enabled: true, margins: [40, 45] })
})

test("a freight whose carrier was taken off meanwhile is not dropped", async () => {
  const form = LOCAL["purchases/transport/edit-transport-dialog.tsx"]!
  // The table test has left this purchase with carrier 2 and a cost of 45000. Without this, typing
  // 45000 below might be no change at all.
  await colleague(`PUT /purchases/${ids.get(form)}`, { carrier_id: 1, transport_cost: 30_000 })
  // Puts the focus in the cost instead of the field that the table names.
  const page = await open(shop, form, "Costo del flete")
  // The form still believes in carrier 1 when the cost is typed. Merged with this, a cost would
  // stand without a carrier.
  await colleague(`PUT /purchases/${ids.get(form)}`, { carrier_id: null, transport_cost: 0 })
  await fill(page, "Costo del flete", "45000")
  await save(page)
  await waitForText(page, OTHERS_CHANGED)
  await waitForText(page, "Selecciona un transportista para registrar costo de flete")
})

/**
 * Works on the first price of the list. The product form must be open.
 */
async function typePrice(page: Page, price: string) {
  // The switch between price and margin has the same name.
  await (await page.waitForSelector('[name="prices.0.sale_price"]'))!.focus()
  await fill(page, "Precio", price)
}

// 600 is meant for a single piece that cost 400. The colleague turns the goods into boxes of
// twelve, with 12 × 400 = 4800 as the cost and 12 × 500 = 6000 as the price. Merged field by
// field, a whole box would be sold for 600.
test("a price typed for one packaging is not put on another, until somebody has seen both", async () => {
  const goods = { name: "Huevo", cost: 400, packaging_id: 1, prices: prices(500) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  // Leaving the page first makes sure that the list is built anew and not merely kept in sight.
  await shop.goTo("/dashboard")
  const page = await shop.goTo("/dashboard/inventory")
  for (const step of rowAction("Huevo", "Editar")) await press(page, step)
  await typePrice(page, "600")
  await colleague(`PUT /inventory/${id}`, { ...goods, cost: 4800, packaging_id: 2, prices: prices(6000) })
  await save(page)
  await waitForText(page, "Otra persona cambió el empaque y el costo mientras editabas")
  const stored = () => colleague<NormalizedProduct>(`GET /inventory/${id}`)
  // The first save must have stored nothing: the price is still the colleague's.
  expect((await stored()).prices).toMatchObject([{ sale_price: 6000 }])

  // The refusal has also brought the colleague's cost into the open form, written as an amount of
  // money. The next price is typed with that in sight.
  expect(await page.$eval('input[name="cost"]', ({ value }) => value)).toBe("$ 4.800")
  await typePrice(page, "6100")
  await save(page)
  await dialogCloses(page)
  // After the notice a save is taken as meant for the new packaging, so 6100 is stored beside the
  // colleague's values.
  expect(await stored()).toMatchObject({ packaging_id: 2, cost: 4800, prices: [{ sale_price: 6100 }] })
})

/**
 * Opens the edit form of a product by its exact name, in the shop's main window.
 */
async function editProduct(name: string) {
  await shop.goTo("/dashboard")
  const page = await shop.goTo("/dashboard/inventory")
  // The list that an earlier test has read is not read again so soon.
  await page.reload()
  for (const step of rowAction(name, "Editar")) await press(page, step)
  // The dialog may open before its record has been read, so wait for a field of the form itself.
  await page.waitForSelector('[name="sku_code"]')
  return page
}

// A margin is a share of the price: 30 percent on a cost of 1000 gives 1000 / 0.7 = 1428.57, but
// on the colleague's 1600 it gives 1600 / 0.7 = 2285.71. The same typed number means another
// price, so the first save has to stop.
test("a margin typed for one cost is not saved for another, until somebody has seen both", async () => {
  const goods = { name: "Maíz", cost: 1000, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const stored = () => colleague<NormalizedProduct>(`GET /inventory/${id}`)
  const page = await editProduct("Maíz")
  // Prices are set directly until this is pressed. The margin's field is looked for after that.
  await press(page, `[aria-label="Fijar los precios por"] ::-p-text(Margen)`)
  await typing('[name="prices.0.margin"]', "30")(page)
  await colleague(`PUT /inventory/${id}`, { ...goods, cost: 1600 })
  await save(page)
  await waitForText(page, "Otra persona cambió el costo mientras editabas")
  // Still the old price of 2000 with the colleague's cost, so no price was worked out from either
  // cost.
  expect(await stored()).toMatchObject({ cost: 1600, prices: [{ sale_price: 2000 }] })
  // The same 30 again, now with the new cost known, and this time it counts.
  await typing('[name="prices.0.margin"]', "30")(page)
  await save(page)
  await dialogCloses(page)
  expect(await stored()).toMatchObject({ cost: 1600, prices: [{ sale_price: 2285.71 }] })
})

// The number and its unit are two fields but one meaning. The form types 2 with months in sight,
// the colleague sets 15 days, and a merge by field would store every 2 days, which nobody wanted.
test("every two months and each fifteen days don't become every two days", async () => {
  const rent = { name: "Bodega", amount: 1_000_000, start_date: "2026-12-01T15:00:00.000Z" }
  const { id } = await colleague<{ id: number }>("POST /fixed-expenses", {
    ...{ ...rent, period_unit: "month", period_quantity: 1 },
  })
  await shop.goTo("/dashboard")
  const page = await shop.goTo("/dashboard/expenses?tab=fixed")
  // Found by id, since the table's own expense is in the same list with the same "Editar".
  await press(page, `[data-fixed-expense-id="${id}"] ::-p-text(Editar)`)
  await fill(page, "Cantidad", "2")
  await colleague(`PUT /fixed-expenses/${id}`, { ...rent, period_unit: "day", period_quantity: 15 })
  await save(page)
  await waitForText(page, "Otra persona cambió la periodicidad mientras editabas")
  // Both fields must be the colleague's, with the typed 2 nowhere in the store.
  expect(await colleague(`GET /fixed-expenses/${id}`)).toMatchObject({
    period_unit: "day",
    period_quantity: 15,
  })
})

/** Holds back the next change that the window sends. */
async function holdChange(page: Page) {
  // Meant for one use per page load: the mark on the body is not taken away again, and a second
  // `arrived` would be met at once.
  await page.evaluate(() => {
    // Kept so that the replaced function can send the request and can put things back.
    const send = window.fetch
    window.fetch = async (address, options) => {
      // Reads go on as usual, so the form can still fetch the record while its change is waiting.
      if (options?.method !== "PUT") return send(address, options)
      // Put back before the wait and not after it, so a further change sent meanwhile is not held
      // as well.
      window.fetch = send
      // Appears as the attribute `data-held`, which `arrived` waits for.
      document.body.dataset.held = "true"
      // Waits within the page until the event comes from outside. The request has not left the
      // window up to then.
      await new Promise((resolve) => document.addEventListener("release", resolve, { once: true }))
      return send(address, options)
    }
  })
  return {
    arrived: () => page.waitForSelector("[data-held]"),
    // `void` drops the result of `dispatchEvent`, so there is nothing to hand back from the page.
    release: () => page.evaluate(() => void document.dispatchEvent(new Event("release"))),
  }
}

// The colleague's price is stored between the moment the form sends its change and the moment it
// reaches the server. The form's knowledge is then out of date without its having had a chance to
// notice.
test("two who press at the same moment lose neither change, and the form takes no keys meanwhile", async () => {
  const goods = { name: "Avena", cost: 1000, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await editProduct("Avena")
  await fill(page, "Código SKU", "AVE")
  // Before the save, or the request would be gone already.
  const { arrived, release } = await holdChange(page)
  await save(page)
  await arrived()
  // The form is being sent and must ignore these keys. Were they taken, the code would read AVENA
  // instead of AVE.
  await page.keyboard.type("NA")
  await colleague(`PUT /inventory/${id}`, { ...goods, prices: prices(2600) })
  await release()
  await dialogCloses(page)
  // AVE from the form and 2600 from the colleague: the later arrival has not put the price back to
  // 2000.
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({
    ...{ sku_code: "AVE", prices: [{ sale_price: 2600 }] },
  })
})

test("a refused save leaves the text and the keyboard where they were", async () => {
  // The second product exists so that its name is already taken when the first is to be renamed.
  for (const name of ["Cebada", "Quinua"])
    await colleague("POST /inventory", { name, cost: 1000, prices: prices(2000) })
  const page = await editProduct("Cebada")
  await fill(page, "Nombre del producto", "Quinua")
  // Sent from the keyboard, since the test is about where the keyboard is afterwards.
  await page.keyboard.press("Enter")
  await waitForText(page, "Ya existe un producto con este nombre.")
  // A field that is disabled during sending loses the focus, so the form has to give it back, and
  // that may take a moment.
  await expect.poll(() => focusedName(page)).toContain("Nombre del producto")
  await page.keyboard.press("End")
  // Nothing is focused or filled anew here. The name becomes "Quinua real" only if the refused
  // text is still in the field and the field has the focus.
  await page.keyboard.type(" real")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  expect(await colleague("GET /inventory")).toContainEqual(expect.objectContaining({ name: "Quinua real" }))
})

// Archiving is no change to a field that could be merged, so the save must be refused as a whole
// and leave the price at 2000.
test("an archived product takes no new price", async () => {
  const goods = { name: "Linaza", cost: 1000, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await editProduct("Linaza")
  await typePrice(page, "2500")
  await colleague("PUT /inventory/archive", { ids: [id] })
  await save(page)
  await waitForText(page, "El producto fue archivado desde que lo abriste")
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ prices: [{ sale_price: 2000 }] })
})

// 100 pieces in boxes of twelve are 100 / 12 = 8.333 boxes, which is what the form shows. Turned
// back, 8.333 × 12 is 99.996, so a form that sent the typed text would change the stock slightly
// and also undo the sale.
test("a stock that was typed back as it was shown is not set", async () => {
  const goods = { name: "Chía", cost: 1000, stock: 100, packaging_id: 2, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await editProduct("Chía")
  await fill(page, "Stock disponible", "9")
  // Back to the text as first shown, with a decimal comma. From here the field counts as
  // untouched.
  await fill(page, "Stock disponible", "8,333")
  // Gives the save something to send other than the stock.
  await fill(page, "Código SKU", "CHI")
  // A sale needs somebody who makes it, so it runs in the name of a newly added user.
  await runWithHttpUser(await addUser(), () => sell([item(id, 1, 2000)]))
  // The stock after the sale is read rather than worked out, and the save must leave exactly this
  // number.
  const { stock } = await colleague<NormalizedProduct>(`GET /inventory/${id}`)
  expect(stock).toBeLessThan(100)
  await save(page)
  await dialogCloses(page)
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ sku_code: "CHI", stock })
})

// The field goes from 72 to 66, which is taken as six fewer and not as exactly 66. Selling 2
// leaves 70, the first save is refused for its name, selling 3 more leaves 67, and the second save
// makes it 67 - 6 = 61.
test("six thrown away are six less, whatever was sold since the form opened, also at a second try", async () => {
  const goods = { name: "Huevo criollo", cost: 500, stock: 72, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const stored = () => colleague<NormalizedProduct>(`GET /inventory/${id}`)
  const sellSome = async (quantity: number) =>
    runWithHttpUser(await addUser(), () => sell([item(id, quantity, 2000)]))
  const page = await editProduct("Huevo criollo")
  await fill(page, "Stock disponible", "66")
  await sellSome(2)
  // The name of one of the first products, so the save is refused after the stock was typed. The
  // six must neither be lost nor be taken off twice.
  await fill(page, "Nombre del producto", "Arroz")
  await save(page)
  await waitForText(page, "Ya existe un producto con este nombre.")
  await sellSome(3)
  await fill(page, "Nombre del producto", "Huevo AA")
  await save(page)
  await dialogCloses(page)
  expect(await stored()).toMatchObject({ name: "Huevo AA", stock: 61 })
})

// After 10 of 24 are sold, the untouched field follows to 14. Typing 16 then means two more than
// 14, and 14 + 2 is the 16 that was counted.
test("who counts the goods while the till sells is right too", async () => {
  const goods = { name: "Arveja", cost: 500, stock: 24, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await editProduct("Arveja")
  await fill(page, "Código SKU", "ARV")
  await runWithHttpUser(await addUser(), () => sell([item(id, 10, 2000)]))
  // The count starts only when the form shows the sale, because a typed stock is taken relative to
  // the number in sight.
  await expect
    .poll(() => page.$eval('[name="stock"]', (field) => (field as HTMLInputElement).value))
    .toBe("14")
  // Two more were behind the sack.
  await fill(page, "Stock disponible", "16")
  await save(page)
  await dialogCloses(page)
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ stock: 16, sku_code: "ARV" })
})

/** Saves, but the reply is lost, and the server can't be asked what became of the change. Then the line is back. */
async function saveUnheard(page: Page) {
  // Replaces `fetch` in the page, so the form meets the failure just where a broken connection
  // would cause it.
  await page.evaluate(() => {
    const send = window.fetch
    window.fetch = async (address, options) => {
      // The request is really sent and its reply awaited before anything fails, so the server has
      // dealt with the change by the time the form hears of an error.
      const reply = await send(address, options)
      // Tells the form's question about the fate of its change from other requests, by its
      // address.
      const isAsked = String(address).includes("/changes/")
      // Once that question has been asked, the old function is back and later requests get
      // through.
      if (isAsked) window.fetch = send
      // `fetch` rejects with a `TypeError` when there is no connection, so the form sees the usual
      // kind of error. Replies to other requests are passed on.
      if (isAsked || options?.method === "PUT") throw new TypeError("Failed to fetch")
      return reply
    }
  })
  await save(page)
  await waitForText(page, "Servidor no disponible. Verifica la conexión.")
}

// The first save has stored packaging 2, but the form was told of a failure. When it then finds
// packaging 2 in the record, it must know its own change and not warn of somebody else's, as it
// does for a colleague.
test("what a first press has stored is no colleague's change for the second", async () => {
  const goods = { name: "Panela", cost: 1000, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await shop.goTo("/dashboard/inventory")
  // The list that an earlier test has read is not read again so soon.
  await page.reload()
  for (const step of rowAction("Panela", "Editar")) await press(page, step)
  await choose(page, "Empaque / Presentación", "caja")
  await typePrice(page, "20000")
  await saveUnheard(page)
  // Shows that the unheard save did reach the store, without which the rest would prove nothing.
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ packaging_id: 2 })
  await fill(page, "Costo unitario", "15000")
  await save(page)
  await dialogCloses(page)
  // The second save goes through at once, without the notice about a changed packaging.
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ packaging_id: 2, cost: 15000 })
})

// The stock is set from 10 to 24 unheard, and 3 are sold, which leaves 21. If the second save sent
// the 24 once more, the three sold would be back on the shelf.
test("a stock that was set is not set again over the sales since, though nobody heard that it was", async () => {
  const goods = { name: "Lenteja", cost: 1000, stock: 10, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const stored = () => colleague<NormalizedProduct>(`GET /inventory/${id}`)
  const page = await shop.goTo("/dashboard/inventory")
  await page.reload()
  for (const step of rowAction("Lenteja", "Editar")) await press(page, step)
  await fill(page, "Stock disponible", "24")
  await saveUnheard(page)
  expect(await stored()).toMatchObject({ stock: 24 })

  await runWithHttpUser(await addUser(), () => sell([item(id, 3, 2000)]))
  await fill(page, "Código SKU", "LEN")
  await save(page)
  await dialogCloses(page)
  expect(await stored()).toMatchObject({ stock: 21, sku_code: "LEN" })
})

// Selling 3 of 10 leaves 7, and the form shows it. If the form took the step from 10 to 7 for an
// edit of its own, the save would take the three off again and leave 4.
test("goods sold after an unheard save are sold once, though the form has counted them", async () => {
  const goods = { name: "Ajonjolí", cost: 1000, stock: 10, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await shop.goTo("/dashboard/inventory")
  await page.reload()
  for (const step of rowAction("Ajonjolí", "Editar")) await press(page, step)
  await fill(page, "Código SKU", "AJO")
  await saveUnheard(page)
  await runWithHttpUser(await addUser(), () => sell([item(id, 3, 2000)]))
  // The open form must have taken in the sale before the next save, since that is the case to be
  // tried.
  await expect
    .poll(() => page.$eval('[name="stock"]', (field) => (field as HTMLInputElement).value))
    .toBe("7")
  await fill(page, "Descripción", "Blanco")
  await save(page)
  await dialogCloses(page)
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ stock: 7, description: "Blanco" })
})

// Going from 10 to 24 is 14 more. Sent twice as a difference it would end at 38, so where it can't
// be known whether the first save was done, the typed 24 itself has to be what counts.
test("a stock is set as it was typed where the server can't say whether an unheard save was done", async () => {
  const goods = { name: "Garbanzo", cost: 1000, stock: 10, packaging_id: 1, prices: prices(2000) }
  const { id } = await colleague<{ id: number }>("POST /inventory", goods)
  const page = await shop.goTo("/dashboard/inventory")
  await page.reload()
  // A server of an earlier version knows no change by its key. The first save's reply is lost.
  await page.evaluate(() => {
    const send = window.fetch
    // Marks that one change has already lost its reply, so the second save is answered.
    let isHeard = false
    window.fetch = async (address, options) => {
      // The request has been carried out by now, also when its reply is thrown away below.
      const { body, status, headers } = await send(address, options)
      if (options?.method === "PUT" && !isHeard) {
        isHeard = true
        throw new TypeError("Failed to fetch")
      }
      // The headers of a fetched response can't be changed, so a copy is made and put into a new
      // response with the same body and status.
      const known = new Headers(headers)
      // Without this header the form can't tell a repeated answer from a fresh one.
      known.delete("Idempotency-Replayed")
      return new Response(body, { status, headers: known })
    }
  })
  for (const step of rowAction("Garbanzo", "Editar")) await press(page, step)
  await fill(page, "Stock disponible", "24")
  await save(page)
  await waitForText(page, "Servidor no disponible. Verifica la conexión.")
  // `save` looks for the form around the focused element, so the focus must be back in the field
  // before it is pressed again.
  await expect.poll(() => focusedName(page)).toContain("Stock disponible")
  await save(page)
  await dialogCloses(page)
  expect(await colleague(`GET /inventory/${id}`)).toMatchObject({ stock: 24 })
  // Nothing in the test puts the old `fetch` back. Loading the page anew drops the replaced one
  // before another test uses this window.
  await page.reload()
})

// The first save stores 3 unheard, and a colleague then sets 5. The second save sends just the
// 2500, as the 3 is done with and must not overwrite the 5. Typed once more, 3 is a new change
// against 5 and is stored.
test("a settings form goes on after a lost reply: what it stored is no longer typed, and may be typed again", async () => {
  const points = () => colleague("GET /app-settings/customer-points")
  await colleague("PUT /app-settings/customer-points", { enabled: true, pesoBase: 1000, perBase: 1 })
  // Waits until a form left open by an earlier test is gone, so that `open` can't find the old
  // field.
  await (await shop.goTo("/dashboard")).waitForSelector('[name="perBase"]', { hidden: true })
  const page = await open(shop, LOCAL["settings/pos/customer-points-card.tsx"]!)
  await fill(page, "Puntos otorgados", "3")
  await saveUnheard(page)
  await colleague("PUT /app-settings/customer-points", { enabled: true, pesoBase: 1000, perBase: 5 })
  await fill(page, "Pesos por punto", "2500")
  await save(page)
  await expect.poll(points).toEqual({ enabled: true, pesoBase: 2500, perBase: 5 })
  // The form has to show the colleague's 5 first. Only then is the 3 below a change to what is in
  // sight.
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('[name="perBase"]')?.value === "5",
  )
  await fill(page, "Puntos otorgados", "3")
  await save(page)
  await expect.poll(points).toEqual({ enabled: true, pesoBase: 2500, perBase: 3 })
})

// With the role deleted there is nothing to merge with. The save must fail with a message, and the
// form must not empty itself or close over it.
test("a record that is gone by now says so, and what was typed stays", async () => {
  const { id } = await colleague<{ id: number }>("POST /roles", {
    name: "Turno",
    permissions: ["canAccessPOS"],
  })
  const page = await shop.goTo(`/dashboard/roles/${id}/edit`)
  await fill(page, "Nombre del rol", "Turno de noche")
  await colleague(`DELETE /roles/${id}`)
  await save(page)
  await waitForText(page, "No se guardó. Ya no está en la lista.")
  expect(await page.$eval('input[name="name"]', ({ value }) => value)).toBe("Turno de noche")
})

/**
 * Three levels up from this file's folder. The tests below read sources there, without running
 * them.
 */
const RENDERER = join(import.meta.dirname, "../../../renderer")
/**
 * Gives the paths relative to the renderer, which is how the tables name their forms. The pattern
 * must not have the `g` flag, because `test` would then go on from its last position when it comes
 * to the next file.
 */
const filesWith = (code: RegExp, exclude: string[]) =>
  globSync("**/*.{ts,tsx}", { cwd: RENDERER, exclude }).filter((file) =>
    code.test(readFileSync(join(RENDERER, file), "utf8")),
  )

test("every form that edits a record is tried here", () => {
  // Looks for the places where such a form is used: an opening tag, or a call with its
  // parenthesis. An import alone doesn't count.
  const edits =
    /<(RecordDialog|GroupingForm|SettingsForm)\b|\b(useRecordForm|useProductForm|useEdits|keepOthersChanges)\(/
  const found = filesWith(edits, [
    // What makes the forms.
    ...["shell/forms/**", "settings/settings-form.tsx", "catalogue/groupings/grouping-form.tsx"],
    ...["catalogue/forms/use-product-form.ts", "assistant/sales-agent/use-edits.ts"],
    // They send one value.
    ...["catalogue/groupings/category-form.tsx", "pos/restaurant/salons/salon-form.tsx"],
    ...["purchases/payment-term/payment-due-section.tsx", "settings/employees/pos-panel.tsx"],
    // Nobody else changes a person's password, or the printer of a machine.
    ...["settings/account/security-form.tsx", "settings/printer/printer-settings.tsx"],
  ])
  // Works both ways: a new form without an entry fails, and so does an entry whose file has been
  // moved or no longer fits the pattern.
  expect(Object.keys({ ...LOCAL, ...CLOUD }).sort()).toEqual(found.sort())
})

test("a change of another row is tried in each list that a form has", () => {
  // Goes through the fields that the colleague sends and reports a list that has no entry under
  // `lists`. An empty array disappears in `flatMap`, so fields that are in order leave no trace.
  const untried = Object.entries({ ...LOCAL, ...CLOUD }).flatMap(([file, { others, lists = {} }]) =>
    Object.entries(others[1]).flatMap(([name, sent]) =>
      Array.isArray(sent) && !lists[name] ? `${file}: ${name}` : [],
    ),
  )
  // The exact outcome and not merely an upper limit: when one of these gets a list test, its line
  // here has to go.
  expect(untried).toEqual([
    // Its rows are fields of their own.
    "settings/pos/pos-margins-form.tsx: margins",
    // There are two, and one stays.
    "assistant/sales-agent/profile/agent-settings-panel.tsx: delivery_modes",
  ])
})

test("a form that is filled by other means than `useRecordForm` edits no stored record", () => {
  // Also finds calls with a simple type argument, such as `useForm<Name>(`. A new match has to be
  // given `useRecordForm` or, if it edits no stored record, a place among the exceptions.
  const found = filesWith(/\b(useForm|useSchemaForm)(<\w+>)?\(/, [
    "shell/forms/**",
    // They make something new, or let somebody in.
    ...["customers/advance-form.tsx", "customers/form/category-field.tsx"],
    ...["customers/lending/loans/loan-form.tsx", "finance/deliveries/delivery-entry.tsx"],
    ...[
      "purchases/carriers/carrier-payment-form.tsx",
      "purchases/editor/quick-product/quick-product-form.tsx",
    ],
    ...["settings/employees/employee-form.tsx", "shell/branches/create-branch-dialog.tsx"],
    ...["entry/login/use-login-form.ts", "entry/setup/use-owner-form.ts"],
    "settings/network/cloud-move/use-cloud-move.ts",
    // One value: the prefix of a series.
    "settings/company/consecutivos-tab.tsx",
  ])
  expect(found).toEqual([])
})
