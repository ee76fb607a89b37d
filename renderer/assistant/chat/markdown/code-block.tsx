import { Check, Copy } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"
import { useCopied } from "../../../shell/kit/use-copied.ts"

export function CodeBlock({ lang = "código", value }: { lang?: string; value: string }) {
  const { hasCopied, copy } = useCopied()
  return (
    <figure className="code-block">
      <figcaption>
        <span>{lang}</span>
        <Button variant="ghost" size="sm" onClick={() => copy(value)}>
          {hasCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
          {hasCopied ? "Copiado" : "Copiar"}
        </Button>
      </figcaption>
      <pre>
        <code>{value}</code>
      </pre>
    </figure>
  )
}
