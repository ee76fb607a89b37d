/*
 * Converts between the stored list of margins and three fixed form fields, and validates the
 * fields in between. Gaps are allowed in the form but vanish in the payload: null, 15, null is
 * sent as [15] and comes back in margin1.
 */
import { z } from "zod"
import { HIGHEST_MARGIN, LOWEST_MARGIN, type PosMarginsConfig } from "../../../common/access/app-settings.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"

export const MARGIN_FIELDS = ["margin1", "margin2", "margin3"] as const

const margin = z.number().nullable()

/** While the check is off nobody needs the margins, and none of them stands in the way of saving. */
export const posMarginsSchema = z
  .object({ enabled: z.boolean(), margin1: margin, margin2: margin, margin3: margin })
  .superRefine((values, context) => {
    if (!values.enabled) return
    const refuse = (field: string, message: string) =>
      context.addIssue({ code: "custom", path: [field], message })
    // The last filled margin, even one that was out of range. Empty fields leave it alone, so 30,
    // null, 20 is refused at margin3.
    let before: number | null = null
    for (const field of MARGIN_FIELDS) {
      const value = values[field]
      if (value === null) continue
      if (value < LOWEST_MARGIN || value > HIGHEST_MARGIN)
        refuse(
          field,
          `Debe estar entre ${formatNumber(LOWEST_MARGIN, 2)} y ${formatNumber(HIGHEST_MARGIN, 2)}`,
        )
      else if (before !== null && value <= before) refuse(field, "Cada margen debe ser mayor que el anterior")
      before = value
    }
    // Still null only when all three fields were empty.
    if (before === null) refuse("margin1", "Define al menos un margen cuando la validación está activa")
  })

export type PosMarginsValues = z.infer<typeof posMarginsSchema>

export const toFormValues = ({ enabled, margins }: PosMarginsConfig): PosMarginsValues => ({
  enabled,
  margin1: margins[0] ?? null,
  margin2: margins[1] ?? null,
  margin3: margins[2] ?? null,
})

/**
 * While the switch is off the list goes out empty, whatever the fields hold.
 */
export const toPayload = ({ enabled, ...fields }: PosMarginsValues): PosMarginsConfig => ({
  enabled,
  margins: enabled ? MARGIN_FIELDS.map((field) => fields[field]).filter((value) => value !== null) : [],
})
