/*
 * Renders a small outline button that copies a text, swaps its icon and label while `hasCopied`
 * holds, and stays disabled while the text is empty.
 */
import { Check, Copy } from "lucide-react"
import type { ReactNode } from "react"
import { Button } from "./button.tsx"
import { toast } from "./layers/alerts.tsx"
import { useCopied } from "./use-copied.ts"

/** Says that it copied only when the clipboard took the text. */
export function CopyButton({
  text,
  copied,
  lasts = 2000,
  className,
  children,
}: {
  text: string
  copied: string
  lasts?: number
  className?: string
  children: ReactNode
}) {
  const { hasCopied, copy } = useCopied(lasts)
  const copyText = async () => {
    // Success shows in the button itself, so a toast appears for a falsy result only.
    if (!(await copy(text))) toast.fire({ icon: "error", title: "No se pudo copiar" })
  }
  return (
    <Button variant="outline" size="sm" className={className} disabled={!text} onClick={copyText}>
      {hasCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
      {hasCopied ? copied : children}
    </Button>
  )
}
