import { ChevronDown, X } from "lucide-react"
import { type KeyboardEvent, useState } from "react"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../../shell/kit/layers/popover.tsx"

const initialOf = (identifier: string) => [...identifier.trim()][0]?.toUpperCase() ?? "?"

function moveWithArrows(event: KeyboardEvent<HTMLElement>) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step) return
  event.preventDefault()
  const rows = [...event.currentTarget.children]
  const current = rows.findIndex((row) => row.contains(document.activeElement))
  rows
    .at((current + step) % rows.length)
    ?.querySelector("button")
    ?.focus()
}

/** The account that signs in; with more than one remembered it opens their list. */
export function AccountPicker({
  accounts,
  selected,
  onPick,
  onForget,
}: {
  accounts: string[]
  selected: string
  onPick: (account: string) => void
  onForget: (account: string) => void
}) {
  const [showList, setShowList] = useState(false)
  const face = (
    <>
      <i aria-hidden>{initialOf(selected)}</i>
      <span>
        <small>Cuenta</small>
        <Cut text={selected} />
      </span>
    </>
  )
  if (accounts.length < 2) return <div className="account">{face}</div>

  return (
    <Popover open={showList} onOpenChange={setShowList}>
      <PopoverTrigger className="account">
        {face}
        <ChevronDown aria-hidden />
      </PopoverTrigger>
      <PopoverContent className="account-list" aria-label="Cuentas recordadas" onKeyDown={moveWithArrows}>
        {accounts.map((account) => (
          <div key={account}>
            <button
              type="button"
              aria-current={account === selected}
              onClick={() => {
                setShowList(false)
                onPick(account)
              }}
            >
              <i aria-hidden>{initialOf(account)}</i>
              <Cut text={account} />
            </button>
            <Button
              variant="ghost"
              size="icon-sm"
              title="Olvidar esta cuenta"
              aria-label={`Olvidar esta cuenta: ${account}`}
              onClick={() => onForget(account)}
            >
              <X aria-hidden />
            </Button>
          </div>
        ))}
      </PopoverContent>
    </Popover>
  )
}
