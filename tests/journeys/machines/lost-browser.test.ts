import { randomUUID } from "node:crypto"
import { once } from "node:events"
import { existsSync, rmSync, symlinkSync } from "node:fs"
import { join } from "node:path"
import { beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"

useTestDatabase()
let rice: number
beforeAll(async () => {
  rice = await addProduct({ name: "Arroz", stock: 1000, show_in_pos: true }, 1000)
})
const shop = useApplication()
const tills = [
  useApplication({ server: shop, as: "cajero" }),
  useApplication({ server: shop, as: "vendedor" }),
]

test("the server's browser dies while two tills sell: no sale fails, and its window is there again", async () => {
  let isSelling = true
  const selling = tills.map(async (till) => {
    const replies = []
    while (isSelling)
      replies.push(
        await till.ask("order:create", cart([item(rice, 1)], { client_operation_id: randomUUID() })),
      )
    return replies
  })
  await shop.loseBrowser()
  await expect.poll(shop.routes).toEqual(["/dashboard"])
  isSelling = false
  const replies = (await Promise.all(selling)).flat()
  expect(replies.filter(({ success, queued }) => !success || queued)).toEqual([])
  const { sold } = await getDataSource()
    .selectFrom("sale_invoices")
    .select(({ fn }) => fn.countAll<number>().as("sold"))
    .executeTakeFirstOrThrow()
  expect(sold).toBe(replies.length)
  expect(await auditBooks()).toEqual({})
  expect(shop.log).toContain("El navegador de las ventanas terminó de repente (SIGKILL)")
})

test("when it dies again at once, whoever starts the server's application anew gets its window", async () => {
  const back = shop.loseBrowser()
  await once(shop.run(), "close")
  await back
})

test("a till whose browser dies again at once ends", async () => {
  const [till] = tills
  await till!.loseBrowser()
  await till!.loseBrowser().catch(() => {})
  expect(await till!.ended()).toBe(0)
})

test("what a browser of another host name left behind keeps nothing closed", async () => {
  await shop.kill()
  const lock = join(shop.folder, "windows", "SingletonLock")
  rmSync(lock, { force: true })
  symlinkSync("caja-vieja-1", lock)
  await shop.start()
  expect(existsSync(join(shop.folder, "windows-2"))).toBe(false)
})
