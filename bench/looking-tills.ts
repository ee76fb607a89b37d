import { setTimeout as wait } from "node:timers/promises"
import { readShopVersions } from "../main/catalogue/till-data/shop-versions.ts"
import { listPosItems, listPosStock } from "../main/catalogue/till-data/till-catalogue.ts"
import { listPosCustomers } from "../main/catalogue/till-data/till-data.ts"
import { envelopeInPieces } from "../main/service-access/rest/streamed-replies.ts"

/** Ten tills look every 50 seconds. Here they do ten times as often, or a turn would be over before the next look. */
const BETWEEN_LOOKS_MS = 500

/** What a till does while others sell: it asks what has changed, and hears that the stock has. */
async function lookAtShop() {
  await readShopVersions()
  await Array.fromAsync(envelopeInPieces(await listPosStock()))
}

/** What it would read without asking. */
export async function readWholeShop() {
  await Array.fromAsync(envelopeInPieces(await listPosItems()))
  await Array.fromAsync(envelopeInPieces(await listPosCustomers()))
}

/** Does some work beside ten tills that keep up with the shop. */
export async function whileTillsLook<Result>(work: () => Promise<Result>) {
  const closing = new AbortController()
  const look = async () => {
    while (!closing.signal.aborted) {
      await lookAtShop()
      await wait(BETWEEN_LOOKS_MS, undefined, closing).catch(() => {})
    }
  }
  const looking = look()
  try {
    return await work()
  } finally {
    closing.abort()
    await looking
  }
}
