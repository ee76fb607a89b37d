/** What the keys of a dialog do: `{ Esc: "Cerrar" }`. */
export function KeyHints({ hints }: { hints: Record<string, string> }) {
  return (
    <p className="key-hints">
      {Object.entries(hints).map(([key, effect]) => (
        <span key={key}>
          <kbd className="kbd">{key}</kbd>
          {effect}
        </span>
      ))}
    </p>
  )
}
