import { describe, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const call = await startRestServer()

const create = (body: object) => call("POST /roles", { as: OWNER, body: { permissions: [], ...body } })
const systemRole = async (name: string) =>
  (await getDataSource().selectFrom("roles").select("id").where("name", "=", name).executeTakeFirstOrThrow())
    .id

test("a role is created, listed with those who hold it, rewritten and deleted", async () => {
  const body = {
    name: "  Bodega ",
    color: "#3b82f6",
    icon: "",
    permissions: ["canAccessPOS", "canAccessPOS"],
  }
  const created = await call("POST /roles", { as: OWNER, body })
  const { id } = created.reply.payload
  const role = {
    id,
    name: "Bodega",
    color: "#3b82f6",
    icon: null,
    is_system: false,
    is_editable: true,
    is_default: false,
  }
  expect(created).toMatchObject({
    status: 201,
    reply: { payload: { ...role, permissions: ["canAccessPOS"] } },
  })

  const { employeeId } = await addStaff("Luz", [])
  const employee = getDataSource().updateTable("employees").where("id", "=", employeeId)
  await employee.set({ role_id: id }).execute()
  const count = async () => {
    const { reply } = await call("GET /roles", { as: OWNER })
    return reply.payload.find((listed: { id: number }) => listed.id === id)?.employee_count
  }
  expect(await count()).toBe(1)
  await employee.set({ is_archived: true }).execute()
  expect(await count()).toBe(0)

  // Its own name in another spelling is no other role's.
  const rewrite = { name: "BODEGA", permissions: ["canAccessInventory"] }
  const { reply } = await call(`PUT /roles/${id}`, { as: OWNER, body: rewrite })
  expect(reply.payload).toEqual({ ...role, ...rewrite, color: null })

  expect((await call(`DELETE /roles/${id}`, { as: OWNER })).reply.payload).toEqual({ id })
  expect(await count()).toBeUndefined()
  expect(await employee.returning("role_id").set({ name: "Luz" }).executeTakeFirst()).toEqual({
    role_id: null,
  })
})

test("the roles of the installation come first", async () => {
  await create({ name: "Ayudante" })
  const { reply } = await call("GET /roles", { as: OWNER })
  const names = reply.payload.map(({ name }: { name: string }) => name)
  expect(names.slice(0, 4)).toEqual(["Administrador", "Cajero", "Vendedor", "Ayudante"])
})

test.each([
  [{ name: "  ", permissions: "canAccessPOS" }, 422, "El nombre del rol es obligatorio."],
  [{ name: 7 }, 422, "El nombre del rol es obligatorio."],
  [{ name: "x".repeat(61) }, 422, "El nombre no puede superar 60 caracteres."],
  [{ name: "Caja", permissions: "canAccessPOS" }, 422, "El campo permissions debe ser un arreglo."],
  [{ name: "Caja", permissions: ["canAccessPOS", 1] }, 422, "Permiso inválido: 1"],
  [{ name: "Caja", permissions: ["canaccesspos"] }, 422, "Permiso inválido: canaccesspos"],
  [{ name: " cajero " }, 409, "Ya existe un rol con ese nombre."],
])("%o is refused", async (body, status, error) => {
  expect(await create(body)).toMatchObject({ status, reply: { success: false, error } })
})

describe("what a system role allows", () => {
  test.each([
    ["PUT", "Administrador", "Este rol no se puede editar."],
    ["DELETE", "Administrador", "Este rol no se puede eliminar."],
    ["DELETE", "Vendedor", "No se puede eliminar un rol del sistema."],
  ])("%s of %s is refused", async (method, name, error) => {
    const refused = await call(`${method} /roles/${await systemRole(name)}`, { as: OWNER, body: {} })
    expect(refused).toMatchObject({ status: 422, reply: { error } })
  })

  test("Cajero takes another name and other keys, and stays a system role", async () => {
    const body = { name: "Caja 1", permissions: [] }
    const { reply } = await call(`PUT /roles/${await systemRole("Cajero")}`, { as: OWNER, body })
    expect(reply.payload).toMatchObject({ ...body, is_system: true, is_editable: true })
  })
})

test.each([
  ["0", 400, "Identificador de rol inválido."],
  ["abc", 400, "Identificador de rol inválido."],
  ["999", 404, "Rol no encontrado."],
])("a change of role %s is refused", async (id, status, error) => {
  for (const method of ["PUT", "DELETE"]) {
    const body = { name: "Otro", permissions: [] }
    expect(await call(`${method} /roles/${id}`, { as: OWNER, body })).toMatchObject({
      status,
      reply: { error },
    })
  }
})

test("one name asked for by two at once goes to one of them", async () => {
  const replies = await Promise.all([create({ name: "Domicilios" }), create({ name: "domicilios" })])
  expect(replies.map(({ status }) => status).sort()).toEqual([201, 409])
})

test("a changed role takes effect on the next request, under the same token", async () => {
  const { claims, roleId } = await addStaff("Iván", ["canAccessPOS"])
  const permissions = async () =>
    (await call("GET /auth/profile", { as: claims })).reply.payload.user_profile.permissions
  expect(await permissions()).toEqual(["canAccessPOS"])
  const body = { name: "Rol de Iván", permissions: ["canAccessBanks"] }
  await call(`PUT /roles/${roleId}`, { as: OWNER, body })
  expect(await permissions()).toEqual(["canAccessBanks"])
})
