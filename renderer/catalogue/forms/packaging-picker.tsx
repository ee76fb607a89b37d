import { useMemo } from "react"
import type { ProductPackaging } from "../../../common/catalogue/products.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Combobox } from "../../shell/kit/fields/combobox.tsx"
import { usePackagingFormStore } from "../form-stores.ts"
import { usePackagings } from "../groupings/packaging-service.ts"

type Choice = Pick<ProductPackaging, "id" | "name" | "value">

/** The listed packagings and the product's own, which stays its measure after it was archived. */
export function usePackagingChoices(own: ProductPackaging | null | undefined): Choice[] {
  const { data: listed } = usePackagings()
  return useMemo(() => {
    if (!own) return listed
    const stored = { id: own.id, name: formatPackagingLabel(own), value: Number(own.value) }
    const isListed = listed.some(({ id }) => id === own.id)
    return isListed ? listed.map((choice) => (choice.id === own.id ? stored : choice)) : [stored, ...listed]
  }, [listed, own])
}

/** Whoever chose the supplier's box here sold the box at the price of a piece. */
export const PACKAGING_HINT = "Lo que vendes como 1, no la caja en que lo compras."

export function PackagingPicker({
  choices,
  value,
  onChange,
  onClear,
  placeholder,
}: {
  choices: Choice[]
  value: number | null | undefined
  onChange: (packaging: Choice) => void
  /** For goods that may go without. */
  onClear?: () => void
  placeholder: string
}) {
  const { isRead, error, refetch } = usePackagings()
  if (error && !isRead)
    return <LoadFailure text="No se pudieron cargar los empaques." error={error} onRetry={refetch} />
  return (
    <Combobox
      options={choices.map(({ id, name, value }) => ({
        value: String(id),
        label: name,
        description: `x${formatNumber(value, 2)}`,
      }))}
      value={String(value)}
      onChange={(id) => onChange(choices.find((choice) => String(choice.id) === id)!)}
      onClear={onClear}
      placeholder={placeholder}
      searchPlaceholder="Buscar empaque..."
      emptyText="Sin empaques"
      createLabel="Crear nuevo empaque"
      onCreate={(name) => usePackagingFormStore.getState().openCreate(onChange, name)}
    />
  )
}
