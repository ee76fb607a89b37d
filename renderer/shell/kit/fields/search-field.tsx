import { Search, X } from "lucide-react"
import type { KeyboardEventHandler, Ref } from "react"
import { joinClasses } from "../join-classes.ts"

export function SearchField({
  value,
  onChange,
  placeholder = "Buscar...",
  ariaLabel,
  className,
  inputRef,
  onKeyDown,
}: {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  ariaLabel?: string
  className?: string
  inputRef?: Ref<HTMLInputElement>
  onKeyDown?: KeyboardEventHandler<HTMLInputElement>
}) {
  return (
    <div className={joinClasses("input search", className)}>
      <Search aria-hidden />
      <input
        type="text"
        autoComplete="off"
        ref={inputRef}
        value={value}
        placeholder={placeholder}
        aria-label={ariaLabel ?? placeholder}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      {value !== "" && <ClearSearch onClear={() => onChange("")} />}
    </div>
  )
}

/** Stands beside the field that it empties. */
export const ClearSearch = ({ onClear }: { onClear(): void }) => (
  <button
    type="button"
    className="btn ghost icon sm"
    aria-label="Limpiar búsqueda"
    title="Limpiar búsqueda"
    onClick={(event) => {
      event.currentTarget.parentElement?.querySelector("input")?.focus()
      onClear()
    }}
  >
    <X aria-hidden />
  </button>
)
