/*
 * Edits the list of name and value pairs without keeping any state: each action works out a new
 * list, hands it to onChange, and the parent renders the result. Rows are known by their position,
 * also as React key, because a name changes with every keystroke and a key made from it would
 * remount the input and lose the focus.
 */
import { Plus, X } from "lucide-react"
import type { ProductAttribute } from "../../../common/catalogue/assistant-profile.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { AiMark, FieldBlock } from "./field-block.tsx"
import { addAttributeRow, isMarked, PROFILE_LIMITS, removeAt, updateAttribute } from "./profile-form.ts"

export function AttributesEditor({
  attributes,
  suggested,
  error,
  onChange,
}: {
  attributes: readonly ProductAttribute[]
  /**
   * Names of the attributes the AI proposed, not their positions, so removing a row does not shift
   * the marks.
   */
  suggested: ReadonlySet<string>
  error: string | undefined
  /**
   * Gets the whole new list, never just the changed row.
   */
  onChange: (attributes: ProductAttribute[]) => void
}) {
  // Serves both the header button, which goes away at the limit, and the example shown while the
  // list is empty.
  const add = () => onChange(addAttributeRow(attributes))
  return (
    <FieldBlock
      title="Características"
      hint="Lo que distingue a este producto de otros parecidos: tamaño, material, compartimentos, sabor…"
      error={error}
      action={
        attributes.length < PROFILE_LIMITS.attributes && (
          <Button variant="link" onClick={add}>
            <Plus aria-hidden />
            Agregar
          </Button>
        )
      }
    >
      {attributes.length === 0 && (
        <button type="button" className="first-attribute" onClick={add}>
          Ej: «Compartimentos: 2», «Material: icopor», «Capacidad: 16 oz»
        </button>
      )}
      {attributes.map(({ name, value }, row) => {
        // Looked up by the current name: a change to the value alone keeps the mark, while a new
        // name is looked up afresh.
        const isSuggested = isMarked(suggested, name)
        return (
          <div key={row} className="attribute">
            <div className="relative">
              {isSuggested && <AiMark />}
              <Input
                // A row that was just added waits for its name.
                autoFocus={!name && !value}
                className={isSuggested ? "suggested" : undefined}
                aria-label="Característica"
                placeholder="Característica"
                maxLength={PROFILE_LIMITS.attributeName}
                value={name}
                onChange={(event) => onChange(updateAttribute(attributes, row, { name: event.target.value }))}
              />
            </div>
            <Input
              aria-label="Valor"
              placeholder="Valor"
              maxLength={PROFILE_LIMITS.attributeValue}
              value={value}
              onChange={(event) => onChange(updateAttribute(attributes, row, { value: event.target.value }))}
            />
            <RemoveButton
              icon={X}
              label="Quitar característica"
              onClick={() => onChange(removeAt(attributes, row))}
            />
          </div>
        )
      })}
    </FieldBlock>
  )
}
