/*
 * Shows money moved between two accounts, or one balance corrected, each as a preview and as a
 * result. The card's kind picks the stage and its `operation` picks the variant, which gives four
 * drawings built from shared pieces for accounts and balances. Previews use the frame that waits
 * for a yes, results the compact card. The balances come ready in the card and are merely
 * formatted here.
 */
import { ArrowDown, ArrowLeftRight, Banknote, Landmark, type LucideIcon, Scale, Wallet } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import type { CardOf, DoneSide, PreviewSide } from "./ai-card.ts"
import { PreviewCard } from "./preview-card.tsx"
import { ResultCard } from "./result-card.tsx"

type TreasuryPreviewCard = CardOf<"treasury_preview">
type TreasuryDoneCard = CardOf<"treasury_done">
/**
 * Narrowed by `operation`, since the two variants carry different fields: `from` and `to` here, a
 * single `account` with a target balance in the other.
 */
type Transfer = Extract<TreasuryPreviewCard, { operation: "transfer" }>
type Correction = Extract<TreasuryPreviewCard, { operation: "adjust" }>

/** Money moved between two accounts, or one account's balance set right. */
export const TreasuryCard = ({ card }: { card: TreasuryPreviewCard | TreasuryDoneCard }) =>
  card.kind === "treasury_preview" ? <Preview card={card} /> : <Done card={card} />

/**
 * Keys are matched exactly, letter case included.
 */
const KIND_ICONS = new Map<string, LucideIcon>([
  ["banco", Landmark],
  ["caja", Banknote],
])

function KindIcon({ kind }: { kind: string }) {
  // The kind is free text, so an unknown one still needs an icon and gets the wallet.
  const Icon = KIND_ICONS.get(kind) ?? Wallet
  return (
    <i className="tile">
      <Icon aria-hidden />
    </i>
  )
}

const Account = ({ name, kind }: { name: string; kind: string }) => (
  <>
    <KindIcon kind={kind} />
    <div>
      <small className="kind">{kind}</small>
      <Cut as="b" className="block" text={name} />
    </div>
  </>
)

/**
 * Both balances are read from the side itself. In a transfer of 500.000 out of 1.240.000 the card
 * already brings the 740.000 that will remain.
 */
const Side = ({ label, side }: { label: string; side: PreviewSide }) => (
  <section className="account-line" aria-label={label}>
    <span className="side">{label}</span>
    <Account {...side} />
    <div className="end">
      <small className="block">Saldo actual {formatCurrency(side.balance)}</small>
      Quedará en <b>{formatCurrency(side.balance_after)}</b>
    </div>
  </section>
)

const Preview = ({ card }: { card: TreasuryPreviewCard }) =>
  card.operation === "transfer" ? <TransferPreview card={card} /> : <CorrectionPreview card={card} />

/**
 * The action completes the sentence after "para", so it has to be an infinitive such as "moverlo".
 */
const askFor = (action: string) => (
  <>
    Responde <b>«sí»</b> para {action}. Sin tu «sí» no se mueve un peso.
  </>
)

const TransferPreview = ({ card }: { card: Transfer }) => (
  <PreviewCard
    ariaLabel="Vista previa del traslado"
    icon={ArrowLeftRight}
    title="Mover saldo"
    subtitle="Traslado entre cuentas"
    status={card.status}
    footer={askFor("moverlo")}
  >
    <Side label="Desde" side={card.from} />
    <p className="moved">
      <ArrowDown aria-hidden />
      <b className="money">{formatCurrency(card.amount)}</b>
    </p>
    <Side label="Hacia" side={card.to} />
  </PreviewCard>
)

/**
 * The sign of `difference` chooses the wording and the tone, and the amount is shown without it:
 * 25.000 reads "Entrada por ajuste de $ 25.000", and -25.000 reads "Salida" with the same figure.
 * An empty reason leaves out its dot too.
 */
const CorrectionPreview = ({ card }: { card: Correction }) => (
  <PreviewCard
    ariaLabel="Vista previa de la corrección"
    icon={Scale}
    title="Corregir saldo"
    subtitle="Queda exactamente en el valor final"
    status={card.status}
    footer={askFor("corregirlo")}
  >
    <div className="account-line">
      <Account {...card.account} />
    </div>
    <StatStrip
      ariaLabel="Saldo de la cuenta"
      items={[
        { label: "Saldo actual", value: formatCurrency(card.balance) },
        {
          label: "Quedará en",
          value: formatCurrency(card.target_balance),
          valueClassName: "text-primary",
        },
      ]}
    />
    <p className={card.difference > 0 ? "is-good" : "is-due"}>
      {card.difference > 0 ? "Entrada" : "Salida"} por ajuste de{" "}
      <b>{formatCurrency(Math.abs(card.difference))}</b>
      {card.reason && ` · ${card.reason}`}
    </p>
  </PreviewCard>
)

/**
 * Gives the sentence for one account; a transfer joins two of them with a dot.
 */
const standing = ({ name, balance }: DoneSide) => `${name} quedó en ${formatCurrency(balance)}`

/**
 * A correction keeps its new balance on the card and not on the account, so the two are merged to
 * fit `standing`. Its amount is the difference as it comes, with its sign, unlike in the preview.
 */
const Done = ({ card }: { card: TreasuryDoneCard }) =>
  card.operation === "transfer" ? (
    <ResultCard
      ariaLabel="Saldo movido"
      title="Saldo movido"
      subtitle={`${standing(card.from)} · ${standing(card.to)}`}
      amount={card.amount}
    />
  ) : (
    <ResultCard
      ariaLabel="Saldo corregido"
      title="Saldo corregido"
      subtitle={standing({ ...card.account, balance: card.balance })}
      amount={card.difference}
    />
  )
