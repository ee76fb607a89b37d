import { Check, Copy } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"
import { useCopied } from "../../../shell/kit/use-copied.ts"

/** Copies an answer, or code in it, as it was written, marks and all. */
export function CopyText({ text, title }: { text: string; title?: string }) {
  const { hasCopied, copy } = useCopied()
  return (
    <Button variant="ghost" size="sm" title={title} onClick={() => copy(text)}>
      {hasCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
      {hasCopied ? "Copiado" : "Copiar"}
    </Button>
  )
}
