import { FileDown, FileUp } from "lucide-react"
import { useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import type { SheetFormat } from "../../shell/export/sheet-file.ts"
import { downloadSheet } from "../../shell/export/table-export.ts"
import { useExportDialog } from "../../shell/export/use-export-dialog.ts"
import { Button } from "../../shell/kit/button.tsx"
import { ExportProductsModal } from "./export-products-modal.tsx"
import { ImportProductsModal } from "./import-products-modal.tsx"
import { buildProductSheet, type ExportSelection } from "./product-sheet.ts"

/** "Importar" and "Exportar" of the inventory page, with their dialogs. What is exported is what the page lists. */
export function SpreadsheetButtons({
  products,
  filteredProducts,
}: Record<"products" | "filteredProducts", readonly NormalizedProduct[]>) {
  const [isImporting, setImporting] = useState(false)
  const exportDialog = useExportDialog("Error desconocido al exportar.")

  const exportProductsToFile = (selection: ExportSelection, format: SheetFormat) =>
    exportDialog.run(() => {
      const fileName = `Inventario ${new Date().toISOString().slice(0, 10)}`
      return downloadSheet(buildProductSheet(filteredProducts, products, selection), format, fileName)
    })

  return (
    <>
      <Button variant="outline" onClick={() => setImporting(true)}>
        <FileUp aria-hidden />
        Importar
      </Button>
      <Button variant="outline" onClick={exportDialog.open}>
        <FileDown aria-hidden />
        Exportar
      </Button>
      {isImporting && <ImportProductsModal onClose={() => setImporting(false)} />}
      {exportDialog.isOpen && (
        <ExportProductsModal
          products={filteredProducts}
          isExporting={exportDialog.isExporting}
          onSubmit={exportProductsToFile}
          onClose={exportDialog.close}
        />
      )}
    </>
  )
}
