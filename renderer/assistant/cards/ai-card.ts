/*
 * Checks untrusted card data against one schema per kind and returns a typed card or undefined.
 * parseCard first brings the accepted layouts to one flat object, and the union then picks the
 * schema by kind, and for treasury cards by operation as well. Fields with a catch fall back to a
 * default; a fault in any other field refuses the whole card. The exported types are inferred from
 * the schemas, so a change to a schema changes them too.
 */
import { z } from "zod"

/*
 * What the assistant sends to show an action that it prepared or performed. It comes from outside, and again
 * from the stored conversation: a card that breaks a rule is none.
 */

const isFilled = (text: string) => text.trim() !== ""

const filledText = z.string().refine(isFilled)
/**
 * Blank text counts as null, but a missing key is still refused unless the field adds a catch, as
 * the note of a sale line does.
 */
const textOrNull = z
  .string()
  .transform((text) => (isFilled(text) ? text : null))
  .nullable()
/**
 * A missing, textual or infinite number becomes null here, where a plain z.number() would refuse
 * the card.
 */
const numberIfAny = z.number().nullable().catch(null)
const positive = z.number().positive()
const notNegative = z.number().nonnegative()
const moment = z.string().refine((text) => !Number.isNaN(Date.parse(text)))
/**
 * Drops the entries that are not text instead of refusing the list: [7, "", "Revisa"] leaves ""
 * and "Revisa".
 */
const textsIn = (list: unknown[]) => list.filter((entry) => typeof entry === "string")

/**
 * An unknown or missing status reads as "pending", so a preview that arrives without one counts as
 * waiting.
 */
const status = z.enum(["pending", "superseded", "confirmed"]).catch("pending")

/**
 * Quantities, prices and totals must be right in every line, while labels, profit and notes may
 * fail on their own. One bad line refuses the card, so a sale is not shown in part.
 */
const salePreview = z.object({
  kind: z.literal("sale_preview"),
  customer: z.string(),
  lines: z
    .array(
      z.object({
        line: z.number(),
        product: z.string(),
        size: z.string().nullable().catch(null),
        quantity: z.number(),
        unit_price: z.number(),
        price_label: z.string().catch(""),
        total: z.number(),
        profit: numberIfAny,
        margin: numberIfAny,
        note: textOrNull.catch(null),
      }),
    )
    .min(1),
  total: z.number(),
  profit: numberIfAny,
  margin: numberIfAny,
  warnings: z.array(z.unknown()).catch([]).transform(textsIn),
  status,
})

/**
 * The id may be lost without losing the card: "41" or 2.5 becomes null.
 */
const saleCreated = z.object({
  kind: z.literal("sale_created"),
  sale_id: z.int().positive().nullable().catch(null),
  ticket_number: z.string(),
  customer: z.string(),
  lines: z.number().catch(0),
  total: z.number(),
})

const previewSide = z.object({
  name: filledText,
  kind: filledText,
  balance: z.number(),
  balance_after: z.number(),
})

/**
 * Both members repeat the kind because the outer union tells cards apart by it before this one
 * looks at the operation.
 */
const treasuryPreview = z.discriminatedUnion("operation", [
  z.object({
    kind: z.literal("treasury_preview"),
    operation: z.literal("transfer"),
    amount: positive,
    from: previewSide,
    to: previewSide,
    status,
  }),
  z.object({
    kind: z.literal("treasury_preview"),
    operation: z.literal("adjust"),
    account: z.object({ name: filledText, kind: filledText }),
    balance: z.number(),
    target_balance: notNegative,
    difference: z.number().refine((difference) => difference !== 0),
    reason: z.string().catch(""),
    status,
  }),
])

const doneSide = z.object({ name: filledText, balance: z.number() })

const treasuryDone = z.discriminatedUnion("operation", [
  z.object({
    kind: z.literal("treasury_done"),
    operation: z.literal("transfer"),
    amount: positive,
    from: doneSide,
    to: doneSide,
  }),
  z.object({
    kind: z.literal("treasury_done"),
    operation: z.literal("adjust"),
    account: z.object({ name: filledText }),
    balance: z.number(),
    difference: z.number(),
  }),
])

/**
 * Stricter than a sale: a document, code or last cost that is unknown must be sent as null, and
 * leaving the key out refuses the card.
 */
const purchasePreview = z.object({
  kind: z.literal("purchase_preview"),
  supplier: z.object({ name: filledText, document: textOrNull }),
  invoice_reference: textOrNull,
  lines: z
    .array(
      z.object({
        product_name: filledText,
        sku_code: textOrNull,
        packaging_name: textOrNull,
        /** Units in one package. */
        packaging_value: positive,
        quantity: positive,
        /** Of one package, as is the last cost. */
        unit_cost: notNegative,
        iva_rate: notNegative,
        subtotal: z.number(),
        iva_amount: z.number(),
        total: z.number(),
        source_description: z.string(),
        last_cost: z.number().nullable(),
      }),
    )
    .min(1),
  excluded: z.array(z.object({ description: filledText, reason: z.string() })),
  warnings: z.array(z.unknown()).transform((list) => textsIn(list).filter(isFilled)),
  subtotal: z.number(),
  iva_total: z.number(),
  total: z.number(),
  expires_at: moment,
  status,
})

/**
 * This status belongs to the purchase, not to the conversation, and has no fallback: any other
 * value refuses the card.
 */
const purchaseCreated = z.object({
  kind: z.literal("purchase_created"),
  purchase_id: z.int().positive(),
  purchase_number: filledText,
  supplier_name: filledText,
  lines_count: z.int().nonnegative(),
  total: z.number(),
  status: z.literal("PENDING"),
})

const aiCard = z.discriminatedUnion("kind", [
  salePreview,
  saleCreated,
  treasuryPreview,
  treasuryDone,
  purchasePreview,
  purchaseCreated,
])

export type AiCard = z.infer<typeof aiCard>
/**
 * For the treasury kinds this is still a union of both operations, to be narrowed by operation.
 */
export type CardOf<Kind extends AiCard["kind"]> = Extract<AiCard, { kind: Kind }>
export type PreviewStatus = z.infer<typeof status>
export type SalePreviewLine = CardOf<"sale_preview">["lines"][number]
export type PreviewSide = z.infer<typeof previewSide>
export type DoneSide = z.infer<typeof doneSide>
export type PurchasePreviewLine = CardOf<"purchase_preview">["lines"][number]
export type ExcludedLine = CardOf<"purchase_preview">["excluded"][number]

const record = z.record(z.string(), z.unknown())

/** Reads a card as it is sent, with its fields under "data" or beside the kind, and as it is stored. */
export function parseCard(raw: unknown): AiCard | undefined {
  // A list, null or plain text is no record, so data is undefined and reading ends here.
  const sent = record.safeParse(raw).data
  if (!sent) return undefined
  const { kind } = sent
  // Stored cards have no data of their own, so their fields are taken from the top level.
  const fields = record.safeParse(sent.data).data ?? sent
  // A preview's status is the conversation's; a purchase's is a fact about the purchase.
  const { status } = kind === "purchase_created" ? fields : sent
  // Kind and status are written last so that fields of those names inside data cannot replace
  // them. Keys that a schema does not name, such as a status on a created sale, are stripped.
  return aiCard.safeParse({ ...fields, kind, status }).data
}
