/*
 * Shows a copy button whose icon turns into a check while hasCopied holds; the live region stays
 * mounted even when empty, so screen readers announce the text that appears in it.
 */
import { Check, Copy } from "lucide-react"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { useCopied } from "../../shell/kit/use-copied.ts"

/** Copies one value of an order; `label` ends "Copiar …". */
export function CopyValue({ value, label }: { value: string; label: string }) {
  const { hasCopied, copy } = useCopied()
  return (
    <>
      <IconButton
        icon={hasCopied ? Check : Copy}
        label={`Copiar ${label}`}
        onClick={() => void copy(value)}
      />
      <span aria-live="polite" className="sr">
        {hasCopied && `${label} copiado`}
      </span>
    </>
  )
}
