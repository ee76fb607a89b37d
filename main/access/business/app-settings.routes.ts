/*
 * Declares the settings endpoints as pairs of a reader and a writer built from a few small
 * factories. A GET is open to whoever is signed in and calls its getter with the data source. A
 * PUT checks the body against a Zod schema, stores the result inside a transaction and answers
 * with the checked value. On/off settings share one schema and travel as an object with a single
 * enabled field, while margins and customer points carry more fields and have schemas of their
 * own.
 */
import { z } from "zod"
import { HIGHEST_MARGIN, LOWEST_MARGIN, MOST_MARGINS } from "../../../common/access/app-settings.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import {
  isIncludeOrdersInReportsEnabled,
  isShowAllBaseProductsInPurchasesEnabled,
  isStrictInventoryEnabled,
  setIncludeOrdersInReportsEnabled,
  setShowAllBaseProductsInPurchasesEnabled,
  setStrictInventoryEnabled,
} from "../../database/shop/business-settings.ts"
import { inTransaction } from "../../database/transaction.ts"
import { ownersOnly } from "../../identity/rights.ts"
import { getCustomerPointsConfig, setCustomerPointsConfig } from "../../sales/tickets/customer-points.ts"
import { getPosMarginsConfig, setPosMarginsConfig } from "../../sales/tickets/minimum-margin.ts"
import { parseBody } from "../../service-access/rest/request-values.ts"
import { type Access, type Route, resource } from "../../service-access/rest/resource.ts"

/** Who manages the settings meets these on the screen, and is told why they stay as they are. */
const OWNERS = ownersOnly("Solo un administrador puede modificar esta configuración")

/**
 * The data source is asked for inside run, so it is looked up at each request and not when the
 * route table is built on import.
 */
const read = <Setting>(get: (source: DataSource) => Promise<Setting>): Route => ({
  access: "signed-in",
  run: () => get(getDataSource()),
})

/** Stores the setting whole and answers it as stored. */
const write = <Setting>(
  access: Access,
  schema: z.ZodType<Setting>,
  set: (tx: Tx, setting: Setting) => Promise<void>,
): Route => ({
  access,
  // Parsing comes first, so a refused body never opens a transaction. The answer is returned after
  // the transaction has finished, and a setter that throws makes the request fail instead of
  // echoing a value that was not kept.
  run: async ({ body }) => {
    const setting = parseBody(schema, body)
    await inTransaction((tx) => set(tx, setting))
    return setting
  },
})

/**
 * Nothing is coerced here: the string "true" and a missing field are both refused with this
 * message.
 */
const enabled = z.boolean("enabled debe ser un valor booleano")
const switchSchema = z.object({ enabled })

/**
 * The stored switch is a bare boolean; this wraps it as { enabled } so that GET answers in the
 * same shape that PUT takes.
 */
const readSwitch = (isEnabled: (source: DataSource) => Promise<boolean>) =>
  read(async (source) => ({ enabled: await isEnabled(source) }))
const writeSwitch = (access: Access, setEnabled: (tx: Tx, enabled: boolean) => Promise<void>) =>
  write(access, switchSchema, (tx, setting) => setEnabled(tx, setting.enabled))

/**
 * The bounds are inclusive and come from the common constants, so the message changes along with
 * the limits.
 */
const MARGIN_WRONG = `Cada margen debe ser un porcentaje entre ${LOWEST_MARGIN} y ${HIGHEST_MARGIN}`
/**
 * Margins must rise strictly: [10, 20.5, 40] passes, while [10, 10] fails because 10 is not
 * greater than the 10 before it. Index 0 has no predecessor and is skipped. An empty list passes
 * the list's own checks and is refused by the outer refine only when enabled is true, so the check
 * can be switched off with no margins defined.
 */
const posMarginsSchema = z
  .object({
    enabled,
    margins: z
      .array(
        z.number(MARGIN_WRONG).min(LOWEST_MARGIN, MARGIN_WRONG).max(HIGHEST_MARGIN, MARGIN_WRONG),
        "margins debe ser una lista de porcentajes",
      )
      .max(MOST_MARGINS, `Se admiten hasta ${MOST_MARGINS} márgenes`)
      .refine(
        (margins) => margins.every((margin, index) => index === 0 || margin > margins[index - 1]!),
        "Cada margen debe ser mayor que el anterior",
      ),
  })
  .refine(
    (setting) => !setting.enabled || setting.margins.length > 0,
    "Define al menos un margen cuando la validación está activa",
  )

const PESOS_WRONG = "Los pesos por punto deben ser un número mayor que 0"
const POINTS_WRONG = "Los puntos otorgados deben ser un número entero de al menos 1"
/**
 * The two amounts differ in kind: pesoBase may have decimals, as in 2500.5, but not be 0, while
 * perBase must be whole, so 1.5 is refused.
 */
const customerPointsSchema = z.object({
  enabled,
  pesoBase: z.number(PESOS_WRONG).positive(PESOS_WRONG),
  perBase: z.int(POINTS_WRONG).min(1, POINTS_WRONG),
})

/** The till, the reports and the purchases follow these settings, whoever uses them. */
export const appSettings = resource("/app-settings", {
  "GET /pos-margins": read(getPosMarginsConfig),
  "PUT /pos-margins": write("canAccessSettings", posMarginsSchema, setPosMarginsConfig),
  "GET /strict-inventory": readSwitch(isStrictInventoryEnabled),
  "PUT /strict-inventory": writeSwitch(OWNERS, setStrictInventoryEnabled),
  "GET /include-orders-in-reports": readSwitch(isIncludeOrdersInReportsEnabled),
  "PUT /include-orders-in-reports": writeSwitch(OWNERS, setIncludeOrdersInReportsEnabled),
  "GET /show-all-base-products-in-purchases": readSwitch(isShowAllBaseProductsInPurchasesEnabled),
  "PUT /show-all-base-products-in-purchases": writeSwitch(
    "canAccessSettings",
    setShowAllBaseProductsInPurchasesEnabled,
  ),
  "GET /customer-points": read(getCustomerPointsConfig),
  "PUT /customer-points": write(OWNERS, customerPointsSchema, setCustomerPointsConfig),
})
