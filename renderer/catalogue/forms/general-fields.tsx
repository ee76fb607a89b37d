/*
 * Holds the fields that several product forms share: identity, image and visibility switches. They
 * take no values as props but find the surrounding form through react-hook-form's context, so they
 * must be rendered inside a FormProvider, and the names used here must exist in that form's
 * values.
 */
import type { KeyboardEvent, ReactNode } from "react"
import { useFormContext } from "react-hook-form"
import { SwitchField, TextField } from "../../shell/forms/form-fields.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import type { ProductFields } from "./product-schemas.ts"

/** A scanner ends its code with Enter, and the form is seldom complete by then. */
const ignoreEnter = (event: KeyboardEvent) => event.key === "Enter" && event.preventDefault()

/**
 * Enter in a text input submits the form by default, and cancelling the keydown prevents that. The
 * SKU field does the same, while the name field still submits on Enter.
 */
export const BarCodeField = () => (
  <TextField
    name="bar_code"
    label="Código de barras"
    placeholder="Ej: 7702004001234"
    data-takes-codes
    onKeyDown={ignoreEnter}
  />
)

/** Name, codes and description: what every kind of product has. */
export function IdentityFields({
  nameLabel = "Nombre",
  examples,
  descriptionHint = "Descripción (opcional)",
  autoFocus,
}: {
  nameLabel?: string
  examples: { name: string; sku: string }
  descriptionHint?: string
  autoFocus?: boolean
}) {
  const { register } = useFormContext<ProductFields>()
  return (
    <>
      <TextField
        name="name"
        label={nameLabel}
        required
        placeholder={`Ej: ${examples.name}`}
        autoFocus={autoFocus}
      />
      <div className="field-pair">
        <TextField
          name="sku_code"
          label="Código SKU"
          placeholder={`Ej: ${examples.sku}`}
          onKeyDown={ignoreEnter}
        />
        <BarCodeField />
      </div>
      <Field label="Descripción">
        <Textarea rows={2} placeholder={descriptionHint} {...register("description")} />
      </Field>
    </>
  )
}

/**
 * The caption is a span and not a label element, so a click on it neither focuses nor activates
 * the control below.
 */
export const ImageField = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="field">
    <span className="label">{label}</span>
    {children}
  </div>
)

/**
 * Writes `show_in_pos`, the same field that the base product form sets under its own caption.
 */
export const TillSwitch = () => (
  <SwitchField name="show_in_pos" title="Visible en POS" hint="Disponible en el punto de venta" />
)

/**
 * Two independent values: marking a product as out of stock does not change whether it is visible.
 */
export const WebCatalogueSwitches = () => (
  <>
    <SwitchField
      name="catalog_visible"
      title="Visible en catálogo"
      hint="Aparece en la página pública de tu catálogo"
    />
    <SwitchField
      name="catalog_out_of_stock"
      title="Marcar como fuera de stock"
      hint='Sigue visible pero se muestra como "No disponible"'
    />
  </>
)
