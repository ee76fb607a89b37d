/*
 * Lets the user pick a wallet, bank or register, grouped by kind. `useCashSources` supplies a flat
 * list in which each item has a text key; the select works with those keys, and `choose` turns a
 * key back into the type and id that the caller receives. The mode runs through everything: for an
 * expense, balances are shown and `canChoose` locks sources without money, while for income any
 * source can be picked.
 */
import { Landmark, Lock, Monitor, Wallet } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
} from "../../shell/kit/fields/select.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { type CashSourceItem, type CashSourceRef, findItem, useCashSources } from "./cash-sources.ts"

const ICONS = { wallet: Wallet, bank: Landmark, cash_register: Monitor }

type Groups = Record<CashSourceItem["type"], string>

/**
 * The key order here is the order of the headings in the list. A caller's own `groups` replaces
 * both wording and order.
 */
const GROUPS: Groups = { wallet: "Billeteras", bank: "Bancos", cash_register: "Cajas registradoras" }

/**
 * Zero and negative balances both block an expense: 0 and -500 are refused, 1 is accepted. The
 * amount to be paid is not compared here, so a source with too little money can still be chosen.
 */
const canChoose = ({ balance }: Pick<CashSourceItem, "balance">, isExpense: boolean) =>
  !isExpense || balance > 0

interface CashSourceSelectorProps {
  value: CashSourceRef | null
  onChange: (source: CashSourceRef) => void
  /** With "expense" the money leaves the source: balances are shown, and an empty source cannot be chosen. */
  mode: "expense" | "income"
  /** The heading of each kind, in the order of the list. */
  groups?: Groups
  /** What stands before the balance of the chosen source. */
  balanceLabel?: string
  label?: string
  required?: boolean
  error?: string
  placeholder?: string
  disabled?: boolean
}

/** The one field for choosing the wallet, bank or register that pays or receives. */
export function CashSourceSelector({
  value,
  onChange,
  mode,
  groups = GROUPS,
  balanceLabel = "Disponible:",
  label,
  required,
  error,
  placeholder = "Seleccionar caja...",
  disabled,
}: CashSourceSelectorProps) {
  const sources = useCashSources()
  // Undefined when nothing is chosen, while the list loads, or when the chosen source is not in
  // it. The trigger then shows the spinner or the placeholder.
  const shown = findItem(sources.flatItems, value)
  const isExpense = mode === "expense"
  // Kinds without sources get no entry, which is how the list below knows to skip their heading.
  // Within a kind the order of `flatItems` is kept.
  const members = Map.groupBy(sources.flatItems, ({ type }) => type)

  const choose = (key: string) => {
    // The key joins type and id, as in "bank-3", because a bank and a wallet may share an id. A
    // key that matches no item changes nothing.
    const source = sources.flatItems.find((item) => item.key === key)
    if (source) onChange({ type: source.type, id: source.id })
  }

  // The empty message waits for `sources.data`, so it does not appear during loading. It shows
  // when no source can be chosen: for income that means there are none, for an expense also that
  // all balances are zero or less. With balances 0 and -500 an expense shows both locked rows and
  // the message that no account has money.
  return (
    <Field label={label ?? "Caja"} hideLabel={!label} required={required} error={error}>
      <Loaded query={sources} what="la lista de cajas">
        <Select value={shown?.key ?? ""} onValueChange={choose} disabled={disabled}>
          <SelectTrigger className={joinClasses("source-field", isExpense && "lg")}>
            {shown ? (
              <ChosenSource source={shown} balanceLabel={isExpense && balanceLabel} />
            ) : (
              <span className="source">
                {sources.isLoading ? <Spinner /> : <Wallet aria-hidden />}
                {sources.isLoading ? "Cargando cajas..." : placeholder}
              </span>
            )}
          </SelectTrigger>
          <SelectContent className="source-list">
            {(Object.keys(groups) as (keyof Groups)[]).map(
              (type) =>
                members.has(type) && (
                  <SelectGroup key={type} label={groups[type]}>
                    {members.get(type)?.map((item) => (
                      <CashSourceOption key={item.key} source={item} showsBalance={isExpense} />
                    ))}
                  </SelectGroup>
                ),
            )}
            {sources.data && !sources.flatItems.some((item) => canChoose(item, isExpense)) && (
              <div className="empty">
                {members.size === 0 ? (
                  <>
                    <strong>No hay cajas disponibles</strong>
                    Crea una billetera, banco o caja registradora para continuar.
                  </>
                ) : (
                  <>
                    <strong>Ninguna caja tiene dinero</strong>
                    Registra el dinero del negocio en Tesorería → Bancos o Billeteras.
                  </>
                )}
              </div>
            )}
          </SelectContent>
        </Select>
      </Loaded>
    </Field>
  )
}

function ChosenSource({
  source: { type, name, balance },
  balanceLabel,
}: {
  source: CashSourceItem
  /**
   * False leaves the balance out, as happens for income.
   */
  balanceLabel: string | false
}) {
  const Icon = ICONS[type]
  return (
    <span className="source">
      <Icon aria-hidden />
      <span className="cut" title={name}>
        {name}
        {balanceLabel && (
          <small className={balance > 0 ? "is-good" : "is-bad"}>
            {balanceLabel} {formatCurrency(balance)}
          </small>
        )}
      </span>
    </span>
  )
}

function CashSourceOption({
  source: { key, type, name, balance },
  showsBalance,
}: {
  source: CashSourceItem
  showsBalance: boolean
}) {
  // `showsBalance` is true exactly for an expense, so it stands in for `isExpense`. For income a
  // source with balance 0 stays open to choice and keeps its own icon.
  const isEmpty = !canChoose({ balance }, showsBalance)
  const Icon = isEmpty ? Lock : ICONS[type]
  return (
    <SelectItem value={key} textValue={name} disabled={isEmpty}>
      <span className="source">
        <Icon aria-hidden />
        <Cut text={name} />
        {showsBalance && (
          <span className={joinClasses("money", !isEmpty && "is-good")}>
            {formatCurrency(balance)}
            {isEmpty && <small>Sin fondos</small>}
          </span>
        )}
      </span>
    </SelectItem>
  )
}
