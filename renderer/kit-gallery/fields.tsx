/*
 * Shows buttons, text and number fields, comboboxes, selects, a search field and switches, side by
 * side in states such as busy, disabled, required and in error. Price, category, customer and
 * search text are held in state here; the other controls keep their own value or are fixed. The
 * test of the kit runs on this page and finds controls by their labels, placeholders and option
 * texts, so a change of wording here can break it.
 */
import { Check, Ellipsis, HandCoins, RefreshCw } from "lucide-react"
import { useState } from "react"
import { Button } from "../shell/kit/button.tsx"
import { Combobox, type ComboboxOption } from "../shell/kit/fields/combobox.tsx"
import { Field, Label } from "../shell/kit/fields/field.tsx"
import { Input, Textarea } from "../shell/kit/fields/input.tsx"
import { NumericField } from "../shell/kit/fields/numeric-field.tsx"
import { PasswordInput } from "../shell/kit/fields/password-input.tsx"
import { SearchField } from "../shell/kit/fields/search-field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from "../shell/kit/fields/select.tsx"
import { Switch } from "../shell/kit/fields/switch.tsx"
import { Spinner } from "../shell/kit/spinner.tsx"
import { Row, Specimen } from "./specimen.tsx"

/**
 * One plain description, one accented label and one option that cannot be chosen. The test types
 * "lác" and expects "Lácteos", so no other label here should match those letters.
 */
const CATEGORIES: ComboboxOption[] = [
  { value: "1", label: "Despensa", description: "142 productos" },
  { value: "2", label: "Lácteos", description: "38 productos" },
  { value: "3", label: "Licores", hint: "(+18)", description: "Sin permiso", disabled: true },
]
/**
 * Long enough to show how the list copes with thousands of options. Values count from zero and
 * labels from one: value "0" is "Cliente 1".
 */
const CUSTOMERS: ComboboxOption[] = Array.from({ length: 5000 }, (_, index) => ({
  value: String(index),
  label: `Cliente ${index + 1}`,
}))

export function Fields() {
  // Undefined stands for an emptied field, which is not the same as a price of 0. The hint under
  // the field makes the difference visible: "Sin precio" against "Reporta 0".
  const [price, setPrice] = useState<number | undefined>(21500)
  // Holds the value and not the label, so "1" shows as "Despensa".
  const [category, setCategory] = useState("1")
  // Null means that nothing is chosen yet, so this combobox starts out empty, unlike the one for
  // the category.
  const [customer, setCustomer] = useState<string | null>(null)
  // Starts with text in it, so that the field is seen filled. Nothing on the page is filtered by
  // it.
  const [search, setSearch] = useState("café")
  // The unit cost has a value but no handler, since it is there to show the error. The packaging
  // select comes before the disabled one for the supplier; the test takes the first enabled select
  // and looks for "Unidad" and "Caja x 12" in it. The last two switches have no visible label and
  // carry their name in aria-label.
  return (
    <>
      <Specimen title="Botones">
        <Row>
          <Button>Guardar</Button>
          <Button variant="outline">Cancelar</Button>
          <Button variant="ghost">Limpiar</Button>
          <Button variant="destructive">Archivar</Button>
        </Row>
        <Row>
          <Button disabled>Guardar</Button>
          <Button busy>Guardar</Button>
          <Button variant="outline" busy>
            Cancelar
          </Button>
          <Button variant="outline" size="icon" aria-label="Actualizar">
            <RefreshCw aria-hidden />
          </Button>
          <Button variant="link">Ver todo</Button>
        </Row>
        <Row>
          <Button size="sm">Aplicar</Button>
          <Button size="sm" variant="outline">
            <HandCoins aria-hidden />
            Abonar
          </Button>
          <Button size="icon-sm" variant="ghost" aria-label="Opciones">
            <Ellipsis aria-hidden />
          </Button>
          <Spinner label="Cargando" />
        </Row>
        <Row>
          <Button size="lg" variant="outline">
            Cancelar
          </Button>
          <Button size="lg" variant="success">
            <Check aria-hidden />
            Procesar Pago
          </Button>
        </Row>
      </Specimen>

      <Specimen title="Campos">
        <Field label="Nombre" required>
          <Input defaultValue="Café molido 500 g" />
        </Field>
        <div className="grid grid-cols-2 items-start gap-3">
          <Field label="Precio de venta" hint={price === undefined ? "Sin precio" : `Reporta ${price}`}>
            <NumericField value={price} onValueChange={({ floatValue }) => setPrice(floatValue)} />
          </Field>
          <Field label="Costo unitario" error="El costo supera el precio de venta.">
            <NumericField value={24000} />
          </Field>
          <Field label="Contraseña">
            <PasswordInput defaultValue="secreta" />
          </Field>
          <Field label="Categoría">
            <Combobox
              options={CATEGORIES}
              value={category}
              onChange={setCategory}
              createLabel="Nueva categoría"
              onCreate={() => {}}
            />
          </Field>
          <Field label="Cliente">
            <Combobox options={CUSTOMERS} value={customer} onChange={setCustomer} />
          </Field>
          <Field label="Empaque">
            <Select defaultValue="unit">
              <SelectTrigger>
                <SelectValue placeholder="Seleccionar..." />
              </SelectTrigger>
              <SelectContent>
                <SelectItem value="unit">Unidad</SelectItem>
                <SelectItem value="box">Caja x 12</SelectItem>
                <SelectSeparator />
                <SelectItem value="sack" disabled>
                  Bulto x 25
                </SelectItem>
              </SelectContent>
            </Select>
          </Field>
          <Field label="Proveedor">
            <Select disabled>
              <SelectTrigger>
                <SelectValue placeholder="Seleccionar..." />
              </SelectTrigger>
            </Select>
          </Field>
        </div>
        <Field label="Nota">
          <Textarea placeholder="Nota del pedido..." />
        </Field>
        <SearchField value={search} onChange={setSearch} placeholder="Buscar por nombre o código" />
        <Row>
          <Switch id="visible" defaultChecked />
          <Label htmlFor="visible">Visible en POS</Label>
          <Switch aria-label="Apagado" />
          <Switch aria-label="Sin permiso" disabled defaultChecked />
        </Row>
      </Specimen>
    </>
  )
}
