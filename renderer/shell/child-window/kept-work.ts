import { isCloudService } from "../http/base-url.ts"
import { onSessionEnd } from "../http/force-logout.ts"
import { getKnownProfile } from "../profile/profile.ts"
import { listStored, readStored, removeStored, writeStored } from "../window-storage.ts"

const KEPT_FOR_MS = 24 * 60 * 60 * 1000
const KEEP_EVERY_MS = 500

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

const prefixOf = (kind: string) => `kept-${kind}:`

/** Whether anything is there that may turn out to be this person's. */
export const isAnyKept = (kind: string) => listStored(prefixOf(kind)).length > 0

/** What other windows still work on: their `onChange` keeps it, and it is not there to be taken up. */
export const keptByOthers = async () =>
  ((await navigator.locks.query()).held ?? []).flatMap(({ name }) => name ?? [])

/**
 * When a session ends, the server's address changes or an owner steps into a branch, the windows close. What this one has
 * in hand is kept for its person and business: anybody else who signs in finds an empty window.
 * `hold` gives nothing where there is nothing to keep. The function that this gives takes up what was kept, once, and
 * leaves what isn't wanted for another window.
 * With `whenClosed` a window that its person closes is kept as well, if it answers yes. With `onChange`, which calls back
 * at each change of the work, nothing is lost either when the machine goes out. It waits no moment with an urgent change.
 */
export function keepWork<Work>(
  kind: string,
  hold: () => Work | undefined,
  {
    whenClosed = () => false,
    onChange,
  }: { whenClosed?: () => boolean; onChange?: (listen: (isUrgent: boolean) => void) => unknown } = {},
) {
  const prefix = prefixOf(kind)
  const ownKey = prefix + crypto.randomUUID()

  const keep = () => {
    const owner = whoWorks()
    const work = hold()
    if (!work) removeStored(ownKey)
    else if (owner) writeStored(ownKey, JSON.stringify({ owner, at: Date.now(), work } satisfies Kept<Work>))
  }
  let isOver = false
  const keepAtEnd = () => {
    keep()
    isOver = true
  }
  onSessionEnd(keepAtEnd)
  window.api?.config.onServerLeft(keepAtEnd)
  window.addEventListener("pagehide", () => {
    if (whenClosed()) keep()
    else if (onChange && !isOver) removeStored(ownKey)
  })
  if (onChange) {
    // The browser lets go of it when the window is gone, however it went.
    void navigator.locks.request(ownKey, () => new Promise(() => {}))
    let isWaiting = false
    onChange((isUrgent) => {
      if (isUrgent) return keep()
      if (isWaiting) return
      isWaiting = true
      setTimeout(() => {
        isWaiting = false
        keep()
      }, KEEP_EVERY_MS)
    })
  }

  return (inWork: readonly string[] = [], isWanted = (_: Work) => true): Work | undefined => {
    const owner = whoWorks()
    if (!owner) return
    for (const key of listStored(prefix)) {
      if (inWork.includes(key)) continue
      // Version 1.0.0 kept a cart under these names.
      const { cashier, sale, ...stored } = JSON.parse(readStored(key)!)
      const kept: Kept<Work> = { owner: cashier, work: sale, ...stored }
      const isOld = Date.now() - kept.at > KEPT_FOR_MS
      const isTaken = !isOld && kept.owner === owner && isWanted(kept.work)
      if (isOld || isTaken) removeStored(key)
      // Each window takes one up.
      if (isTaken) return kept.work
    }
  }
}
