import { useEffect } from "react"
import { useWindowParameters } from "../shell/child-window/window-parameters.ts"
import { isCloudService } from "../shell/http/base-url.ts"
import { onSessionEnd } from "../shell/http/force-logout.ts"
import { getKnownProfile, useProfile } from "../shell/profile/profile.ts"
import { listStored, readStored, removeStored, writeStored } from "../shell/window-storage.ts"
import { type Sale, usePOSStore } from "./pos-store.ts"

// When a session ends by itself, the server's address changes or an owner steps into a branch, the sale in hand is kept
// for its cashier and its business. Anybody else who signs in finds an empty cart.

const PREFIX = "kept-sale:"
const KEPT_FOR_MS = 24 * 60 * 60 * 1000
const ownKey = PREFIX + crypto.randomUUID()

interface KeptSale {
  cashier: string
  at: number
  sale: Sale
}

/**
 * Names the cashier and the shop. After an import other people and products have the same ids, so the moment stands
 * here in which the business was created. The cloud service may have the same business, with other ids.
 */
function whoWorks(): string | undefined {
  const { companyProfile, userProfile } = getKnownProfile()
  if (!userProfile) return undefined
  const business = companyProfile?.primary
  const place = isCloudService() ? `cloud ${business?.id} ` : ""
  return `${place}${business?.created_at} ${userProfile.type} ${userProfile.id}`
}

function keep() {
  const cashier = whoWorks()
  const { cart, total, customer, editingTicket, isEditMode, agentOrder } = usePOSStore.getState()
  if (!cashier || cart.length === 0) return
  const sale = { cart, total, customer, editingTicket, isEditMode, agentOrder }
  writeStored(ownKey, JSON.stringify({ cashier, at: Date.now(), sale } satisfies KeptSale))
}

onSessionEnd(keep)
window.api?.config.onServerLeft(keep)

function takeUp(cashier: string) {
  for (const key of listStored(PREFIX)) {
    const kept: KeptSale = JSON.parse(readStored(key)!)
    const isOld = Date.now() - kept.at > KEPT_FOR_MS
    if (isOld || kept.cashier === cashier) removeStored(key)
    // Each till takes one up.
    if (!isOld && kept.cashier === cashier) return usePOSStore.setState(kept.sale)
  }
}

/** Gives a till the sale that its cashier had in hand when the session ended, unless it was opened for another one. */
export function useKeptSale() {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  const { id } = useWindowParameters()
  const isTaken = Boolean(id("editTicket") ?? id("agentOrder"))
  useEffect(() => {
    const cashier = whoWorks()
    if (isKnown && cashier && !isTaken && usePOSStore.getState().cart.length === 0) takeUp(cashier)
  }, [isKnown, isTaken])
}
