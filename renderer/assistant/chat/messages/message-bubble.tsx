/*
 * Draws one message of the chat, as a question or as an answer, by its role. An answer stacks what
 * it has in a fixed order: lookups, cards, text, closing notice and a footer with its actions. The
 * streaming and error flags of the message decide which of these appear, so nothing here keeps
 * state of its own. Retrying is left to the caller through onRetry.
 */
import { Info, RefreshCw } from "lucide-react"
import { memo } from "react"
import { formatInMachineZone } from "../../../../common/formats/date-time.ts"
import { Button } from "../../../shell/kit/button.tsx"
import type { AiCard } from "../../cards/ai-card.ts"
import { PurchaseCard } from "../../cards/purchase-card.tsx"
import { SaleCard } from "../../cards/sale-card.tsx"
import { TreasuryCard } from "../../cards/treasury-card.tsx"
import { CopyText } from "../markdown/copy-text.tsx"
import { Markdown } from "../markdown/markdown.tsx"
import type { ChatMessage, ChatToolTrace } from "../store/conversation.ts"
import { AssistantMark } from "./assistant-mark.tsx"
import { MessageAttachments } from "./message-attachments.tsx"
import { ToolTraceList } from "./tool-trace-list.tsx"

interface MessageBubbleProps {
  message: ChatMessage
  canRetry: boolean
  /** The same function at every drawing: a growing answer redraws its own bubble only. */
  onRetry: () => void
}

/**
 * memo compares the props by identity. The store must hand over a new message object when its
 * content changes, and the same object when it doesn't, or bubbles go stale or redraw for nothing.
 */
export const MessageBubble = memo(({ message, canRetry, onRetry }: MessageBubbleProps) =>
  message.role === "user" ? (
    <Question message={message} />
  ) : (
    <Answer message={message} canRetry={canRetry} onRetry={onRetry} />
  ),
)

const timeOf = ({ created_at }: ChatMessage) => <time>{formatInMachineZone(created_at, "h:mm a")}</time>

const Question = ({ message }: { message: ChatMessage }) => (
  <article className="question">
    <div className="bubble">
      {message.attachments && <MessageAttachments attachments={message.attachments} />}
      {message.content && <p>{message.content}</p>}
    </div>
    {timeOf(message)}
  </article>
)

/** An answer that was stopped or cut off never hears how its last query went. */
const ended = (tool: ChatToolTrace): ChatToolTrace =>
  tool.status === "running" ? { ...tool, status: "done" } : tool

function Answer({ message, canRetry, onRetry }: MessageBubbleProps) {
  // The defaults let a message leave these fields out. While it streams, its lookups are shown as
  // they are; afterwards a "running" one is shown as "done", on a copy, so the stored message
  // stays as it was. The footer waits for the end and for a text that isn't blank, and a failed
  // answer loses its copy button but can still be retried.
  const { content, is_streaming = false, is_error = false, notice, tools = [], cards = [] } = message
  return (
    <article className="answer">
      <AssistantMark active={is_streaming} error={is_error} />
      <div className="column">
        <ToolTraceList tools={is_streaming ? tools : tools.map(ended)} />
        {cards.map((card, index) => (
          <ActionCard key={index} card={card} />
        ))}
        <AnswerBody message={message} />
        {notice && !is_error && (
          <p className="closing-notice">
            <Info aria-hidden />
            {notice}
          </p>
        )}
        {!is_streaming && content.trim() && (
          <footer>
            {!is_error && <CopyText text={content} title="Copiar respuesta" />}
            {canRetry && (
              <Button variant="ghost" size="sm" title="Volver a generar" onClick={onRetry}>
                <RefreshCw aria-hidden />
                Reintentar
              </Button>
            )}
            {timeOf(message)}
          </footer>
        )}
      </div>
    </article>
  )
}

function ActionCard({ card }: { card: AiCard }) {
  // A kind that isn't named here is drawn as a sale, so a new family of cards needs its own case.
  switch (card.kind) {
    case "treasury_preview":
    case "treasury_done":
      return <TreasuryCard card={card} />
    case "purchase_preview":
    case "purchase_created":
      return <PurchaseCard card={card} />
    default:
      return <SaleCard card={card} />
  }
}

/**
 * The order matters: an error is plain text and never goes through Markdown, then comes a text
 * that isn't blank. With neither, the dots show while the answer streams, and nothing once it has
 * ended.
 */
function AnswerBody({ message: { content, is_streaming, is_error } }: { message: ChatMessage }) {
  if (is_error) return <p className="said failed">{content}</p>
  if (content.trim())
    return (
      <div className={is_streaming ? "said growing" : "said"}>
        <Markdown content={content} />
      </div>
    )
  // Cards speak for themselves.
  return is_streaming ? <Typing /> : null
}

const Typing = () => (
  <div className="said typing" role="status" aria-label="Escribiendo">
    <i />
    <i />
    <i />
  </div>
)
