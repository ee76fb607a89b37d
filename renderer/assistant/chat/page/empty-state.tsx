/*
 * Draws the chat before its first question: a greeting, four suggestions and the list of what the
 * assistant can look up. The greeting is cut into segments so that the name of the business stands
 * out in bold. Picking a suggestion only hands its prompt to the caller, which decides what to do
 * with it.
 */
import { ArrowRight, Boxes, ChartColumn, HandCoins, Lightbulb } from "lucide-react"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import type { AiToolSummary } from "../availability/ai-status.ts"
import { ToolsPanel } from "../composer/tools-panel.tsx"
import { AssistantMark } from "../messages/assistant-mark.tsx"
import { highlightBusiness } from "./greeting.ts"

/**
 * The title is also the React key, so no two may be the same. The position sets the delay of the
 * entrance, 45 ms apart: 0, 45, 90 and 135.
 */
const SUGGESTIONS = [
  {
    icon: ChartColumn,
    title: "¿Cómo vamos hoy?",
    prompt: "Dame el resumen de hoy: cuánto recaudé, cuánta ganancia llevo y cómo voy contra los gastos.",
  },
  {
    icon: Boxes,
    title: "Qué debo reponer",
    prompt: "¿Qué productos están por agotarse y cuáles me conviene comprar primero?",
  },
  {
    icon: HandCoins,
    title: "Cartera por cobrar",
    prompt: "¿Cuánto me deben en total y quiénes son los clientes con la deuda más vieja?",
  },
  {
    icon: Lightbulb,
    title: "Ideas para vender más",
    prompt:
      "Mira mis productos más vendidos de la última semana y dame 3 ideas concretas para aumentar las ventas.",
  },
]

interface EmptyStateProps {
  userName: string
  businessName: string
  assistantName: string
  /**
   * Serves as the key of its paragraph too, so a different greeting mounts a new paragraph instead
   * of changing the old one.
   */
  greeting: string
  /**
   * While true, the skeleton takes the greeting's place, and the text passed in greeting is not
   * shown.
   */
  isLoadingGreeting: boolean
  tools: AiToolSummary[]
  onPick: (prompt: string) => void
}

export const EmptyState = ({
  userName,
  businessName,
  assistantName,
  greeting,
  isLoadingGreeting,
  tools,
  onPick,
}: EmptyStateProps) => (
  <div className="chat-start">
    <AssistantMark size="lg" />
    <h2>Hola, {userName}</h2>
    {isLoadingGreeting ? (
      <GreetingSkeleton />
    ) : (
      <p key={greeting} className="greeting">
        {highlightBusiness(greeting, businessName).map(({ text, emphasis }, index) =>
          emphasis ? <b key={index}>{text}</b> : text,
        )}
      </p>
    )}
    <div className="suggestions">
      {SUGGESTIONS.map(({ icon: Icon, title, prompt }, index) => (
        <button
          key={title}
          type="button"
          style={{ animationDelay: `${index * 45}ms` }}
          onClick={() => onPick(prompt)}
        >
          <i className="tile info">
            <Icon aria-hidden />
          </i>
          <span>
            <b>{title}</b>
            <small>{prompt}</small>
          </span>
          <ArrowRight className="go" aria-hidden />
        </button>
      ))}
    </div>
    <ToolsPanel tools={tools} assistantName={assistantName} />
  </div>
)

/**
 * Shares the greeting's class, so it takes on the same styles as the text that replaces it.
 */
const GreetingSkeleton = () => (
  <div className="greeting grid gap-2 py-1">
    <Skeleton className="h-3.5" />
    <Skeleton className="mx-auto h-3.5 w-2/3" />
  </div>
)
