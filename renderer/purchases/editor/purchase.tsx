/*
 * Lays out the purchase window and joins its parts: navbar, product search, cart, transport bar
 * and the dialogs over them. What is entered lives in usePurchaseStore, which those parts read and
 * write, while the window itself keeps the selector's state and the text of a refused save. A save
 * goes from requestSave through validatePurchase to the confirmation, and then to the handler of
 * the save flow that fits a new or an edited purchase. After a new purchase the ticket viewer
 * opens, and closing it leads to beginNext. In edit mode the same store is filled from the stored
 * purchase first.
 */
import { Pencil } from "lucide-react"
import { type MouseEvent, useCallback, useEffect, useRef, useState } from "react"
import { PackagingForm } from "../../catalogue/groupings/packaging-form.tsx"
import { useProducts } from "../../catalogue/product-service.ts"
import { bridge } from "../../shell/bridge.ts"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { focusField, keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { useWindowKeys } from "../../shell/kit/keyboard/use-window-keys.ts"
import { isDialogOpen } from "../../shell/kit/layers/till-dialog.tsx"
import { TitleBar } from "../../shell/kit/sections/title-bar.tsx"
import { useLoadProfile } from "../../shell/profile/profile.ts"
import { useShopNews } from "../../shell/till-data/shop-news.ts"
import { PurchaseTicketViewer } from "../viewer/purchase-ticket-viewer.tsx"
import { PurchaseTicketWindowHost } from "../viewer/purchase-ticket-window-host.tsx"
import { PurchaseCart } from "./cart/purchase-cart.tsx"
import { ProductConfigurator } from "./configurator/product-configurator.tsx"
import { ConfirmPurchaseDialog } from "./confirm/confirm-purchase-dialog.tsx"
import { EditPurchaseConfirmModal } from "./confirm/edit-purchase-confirm-modal.tsx"
import { useKeptPurchase } from "./kept-purchase.ts"
import { useSupplierOpenPurchases } from "./navbar/open-purchases.ts"
import { PurchaseNavbar } from "./navbar/purchase-navbar.tsx"
import { SupplierOpenPurchasesModal } from "./navbar/supplier-open-purchases-modal.tsx"
import { SupplierSelectorModal } from "./navbar/supplier-selector-modal.tsx"
import { usePurchaseStore, usePurchaseTotals } from "./purchase-store.ts"
import { QuickProductForm, useQuickProductFormStore } from "./quick-product/quick-product-form.tsx"
import { usePurchaseEditMode } from "./saving/use-edited-purchase.ts"
import { usePurchaseSaveFlow, validatePurchase } from "./saving/use-save-flow.ts"
import { ProductSearch } from "./search/product-search.tsx"
import { TransportBar } from "./transport/transport-bar.tsx"
import { useCurrentSupplier } from "./use-current-supplier.ts"
import { usePurchasePreview } from "./use-purchase-preview.ts"
import { usePurchaseRefresh } from "./use-purchase-refresh.ts"

/**
 * Shown in the place of a refusal when a kept purchase comes back with its last save unanswered.
 * It warns without blocking: the next requestSave replaces it with its own result.
 */
const MAYBE_SAVED =
  "Esta compra puede estar guardada ya: el último intento quedó sin respuesta. Búscala en Compras antes de guardarla"

/** The window in which a supplier's invoice is entered, or a stored purchase corrected. */
export function Purchase() {
  // A problem with the profile ends the wait for a kept purchase below, so that the editor is
  // shown in place of the waiting notice.
  const { problem } = useLoadProfile()
  useShopNews()
  useCurrentSupplier()
  // The stored purchase is the snapshot that the editor was filled from. It is undefined for a new
  // purchase, and for an edit until the first read arrives.
  const { isEdit, purchase: stored, error: unread, refetch, loadAgain } = usePurchaseEditMode()
  const presetId = useWindowParameters().id("supplierId")

  const supplier = usePurchaseStore((store) => store.supplier)
  const isProcessing = usePurchaseStore((store) => store.isProcessing)
  const { total, lineCount } = usePurchaseTotals()
  // Needed for the check before saving, which refuses a line whose product has a parent in the
  // catalogue.
  const { data: catalogue } = useProducts()
  const hasItems = lineCount > 0

  // The starting value counts at mount alone: open for a new purchase that has neither a supplier
  // id in the window's parameters nor a supplier in the store. Later changes come from goOn, the
  // navbar, the selector itself or a refused save.
  const [isSelectorOpen, setSelectorOpen] = useState(!isEdit && presetId === undefined && !supplier)
  const [refusal, setRefusal] = useState<string>()
  // Handed to useKeptPurchase. The empty dependency list gives it one identity for the life of the
  // window.
  const goOn = useCallback((isUnheard: boolean) => {
    setSelectorOpen(false)
    if (isUnheard) setRefusal(MAYBE_SAVED)
  }, [])
  // Who sees an empty cart begins anew.
  const isAwaited = useKeptPurchase(!isEdit, presetId, goOn) && !problem
  // ProductSearch attaches its input to this ref, so that the cart, the viewers and the foot can
  // hand the keyboard back to the search.
  const searchField = useRef<HTMLInputElement>(null)
  const focusSearch = useCallback(() => focusField(searchField.current), [])
  // The flow gets loadAgain as well, because an edit that turns out to be outdated may refill the
  // editor with the purchase as it is now.
  const flow = usePurchaseSaveFlow(stored, loadAgain)
  // The null check matters: lastSupplierId is undefined until a first purchase is saved here, and
  // so would be the id of a missing supplier, which would then count as the same one.
  const isNextOfSupplier = supplier !== null && supplier.id === flow.lastSupplierId
  const preview = usePurchasePreview()
  const { refresh, isRefreshing } = usePurchaseRefresh()
  const openPurchases = useSupplierOpenPurchases(supplier?.id ?? null)

  // These follow upon one another, so that the last to close has nobody left to give the keyboard back to.
  const isLookingAtPurchases = Boolean(flow.savedPurchaseId || preview.purchaseId || preview.isListOpen)
  useEffect(() => {
    // Returned, not called: as the cleanup of the effect it runs when the flag turns false, not
    // when a viewer or the list opens.
    if (isLookingAtPurchases) return focusSearch
  }, [isLookingAtPurchases, focusSearch])

  // F4 comes here without looking at the save button's disabled state, so the validation itself
  // has to catch a missing supplier, an empty cart or a total of zero.
  const requestSave = () => {
    // What was received has moved its stock already: the server says what can still be corrected.
    const reason = validatePurchase(total, stored?.status === "RECEIVED" ? [] : catalogue)
    // Set even when there is no reason, which clears the message of an earlier attempt.
    setRefusal(reason)
    // A new purchase without a supplier gets the selector along with the message. An edit does
    // not, since its supplier is fixed.
    if (!reason) flow.openConfirmFlow()
    else if (!isEdit && !supplier) setSelectorOpen(true)
  }

  const emptyCart = async () => {
    // Escape reaches this without passing the navbar button, so the button's disabled conditions
    // are repeated here.
    if (!hasItems || isProcessing) return
    const question = "¿Estás seguro de que deseas vaciar el carrito? Esta acción no se puede deshacer."
    if (!(await bridge().dialog.confirm(question, "Vaciar Carrito"))) return
    const { clearLines, clearCart } = usePurchaseStore.getState()
    // A stored purchase keeps its invoice, term and freight: the save would write their absence.
    if (isEdit) clearLines()
    else clearCart()
  }

  // Both ways out of the viewer after a save lead here. The save flow has reset the purchase by
  // then, so what remains is the viewer's id and the old refusal.
  const beginNext = () => {
    flow.clearSavedPurchase()
    setRefusal(undefined)
  }

  // A press whose default is prevented does not move the focus, so a field of the transport bar
  // would keep the keyboard, and its text would stay uncounted, while somebody works in the cart.
  const handleMouseDown = (event: MouseEvent) => {
    keepFocus(event)
    // What is typed in the foot counts once the keyboard leaves it.
    const typing = document.activeElement as HTMLElement
    // Falsy unless the keyboard is in an input of the transport bar, so the rest of this handler
    // concerns that bar alone.
    const foot = typing.matches("input") && typing.closest(".transport-bar")
    // A press within the bar is left alone. With the cursor in one of its fields, a press on an
    // empty part of the cart ends the typing and moves on to the search.
    if (event.defaultPrevented && foot && !foot.contains(event.target as Node)) {
      typing.blur()
      focusSearch()
    }
  }

  // Shared by the two confirmation dialogs, of which isEdit mounts one. They differ in onConfirm,
  // and the edit dialog also needs the purchase's id.
  const confirmation = {
    open: flow.isConfirming,
    isSaving: isProcessing,
    error: flow.confirmError,
    onCancel: flow.cancelConfirm,
  }

  useWindowKeys({
    F4: () => isDialogOpen() || requestSave(),
    // Whatever it closed may be gone already.
    Escape: ({ defaultPrevented }) => {
      // The search marks an Escape that it used to clear its text as prevented. Without this test
      // the same key press would go on to ask about emptying the cart.
      if (defaultPrevented || isDialogOpen()) return false
      emptyCart()
    },
  })

  // The work area waits until the purchase is in the store. For an edit the sign of that is a
  // supplier, which arrives together with the lines. The selector stays shut meanwhile, whatever
  // its own state says. The two ticket viewers have separate ids: one shows a purchase picked from
  // the supplier's open ones, the other the purchase just saved.
  return (
    <div className="flex h-screen flex-col">
      <TitleBar />
      <main className="purchase" onMouseDown={handleMouseDown}>
        <PurchaseNavbar
          title={isEdit ? "Editar compra" : isNextOfSupplier ? "Otra compra al mismo proveedor" : undefined}
          supplierReadOnly={isEdit}
          onChangeSupplier={() => setSelectorOpen(true)}
          onOpenPendingPurchases={() => preview.setListOpen(true)}
          pendingPurchasesCount={openPurchases.data?.items.length}
          onRefresh={refresh}
          isRefreshing={isRefreshing}
          onCreateProduct={() =>
            useQuickProductFormStore.getState().openCreate(usePurchaseStore.getState().setProductToConfig)
          }
          createDisabled={!supplier}
          onClearCart={emptyCart}
          clearDisabled={isProcessing || !hasItems}
          onSave={requestSave}
          saveDisabled={!supplier || !hasItems || total <= 0 || isProcessing}
          isSaving={isProcessing}
          saveLabel={isEdit ? "Guardar cambios" : "Guardar compra"}
        />
        {stored && (
          <p className="edited" role="status">
            <Pencil aria-hidden />
            Editando la compra {stored.purchase_number}
            {stored.status === "RECEIVED" && " · Si devolviste productos, baja su cantidad o quítalos"}
          </p>
        )}
        {isAwaited || (isEdit && !supplier) ? (
          <div className="flex-1 p-4">
            {unread ? <LoadFailure what="la compra" error={unread} onRetry={refetch} /> : <Waiting />}
          </div>
        ) : (
          <div className="work-area">
            <ProductSearch blocked={!supplier} field={searchField} />
            <PurchaseCart onLeave={focusSearch} />
          </div>
        )}
        {refusal && (
          <p className="refused" role="alert">
            {refusal}
          </p>
        )}
        <TransportBar isReceived={stored?.status === "RECEIVED"} />
      </main>

      <SupplierSelectorModal
        open={isSelectorOpen && !isEdit && !isAwaited}
        onOpenChange={setSelectorOpen}
        canDismiss={supplier !== null}
      />
      <ProductConfigurator />
      <QuickProductForm />
      <PackagingForm />
      {isEdit ? (
        <EditPurchaseConfirmModal
          {...confirmation}
          purchaseId={stored?.id ?? null}
          onConfirm={flow.handleEditConfirm}
        />
      ) : (
        <ConfirmPurchaseDialog {...confirmation} onConfirm={flow.handleCreateConfirm} />
      )}
      <SupplierOpenPurchasesModal
        open={preview.isListOpen}
        onOpenChange={preview.setListOpen}
        supplier={supplier}
        onSelectPurchase={preview.selectPurchase}
        loadingPurchaseId={preview.loadingPurchaseId}
        selectError={preview.selectError}
      />
      <PurchaseTicketViewer purchaseId={preview.purchaseId} onClose={preview.closePreview} />
      <PurchaseTicketViewer purchaseId={flow.savedPurchaseId} onClose={beginNext} onNewPurchase={beginNext} />
      <PurchaseTicketWindowHost />
    </div>
  )
}
