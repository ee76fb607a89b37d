import { useMutation, useQuery } from "@tanstack/react-query"
import type {
  SalesAgentSettings,
  SalesBotConfig,
  TokenVerdict,
  WhatsappBotConfig,
} from "../../../common/integrations/sales-agent.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import type { AgentSettingsForm } from "./profile/agent-form.ts"

/** What the cloud service keeps of the agent, and what to say when it has been saved. */
interface AgentRecord<Stored> {
  queryKey: readonly ["sales-bot", ...string[]]
  path: string
  told: (stored: Stored) => string
  failed: string
}

const SETTINGS: AgentRecord<SalesAgentSettings> = {
  queryKey: ["sales-bot", "settings"],
  path: "/sales-bot/settings",
  told: () => "Ajustes del agente guardados",
  failed: "No se pudieron guardar los ajustes del agente",
}

const TELEGRAM: AgentRecord<SalesBotConfig> = {
  queryKey: ["sales-bot", "config"],
  path: "/sales-bot/config",
  told: ({ enabled }) => (enabled ? "Bot guardado y activado" : "Configuración guardada"),
  failed: "No se pudo guardar la configuración del bot",
}

const WHATSAPP: AgentRecord<WhatsappBotConfig> = {
  queryKey: ["sales-bot", "whatsapp", "config"],
  path: "/sales-bot/whatsapp/config",
  told: ({ enabled }) => (enabled ? "WhatsApp guardado y activado" : "Configuración guardada"),
  failed: "No se pudo guardar la configuración de WhatsApp",
}

const read = <Stored>({ path }: AgentRecord<Stored>) => payloadOf(api.get<Stored>(path))

/** Read anew whenever the tab opens: forms are filled from it. */
const useStored = <Stored>(record: AgentRecord<Stored>) =>
  useQuery({
    queryKey: record.queryKey,
    queryFn: () => read(record),
    gcTime: 0,
    meta: { inSnapshot: false },
  })

/** Reads the record again and saves what `changeOf` makes of it: others may have changed it since it was shown. */
const useUpdate = <Stored, Change>(record: AgentRecord<Stored>) => {
  const { queryKey, path, told, failed } = record
  return useMutation({
    mutationFn: async (changeOf: (stored: Stored) => Change) =>
      payloadOf(api.put<Stored>(path, changeOf(await read(record)))),
    onSuccess: (stored) => {
      queryClient.setQueryData(queryKey, stored)
      // Whether it can write to customers depends on these, too.
      void refresh(queryKey, ["sales-bot", "follow-ups"])
      toast.fire({ icon: "success", title: told(stored) })
    },
    onError: (failure) => toastFailure(failure, failed),
  })
}

export const useSalesBotSettings = () => useStored(SETTINGS)
export const useSalesBotConfig = () => useStored(TELEGRAM)
export const useWhatsappConfig = () => useStored(WHATSAPP)

/** Without a `token` the stored one stays. */
export type TelegramChange = Pick<SalesBotConfig, "enabled"> & { owner_chat_id: string; token?: string }

export const useUpdateSalesBotSettings = () => useUpdate<SalesAgentSettings, AgentSettingsForm>(SETTINGS)
export const useUpdateSalesBotConfig = () => useUpdate<SalesBotConfig, TelegramChange>(TELEGRAM)
export const useUpdateWhatsappConfig = () => useUpdate<WhatsappBotConfig, WhatsappBotConfig>(WHATSAPP)

/** Stores nothing. */
export const validateSalesBotToken = (token: string) =>
  payloadOf(api.post<TokenVerdict>("/sales-bot/validate-token", { token }))
