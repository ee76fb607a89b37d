import type { Page } from "puppeteer-core"
import { expect, test, vi } from "vitest"
import { closeDataSource } from "../../../main/database/data-source.ts"
import { readEnvDatabaseUrl } from "../../../main/shell/boot/env-file.ts"
import { auditBooks } from "../../support/books.ts"
import { useApplication } from "../../support/drivers/application.ts"
import {
  answer,
  click,
  find,
  followIn,
  makeFirst,
  read,
  readQuestion,
  write,
} from "../../support/drivers/by-mouse.ts"
import { becomeServer, type Owner, registerOwner } from "../../support/drivers/first-start.ts"
import { dialogCloses, scan } from "../../support/drivers/keyboard.ts"

// The first day of a shop whose people were told nothing. They work by mouse, and where something is missing they go
// where the text before them sends them: one that names no way, or a way that isn't there, ends the day.

const MARCELA: Owner = {
  ...{ business: "El Laurel", name: "Marcela", lastname: "Ríos" },
  ...{ email: "marcela@laurel.example", password: "Laurel-2026" },
}

const shop = useApplication({ boot: true, mode: null })

const follow = followIn(shop)

async function sell(till: Page, units: number) {
  await click(till, "Panela")
  await write(till, "Cantidad", String(units))
  await click(till, "Agregar")
}

async function charge(till: Page, button: string, outcome = /(Pago procesado exitosamente)/) {
  await click(till, button)
  await read(till, outcome)
  await click(till, "Close")
}

test("the empty till sends the owner to her first product", async () => {
  await becomeServer(shop)
  await click(await registerOwner(shop, MARCELA), "Abrir P.O.S")
  const page = await follow(await shop.window("/pos"))
  await makeFirst(page)
  await write(page, "Nombre del producto", "Panela")
  await write(page, "Costo unitario", "2000")
  await write(page, "Precio", "3200")
  // So far it is only sold.
  await click(page, "Disponible para compra")
  await click(page, "Crear producto")
  await dialogCloses(page)
})

test("the first purchase makes its supplier, and says what its products lack, and where money comes from", async () => {
  await click(await shop.window("/dashboard"), "Ingresar compra")
  const purchase = await shop.window("/purchase")
  await write(purchase, "Buscar proveedores", "Trapiche La Unión")
  await click(purchase, "Nuevo proveedor")
  await click(purchase, "Crear")
  await dialogCloses(purchase)
  const page = await shop.window("/dashboard")

  await write(purchase, "Buscar producto", "panela")
  const use = await read(purchase, /«(.+?)»/)
  await click(page, "Productos")
  await click(page, "Panela")
  await click(page, use)
  await click(page, "Guardar cambios")
  await dialogCloses(page)

  await click(purchase, "Panela")
  await write(purchase, "Cantidad", "100")
  await click(purchase, "Agregar a la compra")
  await click(purchase, "Guardar compra")
  await click(purchase, "Confirmar y guardar")
  await click(purchase, "Marcar como recibido")
  await write(purchase, "Persona que recibe", "Marcela")
  await click(purchase, "Confirmar recepción")
  await answer(purchase, "OK")

  await click(purchase, "Abonar")
  await click(purchase, "Seleccionar medio de pago")
  await follow(purchase)
  await click(page, "Registrar primera cuenta")
  await write(page, "Entidad bancaria", "Bancolombia")
  await write(page, "Número de cuenta", "0012345678")
  await write(page, "Saldo inicial", "500000")
  await click(page, "Registrar cuenta")
  await dialogCloses(page)
  await click(purchase, "Bancolombia")
  await click(purchase, "Abonar $ 200.000")
  await answer(purchase, "OK")
})

test("goods that the shop doesn't know are made from the supplier's invoice, and sell at their price", async () => {
  const code = "7702010001238"
  const purchase = await shop.window("/purchase")
  await click(purchase, "Nueva compra")
  await dialogCloses(purchase)
  await scan(purchase, code)
  await click(purchase, `con el código ${code}`)
  await write(purchase, "Nombre del producto", "Blanqueador")
  await write(purchase, "Costo unitario", "2850")
  await write(purchase, "Precio de venta", "3900")
  await click(purchase, "Crear producto")
  await click(purchase, "Agregar a la compra")
  await dialogCloses(purchase)
  // She scans the bottle once more, and types how many came.
  await scan(purchase, code)
  await find(purchase, "Guardar cambios")
  await purchase.keyboard.type("24")
  await click(purchase, "Guardar cambios")
  await dialogCloses(purchase)
  expect(await purchase.$eval(".till-find input", (search) => (search as HTMLInputElement).value)).toBe("")
  await click(purchase, "Guardar compra")
  await click(purchase, "Confirmar y guardar")
  await click(purchase, "Marcar como recibido")
  await write(purchase, "Persona que recibe", "Marcela")
  await click(purchase, "Confirmar recepción")
  await answer(purchase, "OK")

  const till = await shop.window("/pos")
  await scan(till, code)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  await read(till, /(\$\s3\.900)/)
  await charge(till, "Procesar Pago")
})

