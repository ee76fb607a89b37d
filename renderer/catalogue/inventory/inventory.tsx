/*
 * Puts the inventory page together: the head with its buttons, the switch between product list and
 * analysis matrix, and the forms and dialogs that open over both. The mode and the product list
 * are held here and passed down, since the head's spreadsheet buttons need the products too. The
 * create buttons do not render a form but call openCreate on its store. When the page goes away,
 * the effect's cleanup runs the selection store's clear; changing the section does not, so ticks
 * outlast a look at the matrix.
 */
import { Boxes, Plus, ShoppingBasket } from "lucide-react"
import { lazy, Suspense, useEffect, useState } from "react"
import { Button } from "../../shell/kit/button.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { AssistantProfileDialog } from "../assistant-profile/profile-dialog.tsx"
import { SendToBranchButton } from "../branches/send-to-branch-button.tsx"
import { useComboFormStore, useInventoryFormStore, useVariantFormStore } from "../form-stores.ts"
import { ComboForm } from "../forms/combo-form.tsx"
import { InventoryForm } from "../forms/inventory-form.tsx"
import { ProductVariantForm } from "../forms/variant-form.tsx"
import { PriceComparisonModal } from "../product-insights/price-comparison-modal.tsx"
import { ItemSalesHistoryModal } from "../product-insights/sales-history-modal.tsx"
import { SpreadsheetButtons } from "../spreadsheet/spreadsheet-buttons.tsx"
import { useListMode } from "./list-mode.ts"
import { ProductListSection } from "./product-list-section.tsx"
import { useInventoryBulkStore } from "./selection-store.ts"
import { useProductList } from "./use-product-list.ts"

// The chart library is heavier than the rest of the page.
const ProductMatrix = lazy(async () => ({
  default: (await import("../matrix/product-matrix.tsx")).ProductMatrix,
}))

/**
 * "as const" keeps the values as the literals that setSection accepts, not as any string.
 */
const SECTIONS = [
  { value: "inventory", label: "Inventario" },
  { value: "matrix", label: "Matriz de análisis de productos" },
] as const

export function Inventory() {
  // Unlike the mode, the section is not stored: each visit begins with the list.
  const [section, setSection] = useState<"inventory" | "matrix">("inventory")
  const [mode, setMode] = useListMode()
  // Called above the choice of section, so the state this hook keeps is not lost when the matrix
  // replaces the list and ProductListSection is unmounted.
  const list = useProductList(mode)

  // A forgotten selection must not be archived on the next visit.
  useEffect(() => useInventoryBulkStore.getState().clear, [])

  // The forms and dialogs stand outside the choice of section, so they stay mounted whichever one
  // is shown. The Suspense has no fallback: its place is empty until the matrix has loaded.
  return (
    <div className="inventory">
      <ReportHeader
        title="Inventario"
        subtitle="Gestiona los productos de tu negocio"
        actions={
          <>
            <SpreadsheetButtons products={list.products} filteredProducts={list.filteredProducts} />
            <SendToBranchButton />
            <Button variant="outline" onClick={() => useVariantFormStore.getState().openCreate()}>
              <Boxes aria-hidden />
              Nueva presentación
            </Button>
            <Button variant="outline" onClick={() => useComboFormStore.getState().openCreate()}>
              <ShoppingBasket aria-hidden />
              Nuevo combo
            </Button>
            <Button onClick={() => useInventoryFormStore.getState().openCreate()}>
              <Plus aria-hidden />
              Nuevo producto
            </Button>
          </>
        }
      />
      <SegmentedControl
        ariaLabel="Sección del inventario"
        options={SECTIONS}
        value={section}
        onChange={setSection}
      />
      {section === "inventory" ? (
        <ProductListSection list={list} mode={mode} onModeChange={setMode} />
      ) : (
        <Suspense>
          <ProductMatrix />
        </Suspense>
      )}
      <InventoryForm />
      <ProductVariantForm />
      <ComboForm />
      <ItemSalesHistoryModal />
      <PriceComparisonModal />
      <AssistantProfileDialog />
    </div>
  )
}
