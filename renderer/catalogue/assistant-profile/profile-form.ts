/*
 * Keeps the rules of the assistant profile form as functions that build new values and leave their
 * arguments alone. A saved profile becomes a form in toProfileForm, is edited through the tag,
 * attribute and related-product helpers, and leaves as a payload from validateProfileForm. A
 * model's reply passes readSuggestion before applySuggestion merges it, and diffSuggestion then
 * compares the form before and after to mark what is new. Tags and attribute names are compared
 * through key, so letter case and outer spaces never tell two apart.
 */
import { z } from "zod"
import type {
  AssistantProfile,
  AssistantProfilePayload,
  AssistantProfileSuggestion,
  ProductAttribute,
  RelatedProduct,
  RelationKind,
} from "../../../common/catalogue/assistant-profile.ts"
import type { Tone } from "../../shell/kit/badge.tsx"

export interface AssistantProfileForm extends AssistantProfile {
  description: string
}

export const PROFILE_LIMITS = {
  description: 500,
  /** Of the uses, and of the aliases. */
  listItems: 20,
  attributes: 15,
  attributeName: 40,
  attributeValue: 120,
  related: 10,
}

export const RELATED_KIND_OPTIONS: { value: RelationKind; label: string; hint: string; tone: Tone }[] = [
  {
    value: "upgrade",
    label: "Versión superior",
    hint: "Una opción mejor o más completa, para ofrecerla antes de cerrar la venta.",
    tone: "primary",
  },
  {
    value: "alternative",
    label: "Alternativa",
    hint: "Lo que se ofrece cuando este producto se agota o no convence.",
    tone: "info",
  },
  {
    value: "complement",
    label: "Complemento",
    hint: "Lo que el cliente suele llevar junto con este producto.",
    tone: "good",
  },
]

/**
 * Null and undefined both give the blank form that isProfileEmpty compares with. The lists are the
 * profile's own arrays and no copies, so an edit must build a new array, as the helpers below do,
 * or it would change the saved profile too.
 */
export const toProfileForm = (profile: AssistantProfile | null | undefined): AssistantProfileForm => ({
  description: profile?.description ?? "",
  uses: profile?.uses ?? [],
  attributes: profile?.attributes ?? [],
  aliases: profile?.aliases ?? [],
  related: profile?.related ?? [],
})

/**
 * Inner runs of spaces shrink to one here because key trims only the ends; without this, "agua
 * fría" and "agua fría" would count as two tags.
 */
export const cleanTag = (text: string) => text.trim().replace(/\s+/g, " ")

const key = (text: string) => text.trim().toLowerCase()

/** Several at once, as they are pasted; what is there already or finds no room is left out. */
export function addTags(current: readonly string[], raw: string): string[] {
  const tags = [...current]
  const known = new Set(tags.map(key))
  for (const piece of raw.split(/[,\r\n]/)) {
    const tag = cleanTag(piece)
    // Repeats are skipped before the room is checked, and a new tag joins the known ones at once:
    // "Té, té, café" pasted into an empty list gives "Té" and "café".
    if (!tag || known.has(key(tag))) continue
    if (tags.length >= PROFILE_LIMITS.listItems) break
    known.add(key(tag))
    tags.push(tag)
  }
  return tags
}

/**
 * An index past the end removes nothing, but a negative one counts from the end, so -1 would take
 * the last item.
 */
export const removeAt = <Item>(list: readonly Item[], index: number): Item[] => list.toSpliced(index, 1)

export const addAttributeRow = (rows: readonly ProductAttribute[]): ProductAttribute[] => [
  ...rows,
  { name: "", value: "" },
]

export const updateAttribute = (
  rows: readonly ProductAttribute[],
  index: number,
  change: Partial<ProductAttribute>,
): ProductAttribute[] => rows.with(index, { ...rows[index]!, ...change })

export function upsertRelated(
  related: readonly RelatedProduct[],
  item: RelatedProduct,
  selfId: number,
): readonly RelatedProduct[] {
  if (item.product_id === selfId) return related
  const place = related.findIndex(({ product_id }) => product_id === item.product_id)
  // A product already listed takes the new item in its old place, even when the list is full,
  // since nothing is added.
  if (place >= 0) return related.with(place, item)
  return related.length >= PROFILE_LIMITS.related ? related : [...related, item]
}

const text = z.union([z.string(), z.number().transform(String)])
/**
 * One entry that is neither text nor number empties the whole list: ["a", 2] gives "a" and "2",
 * but ["a", null] gives nothing.
 */
const texts = z.array(text).catch([])
/**
 * Each field catches its own failure, so malformed attributes leave the uses intact. A reply that
 * is no object at all still fails the parse, and readSuggestion then returns an empty suggestion.
 */
const suggestionSchema = z.object({
  description: text.catch(""),
  uses: texts,
  aliases: texts,
  attributes: z.array(z.object({ name: text, value: text })).catch([]),
})

