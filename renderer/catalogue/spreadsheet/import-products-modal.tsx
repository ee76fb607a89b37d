/*
 * Runs the two steps of a product import in one dialog: the upload step while there is no preview,
 * and the preview step once there is one. The useImportProducts hook supplies the state and the
 * actions, and the steps only receive them as props, so going back to the upload is also an action
 * of the hook.
 */
import { FileSpreadsheet } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import {
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { PreviewStep } from "./preview-step.tsx"
import { UploadStep } from "./upload-step.tsx"
import { useImportProducts } from "./use-import-products.ts"

/** Shown while it is mounted, so that every opening starts from nothing. It cannot be closed while it sends. */
export function ImportProductsModal({ onClose }: { onClose: () => void }) {
  // isSubmitting guards both ways out of the dialog frame: onOpenChange skips onClose, and the
  // close button is hidden. The hook gets onClose too.
  const { preview, processing, processed, isSubmitting, ...actions } = useImportProducts(onClose)
  return (
    <Dialog open onOpenChange={() => isSubmitting || onClose()}>
      <DialogContent hideClose={isSubmitting} className={preview && "flex max-h-[90vh] w-[95vw] flex-col"}>
        <DialogHeader>
          <DialogTitle icon={FileSpreadsheet}>
            {preview ? "Vista Previa de Importación" : "Importar Productos"}
          </DialogTitle>
        </DialogHeader>
        {preview ? (
          <PreviewStep
            preview={preview}
            isSubmitting={isSubmitting}
            processed={processed}
            onBack={actions.goBackToUpload}
            onCancel={onClose}
            onSubmit={actions.submitProducts}
          />
        ) : (
          <>
            <UploadStep processing={processing} onFile={actions.processFile} />
            <DialogFooter>
              <Button variant="outline" onClick={onClose}>
                Cancelar
              </Button>
            </DialogFooter>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}
