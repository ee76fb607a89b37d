import type { DiscoveredServer } from "../../../common/machine/connection.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"

/** The servers that a search of the network found; nothing before the first search. */
export function DiscoveryList({
  discovery,
  selectedUrl,
  searching,
  none,
  onSelect,
}: {
  discovery: "searching" | DiscoveredServer[] | undefined
  selectedUrl?: string
  searching: string
  none: string
  onSelect: (url: string) => void
}) {
  if (!discovery) return null
  return (
    <div className="mode-panel found" aria-live="polite">
      {discovery === "searching" ? (
        <p className="quiet flex items-center gap-2">
          <Spinner />
          {searching}
        </p>
      ) : discovery.length === 0 ? (
        <p className="quiet">{none}</p>
      ) : (
        <>
          <p className="quiet">Servidores encontrados:</p>
          {discovery.map(({ name, host, port, url }) => (
            <button
              key={url}
              type="button"
              aria-current={url === selectedUrl || undefined}
              onClick={() => onSelect(url)}
            >
              <span className="is-good" aria-hidden>
                ●
              </span>
              <Cut className="flex-1" text={name} />
              <span className="quiet font-mono text-xs">{`${host}:${port}`}</span>
            </button>
          ))}
        </>
      )}
    </div>
  )
}
