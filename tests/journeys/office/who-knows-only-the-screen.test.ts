import type { ElementHandle, Page } from "puppeteer-core"
import { expect, test, vi } from "vitest"
import { closeDataSource } from "../../../main/database/data-source.ts"
import { readEnvDatabaseUrl } from "../../../main/shell/boot/env-file.ts"
import { auditBooks } from "../../support/books.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { becomeServer, type Owner, registerOwner } from "../../support/drivers/first-start.ts"
import { dialogCloses } from "../../support/drivers/keyboard.ts"

// The first day of a shop whose people were told nothing. They work by mouse, and where something is missing they go
// where the text before them sends them: one that names no way, or a way that isn't there, ends the day.

const MARCELA: Owner = {
  ...{ business: "El Laurel", name: "Marcela", lastname: "Ríos" },
  ...{ email: "marcela@laurel.example", password: "Laurel-2026" },
}

const shop = useApplication({ boot: true, mode: null })

/** What looks as if it could be clicked. */
const CONTROLS = "button, a, label, tbody tr, [role=option], [role^=menuitem], [role=listitem]"

async function find(page: Page, name: string, controls = CONTROLS): Promise<ElementHandle<HTMLElement>> {
  await page.bringToFront()
  const found = await page
    .waitForFunction(
      (controls, name) => {
        const nameOf = (control: HTMLElement) =>
          // biome-ignore lint/performance/useDomNodeTextContent: textContent would join a name and its remark
          (control.ariaLabel ?? control.innerText).replace(/\s+/g, " ").trim()
        const isInReach = (control: HTMLElement) => {
          const { x, y, width, height } = control.getBoundingClientRect()
          const onTop = document.elementFromPoint(x + width / 2, y + height / 2)
          return !control.matches(":disabled, [inert] *") && width > 0 && (!onTop || control.contains(onTop))
        }
        const named = [...document.querySelectorAll<HTMLElement>(controls)].filter(
          (control) => nameOf(control).includes(name) && isInReach(control),
        )
        return named.find((control) => nameOf(control) === name) ?? named[0]
      },
      { polling: 50 },
      controls,
      name,
    )
    .catch((cause) => {
      throw new Error(`Nothing to click says "${name}"`, { cause })
    })
  return found as ElementHandle<HTMLElement>
}

/** Once it stands still: a dialog is still moving when its first words can be read. */
const click = async (page: Page, name: string) => (await find(page, name)).asLocator().click()

/** Types into the field that has this name above it, or in it. */
async function write(page: Page, name: string, text: string): Promise<void> {
  const named = await find(page, name, "label, input")
  const field = await named.evaluateHandle((named) => (named as HTMLLabelElement).control ?? named)
  await (field as ElementHandle<HTMLElement>).asLocator().click()
  await page.keyboard.type(text)
}

/** What the screen says in place of the pattern's group. */
async function read(page: Page, pattern: RegExp): Promise<string> {
  // biome-ignore lint/performance/useDomNodeTextContent: only what is drawn can be read
  const find = async () => pattern.exec(await page.evaluate(() => document.body.innerText))?.[1]
  await expect.poll(find, { message: `the screen says ${pattern}` }).toBeTruthy()
  return (await find())!
}

/** Takes the way through the menu that the screen names: "Tesorería → Bancos". */
async function follow(page: Page, way = /(\p{Lu}\p{L}+ → \p{Lu}\p{L}+)/u): Promise<Page> {
  const [group, entry] = (await read(page, way)).split(" → ")
  const dashboard = await shop.window("/dashboard")
  if (!(await dashboard.$(`.rail-row[aria-expanded=true]::-p-text(${group})`))) await click(dashboard, group!)
  if (entry) await click(dashboard, entry)
  return dashboard
}

/** An empty list says which button makes its first entry. */
const makeFirst = async (page: Page) => click(page, await read(page, /con el botón "(.+?)"/))

const answer = async (page: Page, button: "OK" | "Sí") =>
  (await page.waitForSelector(`::-p-aria(${button}[role="button"])`))!.click()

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
  await click(page, "Crear producto")
  await dialogCloses(page)
})

test("the first purchase says where suppliers are made, what its products lack, and where money comes from", async () => {
  await click(await shop.window("/dashboard"), "Ingresar compra")
  const purchase = await shop.window("/purchase")
  const page = await follow(purchase)
  await makeFirst(page)
  await write(page, "Razón social", "Trapiche La Unión")
  await click(page, "Crear")
  await dialogCloses(page)
  await click(purchase, "Trapiche La Unión")

  await write(purchase, "Buscar producto", "panela")
  const use = await read(purchase, /«(.+?)»/)
  await click(page, "Catálogos")
  await click(page, "Productos")
  await click(page, "Panela")
  await click(page, use)
  await read(page, /(La venta está apagada)/)
  await click(page, "Disponible para venta")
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
  await follow(unsent, /Créalas en (\p{Lu}\p{L}+)/u)
  await click(page, "Crear primera empresa")
  await write(page, "Nombre", "Yerson (moto)")
  await click(page, "Crear empresa")
  await dialogCloses(page)
  // The window that was open offers it. She closes it all the same, and finds the sale again.
  await find(unsent, "Yerson (moto)")
  await unsent.keyboard.press("Escape")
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
  await click(login, "Usar otra cuenta")
  await write(login, "Usuario", "lucia")
  await write(login, "Contraseña", "clave-de-lucia")
  await click(login, "Ingresar")

  const till = await shop.window("/pos")
  await sell(till, 5)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  // She hears only now that it is to be on credit.
  const list = await read(till, /edita el pedido en (\p{L}+)/u)
  await click(till, "Cancelar")
  await click(till, list)
  await click(till, "PED-")
  await click(till, "Editar")
  await click(till, "Seleccionar cliente")
  await click(till, "Nuevo")
  await write(till, "Nombre", "Hernán Mejía")
  await click(till, "Crear cliente")
  await click(till, "Actualizar Pedido")
  await read(till, /(exitosamente)/)
  await click(till, "Close")
  await click(till, list)
  await click(till, "Cobrar")
  await click(till, "Crédito")
  await charge(till, "Registrar Crédito", /(Hernán Mejía queda debiendo)/)
  await sell(till, 10)
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  await charge(till, "Procesar Pago")

  // Besides $ 32.000 of the day she has $ 50.000 of change in the drawer.
  await click(till, "Cierre de Caja")
  await click(till, "Conciliar caja")
  await read(till, /(sin el sencillo)/)
  await write(till, "Efectivo real contado", "32000")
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
