import { globSync, readFileSync } from "node:fs"
import { join } from "node:path"
import type { HTTPRequest, Page } from "puppeteer-core"
import { describe, expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { dismissMessageBox } from "../../support/drivers/keyboard.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import type { Signature } from "../../support/stand-ins/cloud/request.ts"

// Somebody has a form open while others change all the rest of its record, types into one field and saves.

useTestDatabase()
const cloud = await startCloud()
const shop = useApplication()
const office = useApplication({ cloud })

type Body = Record<string, unknown>

interface EditedRecord {
  /** Its first state; without one the record is there already. `:id` is then 1. */
  make?: [Signature, Body]
  read: Signature
  /** All that the form holds, but for what is typed. */
  others: [Signature, Body]
  /** Where the form is, and what to press there. */
  at: [route: string, ...press: string[]]
  /** By the name of its field. */
  typed: Body
  /** What that becomes in the record. */
  becomes?: Body
  /** The save ends with a message box. */
  isTold?: boolean
}

const button = (name: string) => `::-p-aria(${name}[role="button"])`

/** By the file of the form. */
const LOCAL: Record<string, EditedRecord> = {
  "purchases/carriers/carrier-form.tsx": {
    make: [
      "POST /carriers",
      { name: "Rápido", identification: "1", phone: "310", email: "a@b.co", notes: "Martes" },
    ],
    read: "GET /carriers/:id",
    others: [
      "PUT /carriers/:id",
      { name: "Veloz", identification: "2", phone: "310", email: "c@d.co", notes: "Jueves" },
    ],
    at: ["/dashboard/carriers", button("Editar transportista")],
    typed: { phone: "311" },
  },
  "settings/pos/customer-points-card.tsx": {
    read: "GET /app-settings/customer-points",
    others: ["PUT /app-settings/customer-points", { enabled: true, pesoBase: 2000, perBase: 1 }],
    at: ["/dashboard/settings?tab=pos"],
    typed: { perBase: 3 },
  },
}

const CLOUD: Record<string, EditedRecord> = {}

async function replaceText(page: Page, name: string, text: string) {
  const field = await page.waitForSelector(`[name="${name}"]:enabled`)
  await field!.focus()
  await page.keyboard.press("a", { commands: ["SelectAll"] })
  await page.keyboard.sendCharacter(text)
  return field!
}

describe.each([
  ["the shop's server", shop, shop, LOCAL],
  ["the cloud", office, cloud, CLOUD],
])("at %s", (_where, application, server, forms) => {
  const colleague = callerAt(
    {
      get url() {
        return server.url
      },
    },
    "owner",
  )

  test.each(Object.entries(forms))("%s saves what was typed, and nothing else", async (_file, form) => {
    const { make, others, at, typed, becomes = typed, isTold } = form
    const id = make ? (await colleague<{ id: number }>(...make)).id : 1
    const withId = (signature: Signature) => signature.replace(":id", String(id)) as Signature
    const stored = async (): Promise<Body> => {
      const found = await colleague<Body | Body[]>(withId(form.read))
      return Array.isArray(found) ? found.find((each) => each.id === id)! : found
    }
    const [route, ...steps] = at
    const page = await application.goTo(route.replace(":id", String(id)))
    for (const step of steps) await page.locator(step).click()
    const [[name, text]] = Object.entries(typed) as [[string, unknown]]
    await page.waitForSelector(`[name="${name}"]`)

    const before = await stored()
    await colleague(withId(others[0]), others[1])
    const theirs = await stored()
    for (const field of Object.keys(others[1]).filter((field) => !(field in becomes)))
      expect(theirs[field], field).not.toEqual(before[field])

    let sent: Body = {}
    const note = (request: HTTPRequest) => {
      if (["PUT", "PATCH"].includes(request.method())) sent = JSON.parse(request.postData() ?? "{}")
    }
    page.on("request", note)
    const field = await replaceText(page, name, String(text))
    await field.evaluate((field) =>
      field.closest("form")!.querySelector<HTMLElement>("[type=submit]")!.click(),
    )
    const [[kept, value]] = Object.entries(becomes) as [[string, unknown]]
    await expect.poll(async () => (await stored())[kept]).toEqual(value)
    page.off("request", note)
    const { updated_at: _, ...after } = await stored()
    expect(after).toEqual({ ...after, ...theirs, ...becomes, updated_at: undefined })
    expect(Object.keys(others[1])).toEqual(expect.arrayContaining(Object.keys(sent)))
    if (isTold) await dismissMessageBox(page)
  })
})

const RENDERER = join(import.meta.dirname, "../../../renderer")
/** What makes these forms, and one that changes nothing stored but a password. */
const MAKERS = [
  "shell/forms/**",
  "settings/settings-form.tsx",
  "catalogue/groupings/grouping-form.tsx",
  "catalogue/forms/use-product-form.ts",
  "assistant/sales-agent/use-edits.ts",
  "settings/account/security-form.tsx",
]

test("every form that edits a record is tried here", () => {
  const edits =
    /<(RecordDialog|GroupingForm|SettingsForm)\b|\b(useRecordForm|useProductForm|useEdits|keepOthersChanges)\(/
  const found = globSync("**/*.{ts,tsx}", { cwd: RENDERER, exclude: MAKERS }).filter((file) =>
    edits.test(readFileSync(join(RENDERER, file), "utf8")),
  )
  expect(Object.keys({ ...LOCAL, ...CLOUD }).sort()).toEqual(found.sort())
})
