/*
 * Decides whether a receipt gets room to write on by hand, and prints that room. The ticket's kind
 * and the settings that were read become two flags, which are all that the rendering needs.
 * Settings that could not be read count as off, so the receipt then goes without these spaces.
 */
import type { PrintTicketType, TicketPrintSettings } from "../../common/printing/ticket-print.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { type LanResult, lanGet } from "../service-access/lan/lan-client.ts"
import type { PrinterClient } from "./printer-client.ts"

// Room on a receipt for remarks and a signature. Only the cloud service keeps this setting.

export interface HandwrittenSpaces {
  show_observations_space: boolean
  show_signature_space: boolean
}

const DEFAULT_TICKET_PRINT_SETTINGS: TicketPrintSettings = {
  observations_enabled: false,
  signature_enabled: false,
}

const OBSERVATIONS_LABEL = "Observaciones: "
const HANDWRITTEN_LINE_WIDTH = 44
const OBSERVATIONS_EXTRA_LINES = 2
const SIGNATURE_LINE_WIDTH = 30

export const readTicketPrintSettings = () =>
  lanGet("/app-settings/ticket-print", () => DEFAULT_TICKET_PRINT_SETTINGS)

/**
 * The order test comes first, so an order on credit is still "ORDER". A "LOAN" without credit
 * gives "CREDIT".
 */
export function resolvePrintTicketType({ ticketType, credit }: TicketView): PrintTicketType {
  if (ticketType === "ORDER") return "ORDER"
  // Lent goods are owed too: whoever signs for a credit signs for them.
  return credit || ticketType === "LOAN" ? "CREDIT" : "SALE"
}

/** A setting without a list means every kind. */
const appliesTo = (kinds: PrintTicketType[] | undefined, kind: PrintTicketType) =>
  !Array.isArray(kinds) || kinds.includes(kind)

/**
 * Both the switch and the kind must agree: with signatures enabled for ["CREDIT"], a "SALE" gets
 * no line to sign on, but it does if the list is absent.
 */
export const toHandwrittenSpaceFlags = (
  { payload: settings }: LanResult<TicketPrintSettings>,
  kind: PrintTicketType,
): HandwrittenSpaces => ({
  show_observations_space:
    settings?.observations_enabled === true && appliesTo(settings.observations_ticket_types, kind),
  show_signature_space:
    settings?.signature_enabled === true && appliesTo(settings.signature_ticket_types, kind),
})

export function renderHandwrittenSpaces(printer: PrinterClient, spaces: HandwrittenSpaces) {
  if (!spaces.show_observations_space && !spaces.show_signature_space) return
  const printAfter = (blankLines: number, text: string) => {
    for (let line = 0; line < blankLines; line++) printer.newLine()
    printer.println(text)
  }
  printer.alignCenter()
  if (spaces.show_observations_space) {
    // The label takes 15 of the 44 columns, so 29 underscores follow it and the line is as wide as
    // the two below.
    printAfter(2, OBSERVATIONS_LABEL.padEnd(HANDWRITTEN_LINE_WIDTH, "_"))
    for (let line = 0; line < OBSERVATIONS_EXTRA_LINES; line++)
      printAfter(1, "_".repeat(HANDWRITTEN_LINE_WIDTH))
  }
  if (spaces.show_signature_space) {
    printAfter(3, "_".repeat(SIGNATURE_LINE_WIDTH))
    printer.println("Firma")
  }
  printer.newLine()
  printer.alignLeft()
}
