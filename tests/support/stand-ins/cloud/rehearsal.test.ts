/*
 * Runs the rehearsed assistant as the owner of a small shop through a sale, a transfer and a
 * purchase. Each round asks, confirms and confirms again, and the final reads show that each
 * action was done once.
 */
import { beforeAll, expect, test } from "vitest"
import { type AiCard, parseCard } from "../../../../renderer/assistant/cards/ai-card.ts"
import { useTestDatabase } from "../../database.ts"
import { addBank, addCustomer, addWallet } from "../../fixtures/shop.ts"
import { addShopPeople } from "../../fixtures/shop-people.ts"
import { callerAt } from "./caller.ts"
import { startCloud } from "./cloud.ts"
import { rehearseAssistant } from "./rehearsal.ts"

useTestDatabase()
beforeAll(addShopPeople)

test("the assistant does what it prepared once the owner says so, and only then", async () => {
  const owner = callerAt(await startCloud(), "owner")
  await Promise.all([
    addCustomer(),
    addBank(),
    addWallet(80_000),
    owner("POST /suppliers", { legal_name: "Alpina" }),
  ])
  const prices = [{ sale_price: 2000, profit: 1000, margin: 50 }]
  // Simple and priced, since the rehearsal passes over other products.
  await owner("POST /inventory", { name: "Café", cost: 1000, stock: 9, product_type: "SIMPLE", prices })

  const answer = rehearseAssistant()
  /** The card must be one that the window would show. */
  const say = async (question: string, hasFiles = false) =>
    parseCard((await answer(owner, question, hasFiles)).card) as AiCard
  // The files alone lead to the purchase, so its question can be empty.
  for (const [question, hasFiles, done] of [
    ["Véndele dos cafés a Marta", false, "sale_created"],
    ["Pasa 50 mil al banco", false, "treasury_done"],
    ["", true, "purchase_created"],
  ] as const) {
    expect(await say(question, hasFiles)).toMatchObject({ status: "pending" })
    expect(await say("sí, hazlo")).toMatchObject({ kind: done })
    // The first yes used up the action, so this one gets the summary, which has no card.
    expect(await say("sí")).toBeUndefined()
  }
  // Two coffees at 2,000 make 4,000; below, ten at a cost of 1,000 plus 19 % make 11,900.
  expect(await owner("GET /sales")).toMatchObject([{ total: 4000, customerName: "Marta Gil" }])
  expect(await owner("GET /banks")).toMatchObject([{ balance: 50_000 }])
  expect(await owner("GET /purchases")).toMatchObject([{ supplier_name: "Alpina", total: 11_900 }])
})
