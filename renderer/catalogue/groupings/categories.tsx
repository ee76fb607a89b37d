/*
 * Puts the shared grouping page and the category dialog next to each other; both take their state
 * from useCategoryFormStore, so a button on the page opens the dialog through the store. When
 * useWebCatalogue says yes, each card also gets a switch for its visibility, and the page gets a
 * count of the hidden categories. The switch saves through the same mutation hook as the dialog,
 * and a successful save has the inventory queries read again, which is what updates badge, switch
 * and count.
 */
import { EyeOff, Tag } from "lucide-react"
import type { CategoryRow } from "../../../common/catalogue/products.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { useWebCatalogue } from "../../shell/profile/company-features.ts"
import { useCategoryFormStore } from "../form-stores.ts"
import { CategoryForm } from "./category-form.tsx"
import { categoryService, useCategories, useCategoryMutation } from "./category-service.ts"
import { GroupingPage, type GroupingTexts } from "./grouping-page.tsx"

const TEXTS: GroupingTexts = {
  title: "Categorías",
  subtitle: "Organiza tus productos en categorías para una mejor gestión del catálogo",
  kind: "Categoría",
  create: "Nueva Categoría",
  total: "Total Categorías",
  totalCaption: "Categorías activas",
  none: "Sin categorías registradas",
  noneHint: 'Crea tu primera categoría haciendo clic en "Nueva Categoría"',
  archiveWarning:
    "Esta acción archivará la categoría y dejará de estar disponible. Los productos asociados no se eliminarán. No se puede deshacer. ¿Deseas continuar?",
  noProducts: "Esta categoría no tiene productos asociados.",
}

/**
 * Only an explicit false hides a category. A row that comes without the flag counts as visible, so
 * it gets no badge and does not add to the count.
 */
const isHidden = (category: CategoryRow) => category.catalog_visible === false

/**
 * For a visible category detail is false, which React draws as nothing.
 */
const webCatalogueExtras = (category: CategoryRow) => ({
  isDimmed: isHidden(category),
  detail: isHidden(category) && <Badge tone="due">Oculta del catálogo web</Badge>,
  control: <WebCatalogueSwitch category={category} />,
})

export function Categories() {
  const hasWebCatalogue = useWebCatalogue()
  // The page reads the same query, so both share one cached list. The list is empty until it
  // arrives, and isRead keeps the figure at a dash until then instead of claiming 0 hidden
  // categories.
  const { data: categories, isRead } = useCategories()
  return (
    <>
      <GroupingPage
        texts={TEXTS}
        icon={Tag}
        service={categoryService}
        store={useCategoryFormStore()}
        extrasOf={hasWebCatalogue ? webCatalogueExtras : () => ({})}
        moreStats={
          hasWebCatalogue && (
            <StatCard
              title="Ocultas del catálogo"
              value={isRead ? categories.filter(isHidden).length : "—"}
              description="No se muestran en el catálogo web"
              icon={<EyeOff aria-hidden />}
            />
          )
        }
      />
      <CategoryForm />
    </>
  )
}

/** Shows what is stored: it moves when the list says so. */
function WebCatalogueSwitch({ category }: { category: CategoryRow }) {
  // Every switch has a mutation of its own, so isPending locks only the category being changed.
  // The payload holds catalog_visible alone; the name is not sent along.
  const { mutate, isPending } = useCategoryMutation()
  const onError = failureAlert("No se pudo cambiar la visibilidad de la categoría.", "Error al actualizar")
  return (
    <span
      className="web-switch fine-print"
      title={
        isHidden(category)
          ? "Oculta del catálogo web. Activa para mostrarla de nuevo."
          : "Visible en el catálogo web. Desactiva para ocultar toda la categoría."
      }
    >
      Catálogo
      <Switch
        aria-label={`Mostrar ${category.name} en el catálogo web`}
        checked={!isHidden(category)}
        disabled={isPending}
        onCheckedChange={(catalog_visible) =>
          mutate({ id: category.id, payload: { catalog_visible } }, { onError })
        }
      />
    </span>
  )
}
