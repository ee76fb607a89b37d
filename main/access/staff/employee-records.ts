import { sql } from "kysely"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { notFound } from "../../../common/business-error.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { Employee } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"

const employeeNotFound = () => notFound("Empleado no encontrado")

/** Column by column, so that the password's hash never leaves. */
const selectRecords = (source: DataSource | Tx) =>
  source
    .selectFrom("employees")
    .leftJoinLateral(
      (outer) =>
        outer
          .selectFrom("cash_register")
          .select(["balance", "base_amount"])
          .whereRef("cash_register.user_id", "=", "employees.user_id")
          .orderBy("cash_register.id")
          .limit(1)
          .as("register"),
      (join) => join.onTrue(),
    )
    .select(["id", "name", "phone", "email", "address", "login_enabled", "username", "is_archived"])
    .select(["can_view_profit", "can_view_cash", "can_view_product_margin", "can_view_product_profit"])
    .select(["created_by", "created_at", "last_login"])
    .select([
      sql<boolean>`coalesce(username, '') <> ''`.as("has_credentials"),
      "user_id",
      "role_id",
      sql<number>`coalesce(register.balance, 0)`.as("cash_balance"),
      sql<number>`coalesce(register.base_amount, 0)`.as("base_amount"),
    ])

export async function listEmployees(includeArchived: boolean): Promise<EmployeeRecord[]> {
  const employees = await selectRecords(getDataSource())
    .$if(!includeArchived, (rows) => rows.where("is_archived", "=", false))
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return employees.map(withIsoMoments)
}

/** An archived one too. */
export async function getEmployee(
  id: number,
  source: DataSource | Tx = getDataSource(),
): Promise<EmployeeRecord> {
  const employee = await selectRecords(source).where("id", "=", id).executeTakeFirst()
  if (!employee) throw employeeNotFound()
  return withIsoMoments(employee)
}

/** Held until the transaction ends: what is decided from the row still holds when it is written. */
export async function lockEmployee(tx: Tx, id: number): Promise<Employee> {
  const employee = await tx
    .selectFrom("employees")
    .selectAll()
    .where("id", "=", id)
    .forNoKeyUpdate()
    .executeTakeFirst()
  if (!employee) throw employeeNotFound()
  return employee
}

export async function lockActiveEmployee(tx: Tx, id: number): Promise<Employee> {
  const employee = await lockEmployee(tx, id)
  if (employee.is_archived) throw employeeNotFound()
  return employee
}

export const writeEmployee = (tx: Tx, id: number, values: Partial<Employee>) =>
  tx
    .updateTable("employees")
    .set({ ...values, updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .execute()

/** Runs a change of an employee who is not archived, whole or not at all, and answers the record after it. */
export const changeEmployee = (
  id: number,
  change: (tx: Tx, employee: Employee) => Promise<unknown>,
): Promise<EmployeeRecord> =>
  inTransaction(async (tx) => {
    await change(tx, await lockActiveEmployee(tx, id))
    return getEmployee(id, tx)
  })
