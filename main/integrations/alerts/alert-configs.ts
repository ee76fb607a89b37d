/*
 * Stores the settings of the daily alert checks, one row for each type, and links a type to the
 * functions that validate its parameters and run it. The routes look up both by the type in the
 * path.
 */
import { sql } from "kysely"
import { getDataSource } from "../../database/data-source.ts"
import type { AlertConfig } from "../../database/tables.ts"
import {
  evaluateInactiveCustomer,
  INACTIVE_CUSTOMER,
  validateInactiveCustomerParams,
} from "./inactive-customers.ts"

/** The alerts that a daily check can raise, by type. */
export const evaluators = new Map([[INACTIVE_CUSTOMER, evaluateInactiveCustomer]])
/**
 * Needs the same keys as `evaluators`: a type without an entry here is saved with its parameters
 * unchecked.
 */
export const paramValidators = new Map([[INACTIVE_CUSTOMER, validateInactiveCustomerParams]])

const configs = () => getDataSource().selectFrom("alert_configs").selectAll()

export const findAlertConfig = (type: string) => configs().where("alert_type", "=", type).executeTakeFirst()

export const listEnabledAlertConfigs = () => configs().where("is_enabled", "=", true).execute()

export function saveAlertConfig(
  type: string,
  { is_enabled, check_time, params }: Pick<AlertConfig, "is_enabled" | "check_time" | "params">,
): Promise<AlertConfig> {
  const values = { is_enabled, check_time, params: JSON.stringify(params) }
  // A second save for a type updates its row. `last_run_at` is not among the values, so the record
  // of the last run survives a change of settings.
  return getDataSource()
    .insertInto("alert_configs")
    .values({ alert_type: type, ...values })
    .onConflict((taken) =>
      taken.column("alert_type").doUpdateSet({ ...values, updated_at: sql<Date>`now()` }),
    )
    .returningAll()
    .executeTakeFirstOrThrow()
}
