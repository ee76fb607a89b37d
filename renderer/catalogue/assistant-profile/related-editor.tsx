/*
 * Edits the products related to one product: a kind is chosen first, then a product is searched,
 * and picking it adds the pair. The list itself belongs to the parent; each change goes out
 * through onChange as a new list and comes back as a prop. Only the chosen kind and the search
 * text are kept here. The rules about repeats, the product itself and the maximum sit in
 * upsertRelated, and the search leaves out beforehand what those rules would turn away.
 */
import { X } from "lucide-react"
import { useMemo, useState } from "react"
import type { RelatedProduct, RelationKind } from "../../../common/catalogue/assistant-profile.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Combobox } from "../../shell/kit/fields/combobox.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import { useProducts } from "../product-service.ts"
import { FieldBlock } from "./field-block.tsx"
import { PROFILE_LIMITS, RELATED_KIND_OPTIONS, removeAt, upsertRelated } from "./profile-form.ts"

const MAX_RELATED_OPTIONS = 30

const productFinder = textFinder<NormalizedProduct>(({ name }) => [name])

/**
 * Accepts any string, since a stored kind may not be among the options; the list below then shows
 * the raw kind with no tone.
 */
const kindOf = (kind: string) => RELATED_KIND_OPTIONS.find(({ value }) => value === kind)

interface RelatedProps {
  productId: number
  related: readonly RelatedProduct[]
  onChange: (related: readonly RelatedProduct[]) => void
}

export function RelatedEditor({ productId, related, onChange }: RelatedProps) {
  // The kind outlives a pick, so several products of the same kind can be added in a row. Its hint
  // is found without a check because the select offers only kinds from the options.
  const [kind, setKind] = useState<RelationKind>("upgrade")
  return (
    <FieldBlock title="Productos relacionados" hint={kindOf(kind)!.hint}>
      {related.length < PROFILE_LIMITS.related && (
        <div className="related-row">
          <Select value={kind} onValueChange={(chosen) => setKind(chosen as RelationKind)}>
            <SelectTrigger aria-label="Tipo de relación">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {RELATED_KIND_OPTIONS.map(({ value, label }) => (
                <SelectItem key={value} value={value}>
                  {label}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
          <ProductSearch
            productId={productId}
            related={related}
            onPick={(product) => onChange(upsertRelated(related, { ...product, kind }, productId))}
          />
        </div>
      )}
      {related.length > 0 && (
        <ul className="related-list">
          {related.map(({ product_id, kind: itsKind, name }, index) => (
            <li key={product_id}>
              <Badge tone={kindOf(itsKind)?.tone}>{kindOf(itsKind)?.label ?? itsKind}</Badge>
              <Cut text={name} />
              <RemoveButton
                icon={X}
                label={`Quitar ${name}`}
                onClick={() => onChange(removeAt(related, index))}
              />
            </li>
          ))}
        </ul>
      )}
    </FieldBlock>
  )
}

function ProductSearch({
  productId,
  related,
  onPick,
}: Omit<RelatedProps, "onChange"> & { onPick: (product: Omit<RelatedProduct, "kind">) => void }) {
  const { data: products, error } = useProducts()
  const [search, setSearch] = useState("")
  // Depends on the products alone, so typing doesn't prepare the finder again.
  const find = useMemo(() => productFinder(products), [products])
  const options = useMemo(() => {
    // The product itself counts as taken: for product 7 with 9 already related, neither 7 nor 9 is
    // offered.
    const taken = new Set([productId, ...related.map(({ product_id }) => product_id)])
    // Filtering comes before take, so archived and taken products use up none of the 30 places.
    // The iterator is lazy and stops looking once 30 are found.
    return find(search)
      .values()
      .filter(({ id, archived }) => !archived && !taken.has(id))
      .take(MAX_RELATED_OPTIONS)
      .map(({ id, name, parent_id }) => ({
        value: String(id),
        label: name,
        hint: parent_id !== null && "— presentación",
      }))
      .toArray()
  }, [find, related, productId, search])

  return (
    <Combobox
      ariaLabel="Buscar producto"
      placeholder="Buscar producto…"
      searchPlaceholder="Escribe el nombre…"
      emptyText={error ? "No se pudieron cargar los productos" : "Sin resultados"}
      options={options}
      value={null}
      manualFiltering
      onSearchChange={setSearch}
      onChange={(value) => {
        // The option carries the id as text, so it is turned back into a number to find the
        // product. Nothing is picked if the product has left the list meanwhile.
        const product = products.find(({ id }) => id === Number(value))
        if (product) onPick({ product_id: product.id, name: product.name })
        setSearch("")
      }}
    />
  )
}
