/*
 * Draws the two small buttons that go with an answer, one to copy its text and one to ask for it
 * again. Both go through one ghost button, so their looks change in a single place.
 */
import { Check, Copy, type LucideIcon, RefreshCw } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"
import { useCopied } from "../../../shell/kit/use-copied.ts"

interface ActionButtonProps {
  icon: LucideIcon
  title: string
  onClick: () => void
  children: string
}

const ActionButton = ({ icon: Icon, title, onClick, children }: ActionButtonProps) => (
  <Button variant="ghost" size="sm" title={title} onClick={onClick}>
    <Icon aria-hidden />
    {children}
  </Button>
)

/** Copies the answer as it was written, marks and all. */
export function CopyAnswer({ text }: { text: string }) {
  // Icon and label hang on the same flag, so they turn to the copied state together.
  const { hasCopied, copy } = useCopied()
  return (
    <ActionButton icon={hasCopied ? Check : Copy} title="Copiar respuesta" onClick={() => copy(text)}>
      {hasCopied ? "Copiado" : "Copiar"}
    </ActionButton>
  )
}

export const RetryAnswer = ({ onRetry }: { onRetry: () => void }) => (
  <ActionButton icon={RefreshCw} title="Volver a generar" onClick={onRetry}>
    Reintentar
  </ActionButton>
)
