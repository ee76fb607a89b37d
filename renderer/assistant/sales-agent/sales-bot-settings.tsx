/*
 * Puts the sales agent's channels and its profile under two tabs. The three stored records and the
 * state of the WhatsApp link are read at the top; each record passes through `Loaded` to the panel
 * that edits it, and the channel picker gets a ready flag per channel worked out from the same
 * data. The open tab and the chosen channel are local state, so they start over when the component
 * is mounted again.
 */
import { Bot, Radio, SlidersHorizontal } from "lucide-react"
import { useState } from "react"
import { SettingsCard } from "../../settings/settings-card.tsx"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { useWhatsappConnection } from "../../shell/use-whatsapp.ts"
import { type Channel, ChannelPicker } from "./channels/channel-picker.tsx"
import { TelegramPanel } from "./channels/telegram-panel.tsx"
import { WhatsappPanel } from "./channels/whatsapp-panel.tsx"
import { AgentSettingsPanel } from "./profile/agent-settings-panel.tsx"
import { useSalesBotConfig, useSalesBotSettings, useWhatsappConfig } from "./sales-agent-records.ts"

const SECTIONS = [
  { value: "channels", label: "Canales", icon: Radio },
  { value: "settings", label: "Ajustes del agente", icon: SlidersHorizontal },
]

/** The agent that sells over chat: where it answers, and how it goes about it. */
export function SalesBotSettings() {
  const telegram = useSalesBotConfig()
  const whatsapp = useWhatsappConfig()
  const settings = useSalesBotSettings()
  // The link's state is kept apart from the stored record, and WhatsApp counts as ready only with
  // both: enabled in the record and connected here. Telegram needs no link, but its record must
  // hold a `bot_username` besides being enabled.
  const { connected } = useWhatsappConnection()
  // Declared above the early return, as hooks must be. It also means that the open tab survives
  // when a retry brings the waiting card back.
  const [section, setSection] = useState("channels")
  const [channel, setChannel] = useState<Channel>("telegram")

  // `isLoading` holds only while a read is in flight with no data yet. A read that failed gets
  // past this point and shows its error in its own panel, leaving the other panels usable. Reading
  // a record again after a save does not set it either, so the panels stay mounted and keep what
  // is being typed.
  if (telegram.isLoading || whatsapp.isLoading || settings.isLoading) {
    return (
      <div className="settings-card">
        <Waiting />
      </div>
    )
  }
  return (
    <>
      <SettingsCard
        icon={Bot}
        title="Asistente de ventas"
        description="Un agente de ventas con inteligencia artificial que atiende a tus clientes por chat: consulta tu inventario, asesora, hace venta cruzada y te pasa los pedidos. En Ajustes del agente defines cómo se llama, cómo vende y qué formas de pago ofrece: se comporta igual en todos los canales."
      />
      <Tabs value={section} onValueChange={setSection} className="settings-stack">
        <TabStrip aria-label="Secciones del asistente">
          {SECTIONS.map(({ value, label, icon: Icon }) => (
            <Tab key={value} value={value}>
              <Icon aria-hidden />
              {label}
            </Tab>
          ))}
        </TabStrip>
        <TabPanel value="channels" tabIndex={-1} className="settings-stack">
          <ChannelPicker
            channel={channel}
            isReady={{
              telegram: Boolean(telegram.data?.enabled && telegram.data.bot_username),
              whatsapp: Boolean(whatsapp.data?.enabled && connected),
            }}
            onChange={setChannel}
          />
          {channel === "telegram" ? (
            <Loaded query={telegram} what="la configuración de Telegram">
              {(config) => <TelegramPanel config={config} />}
            </Loaded>
          ) : (
            <Loaded query={whatsapp} what="la configuración de WhatsApp">
              {(config) => <WhatsappPanel config={config} />}
            </Loaded>
          )}
        </TabPanel>
        <TabPanel value="settings" tabIndex={-1}>
          <Loaded query={settings} what="el perfil del agente">
            {(settings) => <AgentSettingsPanel settings={settings} />}
          </Loaded>
        </TabPanel>
      </Tabs>
    </>
  )
}