test("the first transfer says what its account lacks, and the first delivery where couriers are made", async () => {
  const till = await shop.window("/pos")
  await sell(till, 3)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  await click(till, "Transferencia")
  const use = await read(till, /«(.+?)»/)
  const page = await follow(till)
  await click(page, "Editar")
  await click(page, use)
  await click(page, "Guardar cambios")
  await dialogCloses(page)
  await click(till, "Seleccione un banco")
  await click(till, "Bancolombia")
  await click(till, "Procesar Pago")

  await click(till, "Ingresar información de domicilio")
  const unsent = await shop.window("/delivery-entry")
  await click(unsent, "Selecciona una empresa")
  await click(unsent, "Crear nueva empresa o domiciliario")
  await write(unsent, "Nombre", "Yerson (moto)")
  await click(unsent, "Crear empresa")
  await dialogCloses(unsent)
  // It is chosen at once. She closes the window all the same, and finds the sale again.
  await find(unsent, "Yerson (moto)")
  await click(unsent, "Cancelar")

  await click(till, "Tickets")
  await click(till, "VEN-")
  await click(till, "Registrar domicilio")
  const entry = await shop.window("/delivery-entry")
  await click(entry, "Selecciona una empresa")
  await click(entry, "Yerson (moto)")
  await write(entry, "Monto del domicilio", "4000")
  await write(entry, "Dirección de destino", "Calle 7 # 12-30")
  await write(entry, "Recibe", "Luz Marina")
  await click(entry, "Guardar")
  await answer(entry, "OK")
  await read(till, /(Domicilio · Yerson)/)
})

test("the first employee gets the role that takes money, sells on credit and for cash, and hands over what she counts", async () => {
  const page = await shop.window("/dashboard")
  await click(page, "Terceros")
  await click(page, "Empleados")
  await makeFirst(page)
  await write(page, "Nombre completo", "Lucía Paz")
  await click(page, "Acceso al sistema")
  await write(page, "Usuario", "lucia")
  await write(page, "Contraseña", "clave-de-lucia")
  const role = await read(page, /Para que cobre, elige (.+?)\./)
  await click(page, "Sin rol")
  await click(page, role)
  await click(page, "Crear")
  await dialogCloses(page)
  await click(page, "Marcela Ríos")
  await click(page, "Cerrar sesión")
  const login = await shop.window("/login")
  await write(login, "Usuario", "lucia")
  await write(login, "Contraseña", "clave-de-lucia")
  await click(login, "Ingresar")

  const till = await shop.window("/pos")
  await sell(till, 5)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  // She hears only now that it is to be on credit.
  await read(till, /(Elige el cliente)/)
  await click(till, "Crédito")
  await write(till, "Buscar clientes", "Hernán Mejía")
  await click(till, "Nuevo")
  await click(till, "Crear cliente")
  await charge(till, "Registrar Crédito", /(Hernán Mejía queda debiendo)/)
  await sell(till, 10)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  await charge(till, "Procesar Pago")

  // Besides $ 32.000 of the day she has $ 50.000 of change in the drawer.
  await click(till, "Cierre de Caja")
  await click(till, "Conciliar caja")
  await write(till, "Efectivo que entregas", "82000")
  await readQuestion(till, "¿Contaste también el sencillo?")
  await click(till, "Sí, es sencillo")
  await click(till, "Selecciona un destino")
  await click(till, "Marcela Ríos")
  await click(till, "Confirmar cierre")
  await answer(till, "Sí")
  await answer(till, "OK")
  await dialogCloses(till)

  vi.stubEnv("DATABASE_URL", readEnvDatabaseUrl(shop.folder)!)
  expect(await auditBooks()).toEqual({})
  await closeDataSource()
})
