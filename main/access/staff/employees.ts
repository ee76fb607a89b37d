import { z } from "zod"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { Employee, Filled } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { optionalText, parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { ensureMirrorUserForEmployee } from "../mirror-user.ts"
import { assertFreeUsername, parseCredentials, refuseTakenUsername } from "./employee-credentials.ts"
import { changeEmployee, getEmployee, lockEmployee, writeEmployee } from "./employee-records.ts"
import {
  checkRoleId,
  findDefaultRoleId,
  requireKeysOfEmployee,
  requireKeysOfRole,
  resolveCashVisibilityOnRoleChange,
} from "./employee-roles.ts"

type Body = Record<string, unknown>

/** What an employee may do, which has switches of its own. */
type Access =
  | ("login_enabled" | "username" | "password" | "last_login" | "user_id" | "role_id")
  | ("can_view_cash" | "can_view_profit" | "can_view_product_margin" | "can_view_product_profit")

const contactSchema = z.object({
  name: requiredText("El nombre es obligatorio"),
  phone: optionalText("El teléfono"),
  email: optionalText("El correo"),
  address: optionalText("La dirección"),
} satisfies Filled<Employee, Access>)

/** Credentials are kept only of one who may sign in. */
export async function createEmployee(body: Body): Promise<EmployeeRecord> {
  const contact = parseBody(contactSchema, body)
  const login_enabled = body.login_enabled === true
  const credentials = login_enabled ? await parseCredentials(body) : undefined
  const creation = inTransaction(async (tx) => {
    const role_id =
      (await checkRoleId(tx, body.role_id)) ?? (login_enabled ? await findDefaultRoleId(tx) : null)
    if (login_enabled || role_id !== null) await requireKeysOfRole(tx, role_id)
    await assertFreeUsername(tx, credentials?.username)
    const employee = await tx
      .insertInto("employees")
      .values({
        ...contact,
        ...credentials,
        login_enabled,
        role_id,
        can_view_cash: (await resolveCashVisibilityOnRoleChange(tx, role_id, null)) ?? false,
        ...stampOf(getCurrentUser()),
      })
      .returningAll()
      .executeTakeFirstOrThrow()
    if (employee.username && employee.password) await ensureMirrorUserForEmployee(tx, employee)
    return getEmployee(employee.id, tx)
  })
  return refuseTakenUsername(creation)
}

/** Rewrites the contact data; the role changes only where the body names one. */
export const updateEmployee = (id: number, body: Body) =>
  changeEmployee(id, async (tx, employee) => {
    const role_id = await checkRoleId(tx, body.role_id)
    await writeEmployee(tx, id, parseBody(contactSchema, body))
    if (role_id === undefined || role_id === employee.role_id) return
    await requireKeysOfEmployee(tx, employee)
    await requireKeysOfRole(tx, role_id)
    const can_view_cash = await resolveCashVisibilityOnRoleChange(tx, role_id, employee.role_id)
    await writeEmployee(tx, id, { role_id, can_view_cash })
  })

const NO_RECORD = "Cuerpo de la petición inválido"
const switchField = (name: string) => z.boolean(`${name} debe ser un valor booleano`)

const profitSchema = z.object(
  {
    can_view_profit: switchField("can_view_profit").optional(),
    can_view_product_margin: switchField("can_view_product_margin").optional(),
    can_view_product_profit: switchField("can_view_product_profit").optional(),
  },
  NO_RECORD,
)

/** Writes the switches that were sent; none of them turns another. */
export function setProfitVisibility(id: number, body: unknown): Promise<EmployeeRecord> {
  const switches = parseBody(profitSchema, body)
  if (Object.keys(switches).length === 0) throw invalidInput("No se recibió ningún permiso para actualizar")
  return changeEmployee(id, (tx) => writeEmployee(tx, id, switches))
}

const cashSchema = z.object({ can_view_cash: switchField("can_view_cash") }, NO_RECORD)

export function setCashVisibility(id: number, body: unknown): Promise<EmployeeRecord> {
  const switches = parseBody(cashSchema, body)
  return changeEmployee(id, (tx) => writeEmployee(tx, id, switches))
}

/** An archived employee cannot sign in and holds no key; a restored one is as before, register and all. */
export const setEmployeeArchived = (id: number, is_archived: boolean): Promise<EmployeeRecord> =>
  inTransaction(async (tx) => {
    await requireKeysOfEmployee(tx, await lockEmployee(tx, id))
    await writeEmployee(tx, id, { is_archived })
    return getEmployee(id, tx)
  })
