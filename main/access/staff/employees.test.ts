import { randomUUID } from "node:crypto"
import { beforeAll, describe, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { businessToday } from "../../../common/business-day.ts"
import { PERMISSION_KEYS } from "../../../common/permission-keys.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { balanceOf, cashLogOf, ledgerBy } from "../../../tests/support/fixtures/money.ts"
import { cash, sell } from "../../../tests/support/fixtures/sales.ts"
import { addProduct, addUser, addWallet, item } from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import { buildSyntheticEmail } from "../../database/shop/synthetic-email.ts"
import { type CurrentUser, runWithHttpUser } from "../../identity/acting-user.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"
import { authenticate } from "../sign-in/sign-in.ts"

useTestDatabase()
const call = await startRestServer()

let owner: CurrentUser
let roles: Record<string, number>

beforeAll(async () => {
  owner = await addUser()
  const rows = await getDataSource().selectFrom("roles").select(["name", "id"]).execute()
  roles = Object.fromEntries(rows.map(({ name, id }) => [name, id]))
})

const send = (signature: `${string} /${string}`, body?: unknown, as: AccessTokenClaims = owner) =>
  call(signature, { as, body })
const put = async (id: number, path: string, body?: unknown) =>
  (await send(`PUT /employees/${id}${path}`, body)).reply.payload

const withLogin = () => ({ login_enabled: true, username: randomUUID(), password: "clave" })
const hire = async (body: object = {}): Promise<EmployeeRecord> =>
  (await send("POST /employees", { name: "Luis", ...body })).reply.payload

test("one who may sign in gets an account and the least role, and no reply shows the password", async () => {
  const { status, reply } = await send("POST /employees", {
    name: "Luis",
    phone: "",
    ...withLogin(),
    username: "luis",
  })
  expect(status).toBe(201)
  expect(reply.payload).toEqual({
    id: expect.any(Number),
    name: "Luis",
    phone: null,
    email: null,
    address: null,
    login_enabled: true,
    username: "luis",
    is_archived: false,
    can_view_profit: false,
    can_view_cash: false,
    can_view_product_margin: false,
    can_view_product_profit: false,
    created_by: "Ana Ruiz",
    created_at: expect.any(String),
    last_login: null,
    has_credentials: true,
    user_id: (await authenticate(buildSyntheticEmail("luis"), "clave")).id,
    role_id: roles.Vendedor,
    cash_balance: 0,
    base_amount: 0,
  })
})

test("credentials come later, and the account follows their changes", async () => {
  const { id, ...hired } = await hire({ username: "ignorado", password: "ignorada" })
  expect(hired).toMatchObject({ username: null, has_credentials: false, user_id: null, role_id: null })
  expect(refusalOf(await send(`PUT /employees/${id}/credentials`, { username: "eva" }))).toBe(
    "500 El empleado no tiene credenciales configuradas",
  )
  expect(refusalOf(await send(`PUT /employees/${id}/toggle-login`, { enabled: true }))).toBe(
    "400 El empleado no tiene credenciales configuradas. Debe asignar usuario y contraseña primero.",
  )
  const { user_id } = await put(id, "/credentials", { username: "eva", password: "una" })
  expect(await put(id, "/toggle-login", { enabled: true })).toMatchObject({
    role_id: roles.Vendedor,
    user_id,
  })
  await put(id, "/credentials", { username: "eva2" })
  await put(id, "/credentials", { password: "otra" })
  for (const name of ["eva2", buildSyntheticEmail("eva2")]) {
    expect((await authenticate(name, "otra")).id).toBe(user_id)
  }
  await expect(authenticate(buildSyntheticEmail("eva"), "una")).rejects.toThrow()
  expect(await put(id, "/toggle-login", { enabled: false })).toMatchObject({
    role_id: roles.Vendedor,
    user_id,
  })
  await expect(authenticate("eva2", "otra")).rejects.toThrow("Credenciales inválidas")
})

test("an archived employee keeps the username, can be read and restored, and nothing else", async () => {
  const [{ id, username }, other] = [await hire(withLogin()), await hire(withLogin())]
  await put(id, "/archive")
  const taken = "400 El nombre de usuario ya está en uso"
  expect(refusalOf(await send("POST /employees", { name: "Otro", ...withLogin(), username }))).toBe(taken)
  expect(refusalOf(await send(`PUT /employees/${other.id}/credentials`, { username }))).toBe(taken)
  expect(refusalOf(await send(`PUT /employees/${id}`, { name: "x" }))).toBe("404 Empleado no encontrado")
  expect((await send(`GET /employees/${id}/cash-register/logs?limit=abc`)).reply.payload).toEqual([])
  const listed = async (query: string) =>
    (await send(`GET /employees${query}`)).reply.payload.some((one: EmployeeRecord) => one.id === id)
  expect([await listed(""), await listed("?includeArchived=true")]).toEqual([false, true])
  await put(id, "/restore")
  expect((await authenticate(username!, "clave")).account).toBe("employee")
})

test("the cash shows to who becomes a cashier; every other switch is the owner's own", async () => {
  const { id, can_view_cash } = await hire({ role_id: roles.Cajero })
  expect(can_view_cash).toBe(true)
  expect(await put(id, "", { name: "Luis P" })).toMatchObject({ role_id: roles.Cajero, can_view_cash: true })
  await put(id, "/cash-visibility", { can_view_cash: false })
  expect(await put(id, "", { name: "L", role_id: roles.Cajero })).toMatchObject({ can_view_cash: false })
  await put(id, "/cash-visibility", { can_view_cash: true })
  expect(await put(id, "", { name: "L", role_id: null })).toMatchObject({
    role_id: null,
    can_view_cash: false,
  })
  expect(await put(id, "/profit-visibility", { can_view_product_margin: true, role_id: 1 })).toMatchObject({
    can_view_product_margin: true,
    can_view_profit: false,
    role_id: null,
  })
})

test.each([
  ["PUT", "", { name: "x", role_id: "1" }, "422 El role_id proporcionado es inválido."],
  ["PUT", "", { name: "x", role_id: 2 ** 40 }, "422 El rol especificado no existe."],
  ["PUT", "", {}, "400 El nombre es obligatorio"],
  ["PUT", "/credentials", { username: "" }, "400 Debe proporcionar al menos un campo para actualizar"],
  ["PUT", "/profit-visibility", { can_view_profit: "yes" }, "400 can_view_profit debe ser un valor booleano"],
  ["PUT", "/profit-visibility", {}, "400 No se recibió ningún permiso para actualizar"],
  ["PUT", "/cash-visibility", [], "400 Cuerpo de la petición inválido"],
  ["PUT", "/cash-visibility", {}, "400 can_view_cash debe ser un valor booleano"],
  [
    "PUT",
    "/cash-register/base",
    { base_amount: "100" },
    "400 La base debe ser un número mayor o igual a cero",
  ],
  [
    "POST",
    "/cash-register/adjust",
    { target_balance: -1 },
    "400 El saldo objetivo debe ser un número mayor o igual a cero",
  ],
  ["POST", "/cash-register/close", {}, "400 amount_to_transfer inválido"],
  [
    "PUT",
    "/cash-register/base",
    { base_amount: 1 },
    "400 El empleado no tiene caja registradora — habilita el login primero",
  ],
])("%s :id%s with %j is refused", async (method, path, body, refusal) => {
  expect(refusalOf(await send(`${method} /employees/${(await hire()).id}${path}`, body))).toBe(refusal)
})

test("an administrator sets the base of an employee's register, adjusts it and closes it", async () => {
  const [{ id, user_id }, wallet] = [await hire(withLogin()), await addWallet()]
  const post = async (path: string, body: object) =>
    (await send(`POST /employees/${id}/cash-register/${path}`, body)).reply.payload
  expect((await put(id, "/cash-register/base", { base_amount: 12.345 })).cash_register.base_amount).toBe(
    12.35,
  )
  expect(await post("adjust", { target_balance: 100, reason: " conteo " })).toEqual({
    cash_register: { id: expect.any(Number), balance: 100, base_amount: 12.35 },
  })
  expect((await post("adjust", { target_balance: 100 })).message).toBe("Sin cambios")
  const close = { reconcile: true, counted_amount: 90, destinationType: "wallet", destinationId: wallet }
  expect(await post("close", close)).toMatchObject({
    moved_amount: 77.65,
    difference: -10,
    new_balance: 12.35,
  })

  expect((await send(`GET /employees/${id}`)).reply.payload).toMatchObject({
    cash_balance: 12.35,
    base_amount: 12.35,
  })
  expect(await balanceOf("wallets", wallet)).toBe(77.65)
  expect((await cashLogOf({ user_id: user_id! })).slice(0, 2)).toEqual([
    "ADMIN_ADJUSTMENT 100 Ajuste manual del administrador. conteo",
    "CASH_SHORTAGE 10 Contó Ana Ruiz. Faltante detectado en cierre de caja: $10.00.",
  ])
  expect((await send(`GET /employees/${id}/cash-register/logs?limit=2.9`)).reply.payload).toHaveLength(2)
  expect((await ledgerBy(owner)).slice(0, 2)).toEqual([
    "INCOME/ADJUSTMENT 100 >cash_register Ajuste manual del administrador a caja de Luis. conteo",
    "EXPENSE/ADJUSTMENT 10 cash_register> Contó Ana Ruiz. Ajuste por faltante en Caja de Luis.",
  ])
})

test("capitals make no other username", async () => {
  const { id } = await hire({ ...withLogin(), username: "Caja1" })
  expect((await send(`GET /employees/${id}`)).reply.payload.username).toBe("caja1")
  const twin = { name: "Otro", ...withLogin(), username: "CAJA1" }
  const taken = "400 El nombre de usuario ya está en uso"
  expect(refusalOf(await send("POST /employees", twin))).toBe(taken)

  // As an older version stored it.
  await getDataSource().updateTable("employees").set({ username: "Caja1" }).where("id", "=", id).execute()
  expect(refusalOf(await send("POST /employees", twin))).toBe(taken)
  await put(id, "/credentials", { username: "Caja1", password: "nueva" })
  for (const name of ["caja1", "CAJA1", " Caja1"]) {
    expect((await authenticate(name, "nueva")).name).toBe("Luis")
  }
})

test("a new name shows wherever the drawer or its holder is named", async () => {
  const { id, user_id } = await hire({ ...withLogin(), name: "Carlos" })
  const seller = { ...owner, user_id: user_id!, full_name: "Carlos", type: "employee" } as const
  const product = await addProduct({ stock: 9 })
  await runWithHttpUser(seller, () => sell([item(product)], { payments: [cash(1000)] }))
  await send(`POST /employees/${id}/cash-register/adjust`, { target_balance: 5000 })
  await put(id, "", { name: "Carlos Pérez" })

  const read = async (path: string) => (await send(`GET ${path}` as `GET /${string}`)).reply.payload
  const wallet = await addWallet()
  const lists = {
    closing: (await read("/pos-data/transfer-destinations")).destinations.users,
    moving: (await read(`/accounts/transfer-destinations?sourceType=wallet&sourceId=${wallet}`)).destinations,
    drawers: (await read("/treasury/accounts")).cashRegisters,
    movements: await read("/treasury/movements"),
    cashiers: (await read(`/dashboard/today-by-cashier?date=${businessToday()}`)).cashiers,
  }
  for (const [list, rows] of Object.entries(lists)) {
    const names = rows.flatMap(Object.values).filter((value: unknown) => `${value}`.startsWith("Carlos"))
    expect(names, list).toEqual(["Carlos Pérez"])
  }
  const transfer = { sourceType: "wallet", sourceId: await addWallet(500), destinationType: "user" }
  const { reply } = await send("POST /accounts/transfer", {
    ...transfer,
    destinationId: user_id,
    amount: 500,
  })
  expect(reply.payload.message).toContain("a Carlos Pérez")
})

test("the least role is the factory's, whatever the shop calls it now", async () => {
  const permissions = ["canAccessPOS", "canAccessSalesReport"]
  await send(`PUT /roles/${roles.Vendedor}`, { name: "Mesero", permissions })
  await send("POST /roles", { name: "vendedor", permissions: ["canAccessBanks"] })
  expect((await hire(withLogin())).role_id).toBe(roles.Vendedor)
  const { id } = await hire()
  await put(id, "/credentials", withLogin())
  expect((await put(id, "/toggle-login", { enabled: true })).role_id).toBe(roles.Vendedor)
})

describe("who manages the staff without being the owner", () => {
  test("sets no register to another balance, neither the own one nor a colleague's", async () => {
    const { claims, employeeId } = await addStaff("Jefa", [...PERMISSION_KEYS])
    for (const id of [employeeId, (await hire(withLogin())).id]) {
      const adjusted = await send(`POST /employees/${id}/cash-register/adjust`, { target_balance: 1 }, claims)
      expect(refusalOf(adjusted)).toBe("403 Solo el propietario puede ajustar el saldo de la caja")
    }
  })

  test("gains no key by it", async () => {
    const { claims, employeeId } = await addStaff("Gerente", [
      "canAccessEmployees",
      "canAccessPOS",
      "canAccessSalesReport",
    ])
    const [superior, seller] = [await hire({ role_id: roles.Administrador }), await hire(withLogin())]
    const [former, formerSeller] = [await hire({ role_id: roles.Administrador }), await hire(withLogin())]
    for (const { id } of [former, formerSeller]) await put(id, "/archive")
    const signedIn = await hire({ ...withLogin(), role_id: roles.Administrador })
    const withdrawn = await hire({ ...withLogin(), role_id: roles.Administrador })
    for (const { id } of [withdrawn, seller]) await put(id, "/toggle-login", { enabled: false })
    const attempts = [
      [`PUT /employees/${withdrawn.id}/toggle-login`, { enabled: true }],
      [`PUT /employees/${superior.id}`, { name: "Luisa", role_id: roles.Vendedor }],
      [`PUT /employees/${former.id}/restore`, {}],
      [`PUT /employees/${superior.id}/archive`, {}],
      [`PUT /employees/${signedIn.id}/toggle-login`, { enabled: false }],
      ["POST /employees", { name: "Títere", ...withLogin(), role_id: roles.Cajero }],
      [`PUT /employees/${employeeId}`, { name: "Gerente", role_id: roles.Administrador }],
      // Without a role an employee holds the default keys, which are more.
      [`PUT /employees/${seller.id}`, { name: "Luis", role_id: null }],
      [`PUT /employees/${superior.id}/credentials`, { username: "mio", password: "mia" }],
      [`PUT /employees/${seller.id}/cash-visibility`, { can_view_cash: true }],
    ] as const
    for (const [signature, body] of attempts) {
      expect(refusalOf(await send(signature, body, claims)), signature).toBe("403 Sin permisos")
    }
    const allowed = [
      [`PUT /employees/${seller.id}/toggle-login`, { enabled: true }],
      [`PUT /employees/${formerSeller.id}/restore`, {}],
      [`PUT /employees/${(await hire()).id}`, { name: "Luis", role_id: roles.Vendedor }],
      ["POST /employees", { name: "Nuevo", ...withLogin() }],
      [`PUT /employees/${seller.id}/credentials`, { password: "nueva" }],
      [`PUT /employees/${superior.id}`, { name: "Luisa", role_id: roles.Administrador }],
    ] as const
    for (const [signature, body] of allowed) {
      expect((await send(signature, body, claims)).reply.success, signature).toBe(true)
    }
  })
})