/** A model wrote it: a part of another form than asked is left out, and the rest serves. */
export const readSuggestion = (reply: unknown): AssistantProfileSuggestion =>
  suggestionSchema.safeParse(reply).data ?? {}

/** Adds what the form lacks; what somebody wrote stays. */
export function applySuggestion(
  form: AssistantProfileForm,
  suggestion: AssistantProfileSuggestion,
): AssistantProfileForm {
  const attributes = [...form.attributes]
  const known = new Set(attributes.map(({ name }) => key(name)))
  for (const { name, value } of suggestion.attributes ?? []) {
    if (!name.trim() || known.has(key(name))) continue
    // Rows already in the form count against the limit, blank ones too: with 14 rows, one more
    // attribute fits.
    if (attributes.length >= PROFILE_LIMITS.attributes) break
    known.add(key(name))
    attributes.push({ name: name.trim(), value: value.trim() })
  }
  // The lists are joined with commas because addTags splits on them, so a suggested use that
  // contains a comma arrives as two tags. A description of nothing but blanks counts as missing
  // and is replaced.
  return {
    ...form,
    description: form.description.trim() ? form.description : (suggestion.description ?? "").trim(),
    uses: addTags(form.uses, (suggestion.uses ?? []).join()),
    aliases: addTags(form.aliases, (suggestion.aliases ?? []).join()),
    attributes,
  }
}

/** What the last suggestion added, by lower-case text. */
export interface SuggestionMarks {
  description: boolean
  uses: ReadonlySet<string>
  aliases: ReadonlySet<string>
  attributes: ReadonlySet<string>
}

export const EMPTY_MARKS: SuggestionMarks = {
  description: false,
  uses: new Set(),
  aliases: new Set(),
  attributes: new Set(),
}

const namesOf = (rows: readonly ProductAttribute[]) =>
  rows.map(({ name }) => name).filter((name) => name.trim())

const added = (before: readonly string[], after: readonly string[]) =>
  new Set(after.map(key)).difference(new Set(before.map(key)))

export const diffSuggestion = (
  before: AssistantProfileForm,
  after: AssistantProfileForm,
): SuggestionMarks => ({
  description: !before.description.trim() && Boolean(after.description.trim()),
  uses: added(before.uses, after.uses),
  aliases: added(before.aliases, after.aliases),
  attributes: added(namesOf(before.attributes), namesOf(after.attributes)),
})

export const isMarked = (marks: ReadonlySet<string>, text: string) => marks.has(key(text))

/** Of those that are still in the form. */
export const countMarks = (marks: SuggestionMarks, form: AssistantProfileForm): number => {
  const count = (set: ReadonlySet<string>, texts: string[]) =>
    texts.filter((text) => isMarked(set, text)).length
  return (
    Number(marks.description) +
    count(marks.uses, form.uses) +
    count(marks.aliases, form.aliases) +
    count(marks.attributes, namesOf(form.attributes))
  )
}

/** As it would be saved, but for what is wrong with it. */
const toProfilePayload = ({ description, uses, aliases, attributes, related }: AssistantProfileForm) => ({
  description: description.trim(),
  uses,
  aliases,
  attributes: attributes
    .map(({ name, value }) => ({ name: name.trim(), value: value.trim() }))
    .filter(({ name, value }) => name || value),
  related: related.map(({ product_id, kind }) => ({ product_id, kind })),
})

/** Blanks that a save would drop are no change. */
export const isProfileDirty = (form: AssistantProfileForm, saved: AssistantProfileForm) =>
  JSON.stringify(toProfilePayload(form)) !== JSON.stringify(toProfilePayload(saved))

export const isProfileEmpty = (form: AssistantProfileForm) => !isProfileDirty(form, toProfileForm(null))

export interface ProfileErrors {
  description?: string
  attributes?: string
}

export function validateProfileForm(
  form: AssistantProfileForm,
): { errors: ProfileErrors; payload?: undefined } | { payload: AssistantProfilePayload } {
  const payload = toProfilePayload(form)
  const errors: ProfileErrors = {}
  if (payload.description.length > PROFILE_LIMITS.description)
    errors.description = `La descripción no puede superar ${PROFILE_LIMITS.description} caracteres.`
  // Rows with both halves blank are already gone from the payload, so this catches only those that
  // were left half filled.
  if (payload.attributes.some(({ name, value }) => !name || !value))
    errors.attributes = 'Cada característica necesita nombre y valor (ej. "Compartimentos: 2").'
  if (errors.description || errors.attributes) return { errors }
  // Long names and values are cut without an error, unlike the description: a name of 45
  // characters is sent as its first 40.
  const attributes = payload.attributes.map(({ name, value }) => ({
    name: name.slice(0, PROFILE_LIMITS.attributeName),
    value: value.slice(0, PROFILE_LIMITS.attributeValue),
  }))
  return { payload: { ...payload, attributes } }
}
