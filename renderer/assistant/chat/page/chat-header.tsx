/*
 * Draws the top of the chat: who answers, for which business, with which model, and the button
 * that starts over. While an answer streams, the line under the name says so in place of the
 * business.
 */
import { SquarePen } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import type { DisplayModel } from "../availability/display-model.ts"
import { AssistantMark } from "../messages/assistant-mark.tsx"

interface ChatHeaderProps {
  assistantName: string
  businessName: string
  isStreaming: boolean
  /**
   * Null leaves the model's label out. Otherwise its name is shown, with the hint and the full
   * model in the tooltip.
   */
  model: DisplayModel | null
  /**
   * False disables the button but keeps it in place, so the header doesn't shift.
   */
  canReset: boolean
  onNewConversation: () => void
}

export const ChatHeader = ({
  assistantName,
  businessName,
  isStreaming,
  model,
  canReset,
  onNewConversation,
}: ChatHeaderProps) => (
  <header className="chat-header">
    <AssistantMark active={isStreaming} />
    <div className="who">
      <h1>{assistantName}</h1>
      {isStreaming ? (
        <p className="thinking">Analizando los datos de tu negocio…</p>
      ) : (
        <Cut as="p" text={`Asistente de ${businessName}`} />
      )}
    </div>
    {model && (
      <span className="model" title={`${model.hint} · ${model.model}`}>
        {model.name}
      </span>
    )}
    <Button
      variant="outline"
      title="Empezar una conversación nueva"
      disabled={!canReset}
      onClick={onNewConversation}
    >
      <SquarePen aria-hidden />
      <span className="label">Nueva conversación</span>
    </Button>
  </header>
)
