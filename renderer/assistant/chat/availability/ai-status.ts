import { type Query, useQuery } from "@tanstack/react-query"
import { z } from "zod"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { useAppMode } from "../../../shell/profile/app-mode.ts"
import { parseCredits } from "../protocol/credits.ts"

const text = z.string().catch("")

const toolSummary = z
  .object({ name: z.string().min(1), label: z.string().optional().catch(undefined), summary: text })
  .transform(({ name, label = name, summary }) => ({ name, label, summary }))

/** Something that the assistant can look up or do. */
export type AiToolSummary = z.infer<typeof toolSummary>

const aiStatus = z.object({
  enabled: z.boolean().catch(false),
  assistantName: text,
  defaultModel: text,
  tools: z
    .array(z.unknown())
    .catch([])
    .transform((tools) => tools.flatMap((tool) => toolSummary.safeParse(tool).data ?? [])),
  credits: z.unknown().optional().transform(parseCredits),
})

/** What the cloud service says of the business's assistant. What it leaves out or garbles counts as not said. */
export type AiStatus = z.infer<typeof aiStatus>

export const readAiStatus = (payload: unknown): AiStatus => aiStatus.parse(payload ?? {})

export const FRESH_MS = 5 * 60_000
/** Short-lived, and one user's: nothing for the stored snapshot. */
const FROM_THE_SERVICE = { staleTime: FRESH_MS, retry: false, meta: { inSnapshot: false } }

/** One answer for the entry button and the page. */
export const useAiStatus = (refetchInterval?: (query: Query<AiStatus>) => number | false) => {
  const mode = useAppMode()
  const isCloud = mode === "cloud"
  const { data, dataUpdatedAt, isLoading } = useQuery({
    queryKey: ["ai-status"],
    queryFn: async () => readAiStatus(await payloadOf(api.get("/ai/status"))),
    enabled: isCloud,
    refetchInterval,
    ...FROM_THE_SERVICE,
  })
  return { isCloud, isLoading: !mode || isLoading, status: isCloud ? data : undefined, readAt: dataUpdatedAt }
}

/** Only a status that says so turns the page away: while none has come, its question may still be answered. */
export const shouldBlockAiRoute = (isCloud: boolean, isLoading: boolean, enabled: boolean | undefined) =>
  isCloud && !isLoading && enabled === false

/** Null where the service has none: a greeting is no reason for an error. */
export const getAiGreeting = async (): Promise<string | null> => {
  const said = await payloadOf(api.get<{ text?: unknown } | undefined>("/ai/greeting")).then(
    (greeting) => greeting?.text,
    () => null,
  )
  return (typeof said === "string" && said.trim()) || null
}

export const useAiGreeting = (enabled: boolean) =>
  useQuery({ queryKey: ["ai-greeting"], queryFn: getAiGreeting, enabled, ...FROM_THE_SERVICE })
