/*
 * Walks each of sixteen visits, one person in one kind of business on one machine, through the
 * links and quick buttons of the menu. A visit signs in, opens its places one after another and
 * lets each come to rest before its text is read. Refused answers, complaints on screen and
 * accessibility barriers collect in one list, which has to be empty at the end. The variable place
 * ties the parts together: the response listener reads it to tell which page a bad answer belongs
 * to.
 */
import { setTimeout as wait } from "node:timers/promises"
import type { HTTPResponse, Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import type { BusinessMode } from "../../../common/access/profile.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { textOf } from "../../support/drivers/keyboard.ts"
import type { Person } from "../../support/fixtures/people.ts"
import { addShopPeople, tokenOf } from "../../support/fixtures/shop-people.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import profile from "../../support/stand-ins/cloud/features/profile.ts"

// Whoever signs in, in whatever kind of business: what the menu offers opens, is answered and can be read.

useTestDatabase()
const cloud = await startCloud()
beforeAll(async () => {
  await addShopPeople()
  // The shop comes first, because the cloud's samples are added for the owner that filling it
  // returns.
  const { owner } = await fillShop({ products: 30, customers: 5, tickets: 40, today: 10 })
  await cloud.addSamples(owner)
})
const MACHINES = { server: useApplication(), cloud: useApplication({ cloud }) }

/** What the buttons above the menu open. */
const WINDOWS = { "Abrir P.O.S": "/pos", "Ingresar compra": "/purchase", Comandas: "/comandas" }

interface Visit {
  on: keyof typeof MACHINES
  mode: BusinessMode
  person: Person
}

const EVERYBODY: Person[] = ["owner", "administrador", "cajero", "vendedor"]
/**
 * Four visits on the server, in retail alone, and three kinds of business times four people on the
 * cloud: 4 + 12 = 16.
 */
const VISITS: Visit[] = [
  ...EVERYBODY.map((person) => ({ on: "server" as const, mode: "retail" as const, person })),
  ...(["retail", "restaurant", "lender"] as const).flatMap((mode) =>
    EVERYBODY.map((person) => ({ on: "cloud" as const, mode, person })),
  ),
]

/**
 * The requests of each page that have no answer yet. Puppeteer's own count keeps one for ever that a reload cuts off
 * between the two notices of its answer, and such a page never comes to rest.
 */
const unanswered = new WeakMap<Page, Set<string>>()

/**
 * The set is registered before the first await, so a later call of settled finds it and opens no
 * second session.
 */
async function follow(page: Page): Promise<Set<string>> {
  const requests = new Set<string>()
  unanswered.set(page, requests)
  const session = await page.createCDPSession()
  session.on("Network.requestWillBeSent", ({ requestId }) => requests.add(requestId))
  session.on("Network.responseReceived", ({ requestId }) => requests.delete(requestId))
  session.on("Network.loadingFailed", ({ requestId }) => requests.delete(requestId))
  // The main frame has no parentId, so the right side runs and forgets what the old document still
  // waited for. A child frame has one and leaves the set alone.
  session.on("Page.frameNavigated", ({ frame }) => frame.parentId ?? requests.clear())
  await Promise.all([session.send("Network.enable"), session.send("Page.enable")])
  return requests
}

async function settled(page: Page): Promise<void> {
  const requests = unanswered.get(page) ?? (await follow(page))
  // Rest means 150 ms in a row without an open request, looked at about every 10 ms; one request
  // found open starts the count again. There is no limit here, so a request that never ends runs
  // into the test's own timeout.
  for (let restsSince = Date.now(); Date.now() - restsSince < 150; await wait(10)) {
    if (requests.size > 0) restsSince = Date.now()
  }
}

async function signIn(machine: Application, person: Person): Promise<Page> {
  await machine.ask("auth:set-token", await tokenOf(person))
  const page = await machine.window("/dashboard")
  // A change of the hash loads no new document, so the reload is what makes the page start again
  // under the new token.
  await page.evaluate(() => location.assign("#/dashboard"))
  await page.reload()
  await page.waitForSelector("nav")
  return page
}

/** Looked at once by somebody who reads with a screen reader: a page is the same in every kind of business. */
const read = new Set<string>()

test.each(VISITS)("$on, $mode: the $person opens every page that the menu offers", async (visit) => {
  const { on, mode, person } = visit
  cloud.feature(profile).posMode = mode
  const machine = MACHINES[on]
  const page = await signIn(machine, person)
  const problems: string[] = []
  let place = "/dashboard"
  const note = (response: HTTPResponse) => {
    const what = `${response.request().method()} ${new URL(response.url()).pathname}`
    if (response.status() >= 400) problems.push(`${place}: ${response.status()} ${what}`)
  }
  const look = async (shown: Page) => {
    await settled(shown)
    const text = await textOf(shown)
    const complaint = /No se pud[^.]*|[^.]*no responde|Error \d+/.exec(text)
    if (complaint) problems.push(`${place}: ${complaint[0]}`)
    // The key leaves out the kind of business, so a cloud page is examined in the first mode that
    // offers it to the owner.
    if (person !== "owner" || read.has(`${on} ${place}`)) return
    read.add(`${on} ${place}`)
    problems.push(...(await findBarriers(shown, `${on}-${mode}${place.replaceAll("/", "-")}`)))
  }

  page.on("response", note)
  await settled(page)
  const offered = await page.$$eval("nav a", (links) => links.map(({ hash }) => hash.slice(1)))
  // The loop assigns the outer place instead of declaring its own; otherwise the listener would
  // report all answers under /dashboard.
  for (place of person === "owner" ? [...offered, "/dashboard/settings"] : offered) {
    await page.evaluate((hash) => location.assign(`#${hash}`), place)
    await look(page)
  }
  for (const button of await page.$$("nav .quick button")) {
    // The button's text has to be a key of WINDOWS exactly, as there is no fallback for a new
    // button.
    place = WINDOWS[(await button.evaluate(({ textContent }) => textContent)) as keyof typeof WINDOWS]
    if (place === "/pos" && mode === "restaurant") place = "/pos-restaurant"
    await button.click()
    await look(await machine.window(place))
  }
  page.off("response", note)
  expect(problems).toEqual([])
})
