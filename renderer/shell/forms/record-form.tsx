import { hashKey } from "@tanstack/react-query"
import { type ReactNode, useRef } from "react"
import type { DefaultValues, FieldValues, Path } from "react-hook-form"
import type { z } from "zod"
import { roundQuantity } from "../../../common/amounts.ts"
import { PURCHASE_CHANGED, RECORD_CHANGED } from "../../../common/refusal-codes.ts"
import { ApiError, codeOf, failureText } from "../http/api-error.ts"
import { useSchemaForm } from "./form-fields.tsx"
import { FreshRead, type Reading } from "./fresh-read.tsx"
import { joinRows } from "./join-rows.ts"

// Two people may edit the same record: one changes the price, the other the name. Each save changes only what its person
// touched, so both changes stay; in a list, the rows that they touched.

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
  /** What the form works out by itself, such as a margin. Only what a person typed makes a field touched. */
  workedOut?: readonly string[]
  /**
   * What belongs together, and what people call it: a number and its unit, or a price and the cost that only the record
   * has. Whoever changed one of them while somebody else changed another is told, and decides.
   */
  together?: Record<string, string>
  /**
   * Figures of the record that go on by themselves, as a stock does with every sale. Whoever types one changes it by what
   * it differs from the one that was shown: six broken eggs are six less, however many were sold meanwhile.
   */
  counted?: readonly string[]
}

const OUTDATED: unknown[] = [RECORD_CHANGED, PURCHASE_CHANGED]
const OTHERS_CHANGED =
  "Otra persona cambió estos datos mientras los editabas, y no cuadran con lo que escribiste: revisa los campos marcados."

const WORDS = new Intl.ListFormat("es")
const changedBeside = (names: Iterable<string>) =>
  `Otra persona cambió ${WORDS.format(names)} mientras editabas: revisa lo que escribiste, y guarda de nuevo.`

export const isSame = (one: unknown, other: unknown) => hashKey([one]) === hashKey([other])

/** A touched field as it was typed, and any other as it is stored now. Of a list that goes for each row. */
export function keepOthersChanges<Values extends object>(
  { first, typed, now }: { first: Values; typed: Values; now: Values },
  isSameAs = isSame,
  isTouched = (field: keyof Values & string) => !isSameAs(typed[field], first[field]),
): Values {
  const joinField = (field: keyof Values & string) => {
    const [before, mine, theirs]: unknown[] = [first[field], typed[field], now[field]]
    if (!isTouched(field)) return theirs
    const areLists = Array.isArray(before) && Array.isArray(mine) && Array.isArray(theirs)
    return areLists ? joinRows(before, mine, theirs, isSameAs) : mine
  }
  const fields = Object.keys(typed) as (keyof Values & string)[]
  return Object.fromEntries(fields.map((field) => [field, joinField(field)])) as Values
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
  { schema, toValues, workedOut = [], together = {}, counted = [] }: RecordShape<Stored, Values>,
  mode?: Parameters<typeof useSchemaForm>[2],
) {
  const filled = useRef<Filled<Stored, Values>>(null)
  filled.current ??= { stored, values: toValues(stored) }
  const form = useSchemaForm(schema, filled.current.values as DefaultValues<Values>, mode)

  const fill = (stored: Stored) => {
    filled.current = { stored, values: toValues(stored) }
    form.reset(filled.current.values)
  }

  /** A new row gets its id when it is saved. */
  const untyped = ["id", ...workedOut]
  const typedIn = (value: unknown) =>
    JSON.parse(JSON.stringify([value], (name, value) => (untyped.includes(name) ? undefined : value)))
  const isSameTyped = (one: unknown, other: unknown) => isSame(typedIn(one), typedIn(other))

  /** Joins what was typed to the record as it is now. `checked` is what the schema has made of the form's values. */
  const join = (stored: Stored, inForm: Values, checked = inForm) => {
    const before = filled.current!
    // Nobody else changes a new record, whose form keeps the day on which it was opened.
    if (stored === undefined) return { values: checked }
    const now = toValues(stored)
    const isTouched = (field: string) => !isSameTyped(inForm[field], before.values[field])
    // If all that was typed is stored already, an earlier try did it, and its answer was lost.
    const isNews = Object.keys(inForm).some(
      (field) => isTouched(field) && !isSameTyped(inForm[field], now[field]),
    )
    const joined = isSame(now, before.values)
      ? checked
      : keepOthersChanges({ first: before.values, typed: checked, now }, isSameTyped, isTouched)
    const moved = counted.flatMap((field) => {
      const [shown, current] = [before, { values: now, stored }].map(({ values, stored }) =>
        Number(values[field] ?? Object(stored)[field]),
      )
      const isMoved = isTouched(field) && typeof joined[field] === "number" && shown !== current
      return isMoved ? [[field, Math.max(roundQuantity(joined[field] + current! - shown!), 0)]] : []
    })
    return {
      values: moved.length > 0 ? { ...joined, ...Object.fromEntries(moved) } : joined,
      refusal:
        isNews && refuseHalves({ ...before.stored, ...before.values }, { ...stored, ...now }, isTouched),
    }
  }

  function refuseHalves(before: FieldValues, now: FieldValues, isTouched: (field: string) => boolean) {
    const parts = Object.keys(together)
    const theirs = parts.filter((part) => !isTouched(part) && !isSameTyped(before[part], now[part]))
    const names = new Set(theirs.map((part) => together[part]!))
    return names.size > 0 && parts.some(isTouched) && changedBeside(names)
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

  /** Shows the counted figures as they are by now, but for those that somebody has typed. */
  const keepCount = (stored: Stored) => {
    const before = filled.current!
    const now = toValues(stored)
    // What an unanswered try has sent follows too: `readAfterLastTry` may take it for what was shown.
    const shown = before.unheard ? [before, before.unheard] : [before]
    for (const field of counted as Path<Values>[]) {
      if (!shown.every(({ values }) => isSameTyped(form.getValues(field), values[field]))) continue
      for (const each of shown) each.values = { ...each.values, [field]: now[field] }
      before.stored = { ...before.stored, [field]: Object(stored)[field] }
      form.resetField(field, { defaultValue: now[field] })
    }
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
      if (isSameTyped(toValues(stored), unheard.values)) before.stored = stored
    }
    return stored
  }

  async function save<Reply>(
    checked: Values,
    send: (values: Values, stored: Stored) => Promise<Reply>,
    isRetry = false,
  ): Promise<Reply> {
    const inForm = form.getValues()
    const stored = await readAfterLastTry().catch((failure) => {
      throw new Error(`No se guardó. ${failureText(failure, "No se pudo leer lo que hay guardado ahora.")}`)
    })
    const { values, refusal } = join(stored, inForm, checked)
    const isRight = values === checked || schema.safeParse(values).success
    const reason = isRight ? refusal : OTHERS_CHANGED
    if (reason) {
      follow(stored)
      await form.trigger()
      throw new Error(reason)
    }
    // Only after a failure: a form that is filled takes keys again, and this one may be about to close.
    return send(values, stored).catch((failure) => {
      // Somebody has saved between the read and the write.
      if (OUTDATED.includes(codeOf(failure)) && !isRetry) return save(checked, send, true)
      follow(stored)
      const isDoneByNow = failure instanceof ApiError && failure.isDoneByNow
      if (isDoneByNow) filled.current!.unheard = { values, isDoneByNow }
      throw failure
    })
  }
  /** `stored` is the record as the form knows it by now. */
  return { form, save, fill, follow, keepCount, stored: filled.current.stored }
}
