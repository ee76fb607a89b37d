import { hashKey } from "@tanstack/react-query"
import { type ReactNode, useRef } from "react"
import type { DefaultValues, FieldValues } from "react-hook-form"
import type { z } from "zod"
import { ApiError, failureText } from "../http/api-error.ts"
import { useSchemaForm } from "./form-fields.tsx"
import { FreshRead, type Reading } from "./fresh-read.tsx"

// Two people may edit the same record: one changes the price, the other the name. Each save changes only what its person
// touched, so both changes stay.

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

/** What the form of one kind of record tells `useRecordForm`. */
export interface RecordShape<Stored, Values extends FieldValues> {
  schema: z.ZodType<Values, Values>
  /** The fields' values for a stored record, when the form opens and again when it saves. */
  toValues: (stored: Stored) => Values
  /** Leaves out what the form works out by itself, such as a margin. Only what a person typed makes a field touched. */
  typed?: (values: Values) => FieldValues
  /** Refuses a save, with its reason, where what was typed doesn't go with what others have changed. */
  clash?: (before: Stored, now: Stored, isTouched: (field: string) => boolean) => string | false
}

const OTHERS_CHANGED =
  "Otra persona cambió estos datos mientras los editabas, y no cuadran con lo que escribiste: revisa los campos marcados."

export const isSame = (one: unknown, other: unknown) => hashKey([one]) === hashKey([other])

/** The values of the touched fields as they were typed, and all others as they are stored now. */
export const keepOthersChanges = <Values extends object>(
  typed: Values,
  now: Values,
  isTouched: (field: keyof Values & string) => boolean,
) => {
  const fields = Object.keys(typed) as (keyof Values & string)[]
  return Object.fromEntries(fields.map((field) => [field, (isTouched(field) ? typed : now)[field]])) as Values
}

interface Filled<Stored, Values> {
  stored: Stored
  values: Values
  /** What was sent since, when no answer came. */
  unheard?: { values: Values; isDoneByNow: NonNullable<ApiError["isDoneByNow"]> }
}

/**
 * The form of a stored record. Its `save` reads the record again and gives `send` the values: the touched ones as they
 * were typed, the others as they are stored now. If the save fails, the form shows the same values.
 */
export function useRecordForm<Stored, Values extends FieldValues>(
  { stored, read }: OpenRecord<Stored>,
  { schema, toValues, typed = (values) => values, clash }: RecordShape<Stored, Values>,
  mode?: Parameters<typeof useSchemaForm>[2],
) {
  const filled = useRef<Filled<Stored, Values>>(null)
  filled.current ??= { stored, values: toValues(stored) }
  const form = useSchemaForm(schema, filled.current.values as DefaultValues<Values>, mode)

  const fill = (stored: Stored) => {
    filled.current = { stored, values: toValues(stored) }
    form.reset(filled.current.values)
  }

  /** Joins what was typed to the record as it is now. `checked` is what the schema has made of the form's values. */
  const join = (stored: Stored, inForm: Values, checked = inForm) => {
    const before = filled.current!
    // Nobody else changes a new record, whose form keeps the day on which it was opened.
    if (stored === undefined) return { values: checked }
    const now = toValues(stored)
    const [mine, atFirst, theirs] = [typed(inForm), typed(before.values), typed(now)]
    const isTouched = (field: string) => !isSame(mine[field], atFirst[field])
    // If all that was typed is stored already, an earlier try did it, and its answer was lost.
    const isNews = Object.keys(mine).some((field) => isTouched(field) && !isSame(mine[field], theirs[field]))
    return {
      values: isSame(now, before.values) ? checked : keepOthersChanges(checked, now, isTouched),
      clashes: isNews && clash?.(before.stored, stored, isTouched),
    }
  }

  /** Shows what others have changed by now, and keeps what was typed. */
  const follow = (stored: Stored) => {
    const inForm = form.getValues()
    const { values } = join(stored, inForm)
    if (values === inForm) {
      filled.current!.stored = stored
      return
    }
    fill(stored)
    form.reset(values, { keepDefaultValues: true })
  }

  /** What an unanswered try has stored is touched no longer: a stock of 24, set again, would undo the sales since. */
  const readAfterLastTry = async () => {
    const before = filled.current!
    const { unheard } = before
    const isDone = await unheard?.isDoneByNow()
    const stored = await read()
    if (unheard && isDone) {
      before.values = unheard.values
      // Nobody has changed it since: the try's own change must not clash as a colleague's.
      if (isSame(typed(toValues(stored)), typed(unheard.values))) before.stored = stored
    }
    return stored
  }

  async function save<Reply>(
    checked: Values,
    send: (values: Values, stored: Stored) => Promise<Reply>,
  ): Promise<Reply> {
    const inForm = form.getValues()
    const stored = await readAfterLastTry().catch((failure) => {
      throw new Error(`No se guardó. ${failureText(failure, "No se pudo leer lo que hay guardado ahora.")}`)
    })
    const { values, clashes } = join(stored, inForm, checked)
    const refusal = clashes || (values !== checked && !schema.safeParse(values).success && OTHERS_CHANGED)
    if (refusal) {
      follow(stored)
      await form.trigger()
      throw new Error(refusal)
    }
    // Only after a failure: a form that is filled takes keys again, and this one may be about to close.
    return send(values, stored).catch((failure) => {
      follow(stored)
      const isDoneByNow = failure instanceof ApiError && failure.isDoneByNow
      if (isDoneByNow) filled.current!.unheard = { values, isDoneByNow }
      throw failure
    })
  }
  return { form, save, fill, follow }
}
