import { sql } from "kysely"
import type { RegisterSummary } from "../../../common/access/staff.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { CloseCashResult } from "../../../common/treasury/cash-close.ts"
import type { CashRegisterLogEntry } from "../../../common/treasury/cash-register.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { amountField, parseBody } from "../../service-access/rest/request-values.ts"
import { runCashClose, validateCloseCashBody } from "../../treasury/register/cash-close.ts"
import {
  adjustCashRegisterToTarget,
  getCashRegisterLogsByUserId,
  getOrCreateCashRegisterForUser,
  parseRegisterAdjustment,
  registerLabel,
  type UserRegister,
} from "../../treasury/register/cash-register.ts"
import { ensureMirrorUserForEmployee } from "../mirror-user.ts"
import { getEmployee, lockActiveEmployee } from "./employee-records.ts"

type Body = Record<string, unknown>

/** Readable also once the employee is archived. */
export async function getEmployeeRegisterLogs(id: number, limit?: number): Promise<CashRegisterLogEntry[]> {
  const { user_id } = await getEmployee(id)
  return user_id === null ? [] : getCashRegisterLogsByUserId(getDataSource(), user_id, limit)
}

const onRegisterOf = <T>(id: number, work: (tx: Tx, register: UserRegister, holder: string) => Promise<T>) =>
  inTransaction(async (tx) => {
    const employee = await lockActiveEmployee(tx, id)
    if (!employee.login_enabled) {
      throw invalidInput("El empleado no tiene caja registradora — habilita el login primero")
    }
    const userId = await ensureMirrorUserForEmployee(tx, employee)
    return work(tx, await getOrCreateCashRegisterForUser(tx, userId), employee.name)
  })

const baseSchema = amountField("La base debe ser un número mayor o igual a cero", { zeroAllowed: true })

/** The float that a close leaves in the drawer; no money moves. */
export function setEmployeeBase(id: number, body: Body): Promise<{ cash_register: RegisterSummary }> {
  const base_amount = parseBody(baseSchema, body.base_amount)
  return onRegisterOf(id, async (tx, register) => ({
    cash_register: await tx
      .updateTable("cash_register")
      .set({ base_amount, updated_at: sql<Date>`now()` })
      .where("id", "=", register.id)
      .returning(["id", "balance", "base_amount"])
      .executeTakeFirstOrThrow(),
  }))
}

export function adjustEmployeeRegister(
  id: number,
  body: Body,
): Promise<{ cash_register: RegisterSummary; message?: string }> {
  const { target_balance, reason, seen_balance } = parseRegisterAdjustment(body)
  return onRegisterOf(id, async (tx, register, holder) => {
    const { newBalance, noChange } = await adjustCashRegisterToTarget(tx, {
      registerId: register.id,
      targetBalance: target_balance,
      seenBalance: seen_balance,
      reason,
      actor: getCurrentUser(),
      financialDescription: `Ajuste manual del administrador a caja de ${holder}. ${reason}`,
    })
    return {
      cash_register: { id: register.id, balance: newBalance, base_amount: register.baseAmount },
      ...(noChange && { message: "Sin cambios" }),
    }
  })
}

export function closeEmployeeRegister(id: number, body: Body): Promise<CloseCashResult> {
  const close = validateCloseCashBody(body)
  return onRegisterOf(id, (tx, register, holder) => {
    const actor = getCurrentUser()
    const countedBy = actor.full_name
    return runCashClose(
      tx,
      { registerId: register.id, label: registerLabel(holder), actor, countedBy },
      close,
    )
  })
}
