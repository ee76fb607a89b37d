/*
 * Shows the packagings on the shared grouping page, with the value of each on its card, and
 * renders the dialog that the page's create and edit buttons open through the packaging form
 * store.
 */
import { Box } from "lucide-react"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { usePackagingFormStore } from "../form-stores.ts"
import { GroupingPage, type GroupingTexts } from "./grouping-page.tsx"
import { PackagingForm } from "./packaging-form.tsx"
import { packagingService } from "./packaging-service.ts"

const TEXTS: GroupingTexts = {
  title: "Empaques",
  subtitle: "Gestiona las unidades de medida y embalajes del sistema",
  kind: "Empaque",
  create: "Nuevo Empaque",
  total: "Total Empaques",
  totalCaption: "Unidades activas",
  none: "Sin empaques registrados",
  noneHint: 'Crea tu primer empaque haciendo clic en "Nuevo Empaque"',
  archiveWarning:
    "Esta acción archivará el empaque y dejará de estar disponible. No se puede deshacer. ¿Deseas continuar?",
  noProducts: "Este empaque no tiene productos asociados.",
}

/**
 * The extras have no control and no isDimmed, so a card has just its value below the name and
 * keeps the normal tile.
 */
export const Packaging = () => (
  <>
    <GroupingPage
      texts={TEXTS}
      icon={Box}
      service={packagingService}
      store={usePackagingFormStore()}
      extrasOf={({ value }) => ({
        detail: <span className="fine-print">Valor: {formatNumber(value, 8)}</span>,
      })}
    />
    <PackagingForm />
  </>
)
