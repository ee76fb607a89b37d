/*
 * Plays the first days of a shop twice over the real windows, once with the opening change
 * declared when the wallet is made and once with it recognised at the first closing. Both paths
 * sell the same goods, close the till, and must arrive at the same total; a second closing then
 * comes out short. Office steps go through one window and selling and counting through the till
 * window, and each step builds on the balances left by the one before. The books are audited at
 * the end against the shop's own database.
 */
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
import { becomeServer, registerOwner } from "../../support/drivers/first-start.ts"
import { dialogCloses, dismissMessageBox } from "../../support/drivers/keyboard.ts"

// An owner who sells and counts alone opens with $ 300.000 of change. He looks for a place to say so, and counts in the
// evening whatever lies in the drawer: his money must not grow by that.

const HERNAN = {
  ...{ business: "La Esquina", name: "Hernán", lastname: "Gil" },
  ...{ email: "hernan@esquina.example", password: "Esquina-2026" },
}

/**
 * Each case needs a shop of its own, because it makes the server and registers the owner from
 * scratch.
 */
const shops = {
  morning: useApplication({ boot: true, mode: null }),
  evening: useApplication({ boot: true, mode: null }),
}

/**
 * Fills in the form but leaves it open: what follows depends on the wallet's name, so the caller
 * presses the final button itself.
 */
async function makeWallet(page: Page, name: string, balance: string) {
  await click(page, "Registrar primera billetera")
  await write(page, "Nombre de la billetera", name)
  await write(page, "Saldo inicial", balance)
}

// The literal types kept by "as const" are what lets the first column index the shops.
test.each([
  ["morning", "Cajón de la tienda"],
  ["evening", "Plata del negocio"],
] as const)("change in the drawer is asked for in the %s, and counted once", async (asked, name) => {
  const shop = shops[asked]
  const follow = followIn(shop)
  await becomeServer(shop)
  const page = await registerOwner(shop, HERNAN)
  await click(page, "Tesorería")
  await click(page, "Billeteras")
  await makeWallet(page, name, "300000")
  // The morning wallet is named like a drawer, which brings up the question; accepting it
  // registers the 300.000 as change instead of as an ordinary wallet.
  if (asked === "morning") {
    await readQuestion(page, "¿Es el cajón donde cobras?")
    await click(page, "Registrar sencillo")
    await click(page, "Guardar")
  } else await click(page, "Registrar billetera")
  await dialogCloses(page)

  await click(page, "Inicio")
  await click(page, "Abrir P.O.S")
  const till = await shop.window("/pos")
  await follow(till)
  await makeFirst(page)
  await write(page, "Nombre del producto", "Panela")
  await write(page, "Precio", "3200")
  await click(page, "Crear producto")
  await dialogCloses(page)
  await click(till, "Panela")
  // Ten at 3.200 make 32.000, the amount by which the shop's money may grow.
  await write(till, "Cantidad", "10")
  await click(till, "Agregar")
  await click(till, "Registrar")
  await click(till, "Cobrar Pedido")
  await click(till, "Procesar Pago")
  await read(till, /(Pago procesado exitosamente)/)
  await click(till, "Close")

  await click(till, "Cierre de Caja")
  if (asked === "morning") {
    // He takes it home, and is told what that is called.
    await read(till, /Crea una billetera, como «(Plata en la casa)»/)
    await click(till, "Nueva billetera")
    await click(till, "Registrar billetera")
    await find(till, "Plata en la casa")
  }
  await click(till, "Conciliar caja")
  if (asked === "evening") {
    await click(till, "Selecciona un destino")
    await click(till, name)
  }
  // Both cases type 300.000 + 32.000 = 332.000. In the morning case the change is already known,
  // so the field asks for the count; in the evening case it asks for what is handed over, and the
  // change has to be told apart by the question that follows.
  await write(till, asked === "morning" ? "Efectivo real contado" : "Efectivo que entregas", "332000")
  if (asked === "evening") {
    await readQuestion(till, "¿Contaste también el sencillo?")
    await click(till, "Sí, es sencillo")
    // The wallet that holds just as much is proposed.
    await click(till, "Guardar")
  }
  await click(till, "Confirmar cierre")
  await answer(till, "Sí")
  // Had the change been counted as takings, this would say 332.000.
  expect(await dismissMessageBox(till)).toMatch(/Movido: \$\s32\.000/)
  await dialogCloses(till)

  await click(page, "Tesorería")
  await click(page, "Resumen")
  // 300.000 of change plus 32.000 sold; counting the drawer twice would give 632.000.
  expect(await read(page, /Total en el negocio\s+\$\s([\d.]+)/)).toBe("332.000")
  await click(till, "$ 300.000")
  await read(till, /(Sencillo que se queda en el cajón: \$\s300\.000)/)

  // The next evening there is less, and nobody above him to tell.
  await till.keyboard.press("Escape")
  await click(till, "Cierre de Caja")
  await click(till, "Conciliar caja")
  await click(till, "Selecciona un destino")
  await click(till, asked === "morning" ? "Plata en la casa" : name)
  // Nothing was sold since, so the drawer should hold its 300.000: 227.000 leaves 73.000 missing.
  // The field now has the same label in both cases, since the change is known in both.
  await write(till, "Efectivo real contado", "227000")
  await readQuestion(till, "Hay menos que el fondo fijo")
  await click(till, "en la caja")
  await read(till, /(Faltante de \$\s73\.000)/)
  await click(till, "Confirmar cierre")
  await answer(till, "Sí")
  expect(await dismissMessageBox(till)).toMatch(/Saldo final: \$\s227\.000/)
  await dialogCloses(till)

  // The audit reads the database named in the environment, so this has to point at the case's shop
  // first. Closing the connection afterwards keeps it from being carried over to the other shop.
  vi.stubEnv("DATABASE_URL", readEnvDatabaseUrl(shop.folder)!)
  expect(await auditBooks()).toEqual({})
  await closeDataSource()
})
