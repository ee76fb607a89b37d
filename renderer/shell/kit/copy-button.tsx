import { Check, Copy } from "lucide-react"
import { type ReactNode, useEffect, useState } from "react"
import { Button } from "./button.tsx"
import { toast } from "./layers/alerts.tsx"

const COPIED_MS = 2000

/** Says that it copied only when the clipboard took the text. */
export function CopyButton({
  text,
  copied,
  className,
  children,
}: {
  text: string
  copied: string
  className?: string
  children: ReactNode
}) {
  const [hasCopied, setCopied] = useState(false)
  useEffect(() => {
    if (!hasCopied) return
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [hasCopied])

  const copy = () =>
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => toast.fire({ icon: "error", title: "No se pudo copiar" }),
    )
  return (
    <Button variant="outline" size="sm" className={className} disabled={!text} onClick={copy}>
      {hasCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
      {hasCopied ? copied : children}
    </Button>
  )
}
