/*
 * Offers the channels as buttons, with the chosen one marked as pressed. It keeps no state: a
 * click only calls `onChange`, and the mark moves when the caller passes the new channel back.
 */
import { type LucideIcon, MessageCircle, Send } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"

const CHANNELS = [
  { channel: "telegram", label: "Telegram", icon: Send, tone: "info" },
  { channel: "whatsapp", label: "WhatsApp", icon: MessageCircle, tone: "good" },
] as const satisfies { channel: string; label: string; icon: LucideIcon; tone: string }[]

/**
 * Read off the table, which gives "telegram" | "whatsapp". A row added there widens this type, and
 * `isReady` must then have an entry for it too.
 */
export type Channel = (typeof CHANNELS)[number]["channel"]

/** Where the agent answers, and whether it does so now. */
export const ChannelPicker = ({
  channel: chosen,
  isReady,
  onChange,
}: {
  channel: Channel
  isReady: Record<Channel, boolean>
  onChange: (channel: Channel) => void
}) => (
  <div className="channel-picker">
    {CHANNELS.map(({ channel, label, icon: Icon, tone }) => (
      <button
        key={channel}
        type="button"
        className="choice card"
        aria-pressed={channel === chosen}
        onClick={() => onChange(channel)}
      >
        <i className={joinClasses("tile", tone)} aria-hidden>
          <Icon />
        </i>
        <span>
          <strong>{label}</strong>
          <small>{isReady[channel] ? "Conectado y atendiendo" : "Listo para configurar"}</small>
        </span>
        {isReady[channel] && <i className="ready-dot" aria-hidden />}
      </button>
    ))}
  </div>
)
