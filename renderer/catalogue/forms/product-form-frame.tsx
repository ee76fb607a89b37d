import type { LucideIcon } from "lucide-react"
import { type ReactNode, useMemo, useRef, useState } from "react"
import type { FieldValues, UseFormReturn } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { CheckedForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { NOTHING_STORED, type OpenRecord, RecordRead } from "../../shell/forms/record-form.tsx"
import { SentFields } from "../../shell/forms/sent-fields.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { type ViewMode, ViewModeToggle2 } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { getProductById } from "../product-service.ts"
import { type EarlyHands, EarlyHandsContext, useEarlyHands, useEarlyStart } from "./early-hands.tsx"
import { useWindowHandOver, type WindowHandOver } from "./window-hand-over.ts"

export type OpenProduct = OpenRecord<NormalizedProduct | undefined>

type Body = (record: OpenProduct) => ReactNode

/** A product form as a dialog or as a whole window. Its body comes when the product to edit has been read. */
export function ProductFormFrame({
  store,
  displayMode = "modal",
  handOver,
  icon: Icon,
  title,
  subtitle,
  children,
}: {
  store: FormStore
  displayMode?: ViewMode
  /** For the forms that can move to a window of their own. */
  handOver?: WindowHandOver
  icon: LucideIcon
  title: string
  subtitle: string
  children: Body
}) {
  const selectMode = useWindowHandOver(store, displayMode, handOver)
  const Title = displayMode === "modal" ? DialogTitle : "h2"
  const content = (
    <>
      <header>
        <span className="tile info lg">
          <Icon aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <Title>{title}</Title>
          <p>{subtitle}</p>
        </div>
        {selectMode && <ViewModeToggle2 className="sm" value={displayMode} onChange={selectMode} />}
      </header>
      {store.editId ? (
        <WithStoredProduct store={store}>{children}</WithStoredProduct>
      ) : (
        children(NOTHING_STORED)
      )}
    </>
  )
  if (displayMode === "window") return <div className="product-form h-full">{content}</div>
  return (
    <FormDialog store={store} className="product-form">
      {content}
    </FormDialog>
  )
}

function WithStoredProduct({ store, children }: { store: FormStore; children: Body }) {
  const { startIn } = store
  const [hands] = useState<EarlyHands>({ typed: "" })
  const early = useMemo(() => ({ hands, startIn }), [hands, startIn])
  return (
    <EarlyHandsContext value={early}>
      <RecordRead<NormalizedProduct | undefined>
        read={() => getProductById(store.editId!)}
        text="El producto no existe o no se pudo cargar."
        waiting={<Awaited hands={hands} />}
        failed={(notice) => (
          <div className="awaited">
            {notice}
            <Button variant="outline" autoFocus onClick={store.close}>
              Cerrar
            </Button>
          </div>
        )}
      >
        {children}
      </RecordRead>
    </EarlyHandsContext>
  )
}

function Awaited({ hands }: { hands: EarlyHands }) {
  useEarlyHands(hands)
  return (
    <div className="awaited">
      <Spinner label="Cargando el producto" />
    </div>
  )
}

/** Two columns that scroll between the reason of a failed save and the buttons; one where the window is narrow. */
export function ProductFormBody<Values extends FieldValues>({
  form,
  onSubmit,
  error,
  left,
  right,
  footer,
}: {
  form: UseFormReturn<Values>
  onSubmit: (values: Values) => unknown
  error: string | null
  left: ReactNode
  right: ReactNode
  footer: ReactNode
}) {
  const columns = useRef<HTMLDivElement>(null)
  useEarlyStart(columns)
  return (
    <CheckedForm form={form} onSubmit={onSubmit}>
      {error && <Alert variant="destructive">{error}</Alert>}
      <SentFields isSaving={form.formState.isSubmitting}>
        <div ref={columns} className="columns outline-none">
          <div>{left}</div>
          <div>{right}</div>
        </div>
      </SentFields>
      <footer>{footer}</footer>
    </CheckedForm>
  )
}
