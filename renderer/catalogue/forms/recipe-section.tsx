/*
 * Shows a combo's recipe: a line for each component with its cost and stock, and below them the
 * combo's cost and how many can be built. The form holds only ids and quantities; resolveLine
 * joins them to the catalogue, and the caller passes the result in as lines. Each row finds its
 * figures by index, so lines must keep the order of the form's components. The rows edit the form
 * through react-hook-form's context, so the section has to be rendered inside that form's
 * provider.
 */
import { Trash2 } from "lucide-react"
import { useMemo } from "react"
import { useController } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { computeComboStock, computeComponentCost } from "../../../common/catalogue/recipes.ts"
import { computeUnitCost } from "../../../common/catalogue/units.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { AmountField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Combobox, type ComboboxOption } from "../../shell/kit/fields/combobox.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Spinner } from "../../shell/kit/spinner.tsx"
import type { useBaseProducts } from "./base-products.ts"
import { useFormList } from "./form-list.tsx"
import { EMPTY_RECIPE_LINE } from "./product-payloads.ts"
import { type ComboValues, MAX_COMPONENTS } from "./product-schemas.ts"

/** A line with its component as the catalogue has it now; null while it has none. */
export function resolveLine(
  { component_product_id, quantity }: ComboValues["components"][number],
  bases: Map<number, NormalizedProduct>,
) {
  // An id of 0, a catalogue still loading and a product that isn't in it all end here as null,
  // which hides the figures of the line but leaves it editable.
  const component = bases.get(component_product_id)
  if (!component) return null
  const { cost, stock, packaging } = component
  return {
    quantity,
    packaging,
    component_cost: cost,
    component_stock: stock,
    component_packaging_value: packaging?.value ?? null,
  }
}

/**
 * Includes null, so that a line without a component can keep its place in the array.
 */
type ResolvedLine = ReturnType<typeof resolveLine>

// A component of its own, so that only the options in view are worked out.
const UnitCost = ({ of: { cost, packaging } }: { of: NormalizedProduct }) =>
  `${formatCurrency(computeUnitCost(cost, packaging?.value).toNumber())} / unidad`

export function RecipeSection({
  catalogue: { bases, isLoading, error, refetch },
  lines,
  cost,
}: {
  catalogue: ReturnType<typeof useBaseProducts>
  /**
   * One entry for each form line, nulls included. Dropping the nulls before passing them would
   * move the figures of later lines up to the wrong row.
   */
  lines: ResolvedLine[]
  /**
   * Worked out by the caller, unlike the number of buildable combos, which is computed here from
   * the lines.
   */
  cost: number
}) {
  const list = useFormList("components", {
    max: MAX_COMPONENTS,
    addLabel: "Agregar producto",
    fresh: EMPTY_RECIPE_LINE,
  })
  // Lines with no component are left out, so a recipe being filled in is counted by the components
  // it already has.
  const buildable = computeComboStock(lines.filter((line) => line !== null))
  // Kept until the catalogue changes: typing a quantity renders the section again, and each row
  // receives this same array. Ids become strings because the combobox compares strings.
  const options = useMemo(
    () =>
      [...bases.values()].map((base) => ({
        value: String(base.id),
        label: base.name,
        description: <UnitCost of={base} />,
      })),
    [bases],
  )

  // The rows stay on screen while the catalogue loads and after it fails. An index past the end of
  // lines reads as null, the same as a line without a component.
  return (
    <FormSection title="Receta del combo">
      <p className="fine-print">
        Elige los productos base que componen el combo y cuánto lleva de cada uno. La cantidad va en la unidad
        mínima del producto (gramos, mililitros, unidades…). Al vender el combo se descuenta esa cantidad del
        inventario de cada base.
      </p>
      {isLoading && (
        <p className="fine-print flex items-center gap-2" role="status">
          <Spinner />
          Cargando el catálogo de productos…
        </p>
      )}
      {error && <LoadFailure what="el catálogo" error={error} onRetry={refetch} />}
      {list.problem}
      {list.entries.map(({ key, index, onRemove }) => (
        <RecipeLine
          key={key}
          index={index}
          line={lines[index] ?? null}
          options={options}
          emptyText={isLoading ? "Cargando productos…" : "Sin productos base"}
          onRemove={onRemove}
        />
      ))}
      {list.addButton}
      <StatStrip
        ariaLabel="Lo que resulta de la receta"
        className="outcome"
        items={[
          { label: "Costo del combo", value: formatCurrency(cost), valueClassName: "money" },
          {
            label: "Combos armables",
            value: formatNumber(buildable),
            valueClassName: buildable > 0 ? undefined : "is-bad",
          },
        ]}
      />
    </FormSection>
  )
}

function RecipeLine({
  index,
  line,
  options,
  emptyText,
  onRemove,
}: {
  index: number
  line: ResolvedLine
  options: ComboboxOption[]
  emptyText: string
  /**
   * Absent when the line can't be removed, which disables its button.
   */
  onRemove?: () => void
}) {
  // The form stores the id as a number while the combobox works with strings, so it is converted
  // both ways: 12 is shown as "12" and stored as 12 again. An id that stayed a string would fail
  // the schema and find nothing in the map of bases.
  const { field, fieldState } = useController({ name: `components.${index}.component_product_id` })
  // Focus goes to the first line and to lines still without a product, so an added line is ready
  // for its search. The packaging is spelled out only when its value isn't 1, as a packaging of
  // one unit tells nothing more than the units beside it.
  return (
    <fieldset className="form-card recipe-line" aria-label={`Línea ${index + 1} de la receta`}>
      <Field label="Producto" required error={fieldState.error?.message}>
        <Combobox
          autoFocus={index === 0 || !field.value}
          options={options}
          value={String(field.value)}
          onChange={(id) => field.onChange(Number(id))}
          placeholder="Seleccionar producto..."
          searchPlaceholder="Buscar producto..."
          emptyText={emptyText}
        />
      </Field>
      <AmountField name={`components.${index}.quantity`} label="Cantidad" decimalScale={4} />
      <RemoveButton
        icon={Trash2}
        label="Quitar producto de la receta"
        disabled={!onRemove}
        onClick={onRemove}
      />
      {line && (
        <p className="fine-print figures">
          <span>
            Costo de la línea <b>{formatCurrency(computeComponentCost(line))}</b>
          </span>
          <span>
            Disponible{" "}
            <b className={joinClasses(line.component_stock <= 0 && "is-bad")}>
              {formatNumber(line.component_stock, 3)} uds
            </b>
          </span>
          {line.packaging && line.packaging.value !== 1 && (
            <span>
              1 {formatPackagingLabel(line.packaging)} = {formatNumber(line.packaging.value, 2)} uds
            </span>
          )}
        </p>
      )}
    </fieldset>
  )
}
