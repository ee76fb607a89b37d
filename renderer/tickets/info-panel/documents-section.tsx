/*
 * Lists a ticket's original and its notes, closing with a row for the ticket with all adjustments
 * applied. Which row is pressed comes from the parent through `selectedDocumentKey`: a click
 * reports the document, or null for the last row, and the new key has to come back in the props. A
 * note can also be printed as the ticket stood up to it.
 */
import { FileMinus, FilePlus, Files, Printer, ReceiptText } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { isAdjustment } from "../../../common/printing/receipt-heading.ts"
import type { TicketDocument } from "../../../common/sales/ticket-view.ts"
import { EntryHead } from "../../shell/documents/entry-head.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { documentKey } from "../displayed-ticket.ts"
import { WhenAndWho } from "./when-and-who.tsx"

export interface DocumentChoices {
  /** The `documentKey` of what is on display; null is the ticket with all its adjustments. */
  selectedDocumentKey: string | null
  onDocumentSelect: (document: TicketDocument | null) => void
  /**
   * Called for adjustments alone, as the original's row has no print button.
   */
  onPrintConsolidatedUpTo: (document: TicketDocument) => Promise<void>
}

export function DocumentsSection({
  documents,
  selectedDocumentKey,
  onDocumentSelect,
  onPrintConsolidatedUpTo,
}: DocumentChoices & { documents: TicketDocument[] }) {
  // Rows are keyed and compared by `documentKey`, because a ticket and a note may share an id. The
  // badge counts the documents, not the closing row: an original with two notes shows 3 above four
  // rows.
  return (
    <CollapsibleSection
      grouped
      title="Documentos relacionados"
      subtitle={`${documents.length} registrados — original + ajustes`}
      icon={Files}
      iconTone="info"
      trailing={<Badge>{documents.length}</Badge>}
    >
      <ul className="ticket-documents">
        {documents.map((doc) => (
          <DocumentRow
            key={documentKey(doc)}
            doc={doc}
            isSelected={documentKey(doc) === selectedDocumentKey}
            onSelect={() => onDocumentSelect(doc)}
            onPrintUpTo={() => onPrintConsolidatedUpTo(doc)}
          />
        ))}
        <li>
          <button
            type="button"
            className="ticket-entry"
            aria-pressed={selectedDocumentKey === null}
            onClick={() => onDocumentSelect(null)}
          >
            <EntryHead icon={Files} tone="info" title="Consolidado actual">
              <small>Todos los ajustes aplicados</small>
            </EntryHead>
          </button>
        </li>
      </ul>
    </CollapsibleSection>
  )
}

/**
 * The sign is text put before the formatted total, so a credit note of 5 shows a minus and the
 * original no sign.
 */
const DOCUMENTS = {
  ORIGINAL: { label: "Original", sign: "", icon: ReceiptText, tone: "neutral" },
  CREDIT_NOTE: { label: "Nota crédito", sign: "-", icon: FileMinus, tone: "bad" },
  DEBIT_NOTE: { label: "Nota débito", sign: "+", icon: FilePlus, tone: "good" },
} as const

function DocumentRow({
  doc,
  isSelected,
  onSelect,
  onPrintUpTo,
}: {
  doc: TicketDocument
  isSelected: boolean
  onSelect: () => void
  onPrintUpTo: () => Promise<void>
}) {
  const { label, sign, icon, tone } = DOCUMENTS[doc.documentType]
  // Held by the row, so printing up to one note doesn't disable the buttons of the others.
  const [isPrinting, runPrint] = useRunning()
  const title = (
    <>
      <span className={`font-mono is-${tone}`}>{doc.documentNumber}</span> <Badge tone={tone}>{label}</Badge>
    </>
  )
  // The print button sits beside the row's button, not in it: HTML allows no button inside
  // another, and a print click would also select the document.
  return (
    <li>
      <button type="button" className="ticket-entry" aria-pressed={isSelected} onClick={onSelect}>
        <EntryHead icon={icon} tone={tone} title={title}>
          <WhenAndWho {...doc} />
        </EntryHead>
        <b className={`money is-${tone}`}>{sign + formatCurrency(doc.total)}</b>
      </button>
      {isAdjustment(doc) && (
        <IconButton
          icon={Printer}
          label="Imprimir consolidado hasta este documento"
          aria-disabled={isPrinting}
          onClick={() => runPrint(onPrintUpTo)}
        />
      )}
    </li>
  )
}
