import { isCloudService } from "../http/base-url.ts"
import { onSessionEnd } from "../http/force-logout.ts"
import { getKnownProfile } from "../profile/profile.ts"
import { listStored, readStored, removeStored, writeStored } from "../window-storage.ts"

const KEPT_FOR_MS = 24 * 60 * 60 * 1000

interface Kept<Work> {
  owner: string
  at: number
  work: Work
}

/**
 * Names the person and the shop. After an import other people and products have the same ids, so the moment stands
 * here in which the business was created. The cloud service may have the same business, with other ids.
 */
function whoWorks(): string | undefined {
  const { companyProfile, userProfile } = getKnownProfile()
  if (!userProfile) return undefined
  const business = companyProfile?.primary
  const place = isCloudService() ? `cloud ${business?.id} ` : ""
  return `${place}${business?.created_at} ${userProfile.type} ${userProfile.id}`
}

/**
 * When a session ends by itself, the server's address changes or an owner steps into a branch, the windows close. What
 * this one has in hand is kept for its person and business: anybody else who signs in finds an empty window.
 * `hold` gives nothing where there is nothing to keep. The function that this gives takes up what was kept, once.
 * With `whenClosed` a window that its person closes is kept as well, if it answers yes.
 */
export function keepWork<Work>(
  kind: string,
  hold: () => Work | undefined,
  { whenClosed = () => false }: { whenClosed?: () => boolean } = {},
) {
  const prefix = `kept-${kind}:`
  const ownKey = prefix + crypto.randomUUID()

  const keep = () => {
    const owner = whoWorks()
    const work = hold()
    if (owner && work)
      writeStored(ownKey, JSON.stringify({ owner, at: Date.now(), work } satisfies Kept<Work>))
  }
  onSessionEnd(keep)
  window.api?.config.onServerLeft(keep)
  window.addEventListener("pagehide", () => whenClosed() && keep())

  return (): Work | undefined => {
    const owner = whoWorks()
    if (!owner) return
    for (const key of listStored(prefix)) {
      // Version 1.0.0 kept a cart under these names.
      const { cashier, sale, ...stored } = JSON.parse(readStored(key)!)
      const kept: Kept<Work> = { owner: cashier, work: sale, ...stored }
      const isOld = Date.now() - kept.at > KEPT_FOR_MS
      if (isOld || kept.owner === owner) removeStored(key)
      // Each window takes one up.
      if (!isOld && kept.owner === owner) return kept.work
    }
  }
}
