/*
 * Talks to the sales-bot endpoints about follow-up greetings. The availability check and the last
 * greetings are read through React Query, for the button's state and the time shown with it.
 * Drafting and recording are plain calls, which the composer makes in its own order, refreshing
 * the last greetings afterwards.
 */
import { useQuery } from "@tanstack/react-query"
import type {
  FollowUpAvailability,
  FollowUpDraft,
  FollowUpRecord,
  LastFollowUp,
} from "../../../../common/integrations/follow-ups.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { useAgentOrdersAccess } from "../../../shell/sales-agent/agent-access.ts"
import { useWhatsappConnection } from "../../../shell/use-whatsapp.ts"
import type { FollowUpCapability } from "./follow-up-rules.ts"

/**
 * The composer refreshes by `last` too, so the reader and the refresh must go on sharing this key.
 */
export const FOLLOW_UP_KEYS = {
  availability: ["sales-bot", "follow-ups", "availability"] as const,
  last: ["sales-bot", "follow-ups", "last"] as const,
}

const getFollowUpAvailability = () =>
  payloadOf(api.get<FollowUpAvailability>("/sales-bot/follow-ups/availability"))

/** `earlier` are the greetings that were shown already, oldest first: the next one is another. */
export const draftFollowUp = (customerId: number, earlier: readonly string[], signal: AbortSignal) =>
  payloadOf(
    api.post<FollowUpDraft>(
      "/sales-bot/follow-ups/draft",
      { customer_id: customerId, previous_messages: earlier },
      { signal },
    ),
  )

/**
 * Sends nothing to the customer; it is called after the message went out.
 */
export const recordFollowUp = (record: FollowUpRecord) => api.post("/sales-bot/follow-ups", record)

const getLastFollowUps = () => payloadOf(api.get<LastFollowUp[]>("/sales-bot/follow-ups/last"))

/**
 * Should a customer be listed twice, the later entry wins. Being defined outside the hook, it
 * keeps one identity, so React Query needn't select again on each render.
 */
const byCustomer = (sent: LastFollowUp[]) =>
  new Map(sent.map(({ customer_id, sent_at }) => [customer_id, sent_at]))

/**
 * One shared map, so that renders without data get the same object.
 */
const NOBODY: ReadonlyMap<number, string> = new Map()

/** When each customer was last greeted. */
export const useLastFollowUps = (enabled: boolean): ReadonlyMap<number, string> =>
  useQuery({ queryKey: FOLLOW_UP_KEYS.last, queryFn: getLastFollowUps, select: byCustomer, enabled }).data ??
  NOBODY

export function useFollowUpCapability(): FollowUpCapability {
  const visible = useAgentOrdersAccess()
  // An answer stays fresh for a minute. Without retries, a failed check shows as blocked right
  // away instead of checking on.
  const { data, isLoading } = useQuery({
    queryKey: FOLLOW_UP_KEYS.availability,
    queryFn: getFollowUpAvailability,
    enabled: visible,
    staleTime: 60_000,
    retry: false,
  })
  const { connected } = useWhatsappConnection()
  return {
    visible,
    availabilityLoading: visible && isLoading,
    availability: data ?? null,
    whatsappConnected: connected,
  }
}
