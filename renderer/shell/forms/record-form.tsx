import { hashKey } from "@tanstack/react-query"
import { type ReactNode, useRef } from "react"
import type { DefaultValues, FieldValues } from "react-hook-form"
import type { z } from "zod"
import { useSchemaForm } from "./form-fields.tsx"
import { FreshRead, type Reading } from "./fresh-read.tsx"

// A person's save changes what that person touched, and nothing else: others edit the same record meanwhile.

/** A stored record as a form finds it, and the way to read it once more when the form saves. */
export interface OpenRecord<Stored> {
  stored: Stored
  read: () => Promise<Stored>
}

/** For a form that makes something new. */
export const NOTHING_STORED: OpenRecord<undefined> = { stored: undefined, read: async () => undefined }

/** Reads a record for the form that edits it. */
export const RecordRead = <Stored,>({
  children,
  ...reading
}: Reading<Stored> & { children: (record: OpenRecord<Stored>) => ReactNode }) => (
  <FreshRead {...reading}>{(stored) => children({ stored, read: reading.read })}</FreshRead>
)

/** What a form says once about the record that it edits. */
export interface RecordShape<Stored, Values extends FieldValues> {
  schema: z.ZodType<Values, Values>
  /** Fills the form when it opens, and with what others have changed when it saves. */
  toValues: (stored: Stored) => Values
  /** Drops what the form works out by itself: a field counts as touched only when the rest of it differs. */
  typed?: (values: Values) => FieldValues
  /** Why what was typed can't be joined to what others have changed; `isTouched` tells what was typed. */
  clash?: (before: Stored, now: Stored, isTouched: (field: string) => boolean) => string | false
}

const OTHERS_CHANGED =
  "Otra persona cambió estos datos mientras los editabas, y no cuadran con lo que escribiste: revisa los campos marcados."

const isSame = (one: unknown, other: unknown) => hashKey([one]) === hashKey([other])

/**
 * The form of a stored record. Its `save` hands over the values to send: those that the person touched, and the others
 * as they are stored by now. When it fails, the form shows the same.
 */
export function useRecordForm<Stored, Values extends FieldValues>(
  { stored, read }: OpenRecord<Stored>,
  { schema, toValues, typed = (values) => values, clash }: RecordShape<Stored, Values>,
  mode?: Parameters<typeof useSchemaForm>[2],
) {
  const filled = useRef<{ stored: Stored; values: Values }>(null)
  filled.current ??= { stored, values: toValues(stored) }
  const form = useSchemaForm(schema, filled.current.values as DefaultValues<Values>, mode)

  const fill = (stored: Stored, values = toValues(stored)) => {
    filled.current = { stored, values }
    form.reset(values)
  }

  async function save<Reply>(
    checked: Values,
    send: (values: Values, stored: Stored) => Promise<Reply>,
  ): Promise<Reply> {
    const before = filled.current!
    const [inForm, atFirst] = [typed(form.getValues()), typed(before.values)]
    const isTouched = (field: string) => !isSame(inForm[field], atFirst[field])
    const stored = await read()
    const now = toValues(stored)
    if (isSame(now, before.values)) return send(checked, stored)

    const values = Object.fromEntries(
      Object.entries(checked).map(([field, value]) => [field, isTouched(field) ? value : now[field]]),
    ) as Values
    fill(stored, now)
    form.reset(values, { keepDefaultValues: true })
    const refusal = clash?.(before.stored, stored, isTouched) || (!(await form.trigger()) && OTHERS_CHANGED)
    if (refusal) throw new Error(refusal)
    return send(values, stored)
  }
  return { form, save, fill }
}
