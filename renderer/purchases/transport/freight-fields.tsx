/*
 * Shows freight cost and kilos side by side as controlled number inputs. It keeps no state: the
 * parent passes both values in, receives each typed change, and decides which input is disabled.
 */
import type { ReactNode } from "react"
import { Field } from "../../shell/kit/fields/field.tsx"
import { TypedNumber, type TypedNumberProps } from "../../shell/kit/fields/typed-number.tsx"

/** What a carrier is owed for a purchase, and what they carried. */
export const FreightFields = ({
  separator,
  costLabel,
  cost,
  onCost,
  costDisabled,
  costError,
  costHint,
  autoFocus,
  kilos,
  onKilos,
  kilosDisabled,
}: Pick<TypedNumberProps, "separator"> & {
  costLabel: string
  /**
   * A cost of 0 is handed to the input as null, so the placeholder shows instead of a typed zero.
   */
  cost: number
  /** 0 for an emptied field. */
  onCost(cost: number): void
  costDisabled: boolean
  costError?: ReactNode
  costHint?: ReactNode
  autoFocus?: boolean
  /**
   * Unlike the cost, null passes through unchanged in both directions, so emptied kilos stay
   * distinct from 0.
   */
  kilos: number | null
  onKilos(kilos: number | null): void
  kilosDisabled: boolean
}) => (
  <div className="grid grid-cols-2 items-start gap-3">
    <Field label={costLabel} error={costError} hint={costHint}>
      <TypedNumber
        prefix="$ "
        separator={separator}
        placeholder="$ 0"
        decimalScale={2}
        value={cost || null}
        onType={(typed) => onCost(typed ?? 0)}
        disabled={costDisabled}
        autoFocus={autoFocus}
      />
    </Field>
    <Field label="Total kilos">
      <TypedNumber
        suffix=" kg"
        separator={separator}
        placeholder="0"
        decimalScale={3}
        value={kilos}
        onType={onKilos}
        disabled={kilosDisabled}
      />
    </Field>
  </div>
)
