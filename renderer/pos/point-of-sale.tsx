/*
 * Puts together the page of the till: product search, the cart or the configurator beside it, the
 * footer and the dialogs. `PointOfSale` supplies the retail context, and `Till` reads its mode
 * from whichever provider stands above it. The sale itself lives in the POS store; the page keeps
 * just the open state of the customer selector and of the `sendTo` dialog. It joins these with the
 * flags of other dialogs into `isReady`, which enables the scanner and brings the focus back to
 * the search field.
 */
import { useIsRestoring } from "@tanstack/react-query"
import { type ComponentType, useEffect, useLayoutEffect, useState } from "react"
import type { PosCustomer } from "../../common/treasury/till-data.ts"
import { queryClient } from "../shell/http/query-client.ts"
import { keepFocus } from "../shell/kit/keyboard/focus.ts"
import { TitleBar } from "../shell/kit/sections/title-bar.tsx"
import { useLoadProfile } from "../shell/profile/profile.ts"
import { useTicketsRealtime } from "../shell/realtime/use-realtime.ts"
import { useShopNews } from "../shell/till-data/shop-news.ts"
import { useAgentOrderLoader } from "./agent-order/agent-order-loader.ts"
import { POSFooter } from "./bars/pos-footer.tsx"
import { POSNavbar } from "./bars/pos-navbar.tsx"
import { useOutboxReconciler } from "./caches/use-outbox-reconciler.ts"
import { CartPanel } from "./cart/cart-panel.tsx"
import { usePOSSettings } from "./catalogue/pos-settings.ts"
import { ProductInfoModal } from "./catalogue/product-info-modal.tsx"
import { ProductSearch } from "./catalogue/product-search.tsx"
import { PaymentModal } from "./checkout/payment-modal.tsx"
import { usePaymentStore } from "./checkout/payment-store.ts"
import { ProductConfigurator } from "./configurator/product-configurator.tsx"
import { CorrectionSourceModal } from "./correction/correction-source-modal.tsx"
import { useCorrectionSourceStore } from "./correction/correction-source-store.ts"
import { useCustomerCreditsController } from "./customer/credits/credits-controller.ts"
import { CustomerCreditsModal } from "./customer/credits/customer-credits-modal.tsx"
import { CustomerSelector } from "./customer/customer-selector.tsx"
import { CustomerHistoryModal, CustomerHistoryPanel } from "./customer/history/history-containers.tsx"
import { useCustomerHistoryController } from "./customer/history/history-controller.ts"
import { QuickCustomerForm, useQuickCustomer } from "./customer/quick-customer.tsx"
import { POSExpenseForm, usePOSExpense } from "./expense/pos-expense.tsx"
import { useKeptSale } from "./kept-sale.ts"
import { POSProvider, usePOSContext } from "./pos-context.tsx"
import { usePOSStore } from "./pos-store.ts"
import { PostActionDialog } from "./post-action/post-action-dialog.tsx"
import { usePostActionStore } from "./post-action/post-action-store.ts"
import { loadTicket } from "./saving/load-ticket.ts"
import type { SaveOptions } from "./saving/save-order.ts"
import { SaleTicketWindowHost } from "./ticket-window/sale-ticket-window-host.tsx"
import { useLoadFromAddress } from "./use-load-from-address.ts"
import { usePOSHotkeys } from "./use-pos-hotkeys.ts"

/** The retail till. */
export const PointOfSale = () => (
  <POSProvider mode="retail">
    <RetailTill />
  </POSProvider>
)

/**
 * Stands apart from `PointOfSale` because `usePOSContext` throws without a provider above it, so
 * it can't be called in the component that renders that provider.
 */
function RetailTill() {
  const { setActiveTab } = usePOSContext()
  useAgentOrderLoader(() => setActiveTab("cart"))
  return <Till />
}

/** When the configurator stands in the place of the cart, and how it leaves. */
function usePointOfSale() {
  const isConfigurable = usePOSSettings().settings.product_selection_mode === "configurable"
  // Without a product the configurator stays shut. With one, it opens if the shop's selection mode
  // is "configurable"; in other modes it also takes a cart line to edit or a prefilled price.
  const showConfigurator = usePOSStore(({ productToConfig, cartItemToEdit, configPrefill }) =>
    Boolean(productToConfig && (isConfigurable || cartItemToEdit || configPrefill)),
  )
  // The actions are made once with the store and never replaced, so they can be read without
  // subscribing to it.
  const { setProductToConfig, setCartItemToEdit, setSearchQuery } = usePOSStore.getState()
  // `setProductToConfig` also clears `configPrefill`, so these two calls empty all three fields
  // that `showConfigurator` looks at.
  const handleConfigCancel = () => {
    setProductToConfig(null)
    setCartItemToEdit(null)
  }
  // Only a confirmed product clears the search; after a cancel the text stays, and the cashier can
  // pick from the same results.
  const handleConfigConfirm = () => {
    handleConfigCancel()
    setSearchQuery("")
  }
  return { showConfigurator, handleConfigCancel, handleConfigConfirm }
}

/** The till draws at once from what another window read last, and then makes sure of it. */
function useFreshStart() {
  const isRestoring = useIsRestoring()
  useEffect(() => {
    // Waits until the stored cache is back, then marks every query as stale, which fetches those
    // in use again. With `cancelRefetch: false` a fetch that is already under way goes on and
    // isn't started over.
    if (!isRestoring) queryClient.invalidateQueries(undefined, { cancelRefetch: false })
  }, [isRestoring])
}

/**
 * `Till` holds the open state, not the component itself, so that this dialog counts in
 * `isAnyModalOpen` like the others.
 */
export interface SendToProps {
  isOpen: boolean
  setIsOpen(isOpen: boolean): void
  onSaveSale(options: SaveOptions): void
}

/** The page that the tills share. `sendTo` is a second button to save with, and the dialog that it opens. */
export function Till({ sendTo: SendTo }: { sendTo?: ComponentType<SendToProps> }) {
  const { mode, setActiveTab, focusSearchInput } = usePOSContext()
  const { showConfigurator, handleConfigCancel, handleConfigConfirm } = usePointOfSale()

  const { isFetched } = useLoadProfile()
  useFreshStart()
  useShopNews()
  useKeptSale()
  useOutboxReconciler()
  useTicketsRealtime()
  // The cart tab comes to the front only if the ticket was loaded; the result also goes back to
  // the hook.
  useLoadFromAddress("editTicket", async (id) => {
    const isLoaded = await loadTicket(id)
    if (isLoaded) setActiveTab("cart")
    return isLoaded
  })

  const [isSendToOpen, setIsSendToOpen] = useState(false)
  const [isSelectorOpen, setIsSelectorOpen] = useState(false)
  const openSelector = () => setIsSelectorOpen(true)
  // Both the selector and the quick customer form end here, so a customer from either one joins
  // the sale, shuts the selector and shows the cart.
  const handleCustomerSelected = (customer: PosCustomer) => {
    usePOSStore.getState().setCustomer(customer)
    setIsSelectorOpen(false)
    setActiveTab("cart")
  }
  const quickCustomer = useQuickCustomer(handleCustomerSelected)
  const expense = usePOSExpense()
  // One controller feeds both the panel and the modal, so they share their state. Only its mode
  // "modal" counts as an open dialog below.
  const history = useCustomerHistoryController({ canConfigure: mode === "retail" })
  const credits = useCustomerCreditsController()
  // The hook also gives back the actions for saving, clearing and printing, which the footer
  // calls; `SendTo` gets the same save action.
  const actions = usePOSHotkeys({
    showConfigurator,
    onOpenExpenseForm: expense.openForm,
    onOpenQuickCustomer: quickCustomer.openForm,
  })

  // The store hooks stand in an array so that each of them runs on every render. Joined with `||`,
  // the later ones would be skipped as soon as an earlier flag is true, which breaks React's rule
  // of a fixed hook order. A dialog whose flag is absent here doesn't turn `isReady` off, so the
  // scanner would stay enabled beneath it.
  const isAnyModalOpen = [
    isSendToOpen,
    isSelectorOpen,
    quickCustomer.isOpen,
    expense.isOpen,
    history.mode === "modal",
    credits.mode === "modal",
    usePostActionStore((store) => store.isOpen),
    usePaymentStore((store) => store.is_payment_modal_open),
    useCorrectionSourceStore((store) => store.isOpen),
    usePOSStore((store) => store.infoProduct !== null),
  ].includes(true)

  // Whenever nothing else is going on, the till is ready for the next product.
  const isReady = !isAnyModalOpen && !showConfigurator
  // Runs on the first draw and whenever `isReady` changes; `focusSearchInput` keeps its identity
  // and doesn't set it off. The call only asks for the focus: the provider moves it in a layout
  // effect of its own, and leaves it alone while a dialog is open.
  useLayoutEffect(() => {
    if (isReady) focusSearchInput()
  }, [isReady, focusSearchInput])

  // The dialogs are siblings of `main`, so a press inside them doesn't reach its `onMouseDown`,
  // not even from a portal, because React events bubble along the component tree.
  return (
    <div className="flex h-screen flex-col">
      <TitleBar />
      <main className="till" onMouseDown={keepFocus}>
        <POSNavbar
          isProfileAsked={isFetched}
          onOpenCustomerSelector={openSelector}
          onOpenExpenseForm={expense.openForm}
        />
        <CustomerHistoryPanel history={history} />
        <ProductSearch onCtrlPress={openSelector} scannerEnabled={isReady} />
        <div className="till-side">
          {showConfigurator ? (
            <ProductConfigurator onCancel={handleConfigCancel} onConfirm={handleConfigConfirm} />
          ) : (
            <CartPanel />
          )}
        </div>
        <POSFooter
          mode={mode}
          onSaveSale={actions.handleSaveSale}
          onClearCart={actions.handleClearCart}
          onPrintLastInvoice={actions.handlePrintLastInvoice}
          trailingAction={
            SendTo && (
              <SendTo isOpen={isSendToOpen} setIsOpen={setIsSendToOpen} onSaveSale={actions.handleSaveSale} />
            )
          }
        />
      </main>
      <CustomerSelector
        open={isSelectorOpen}
        onClose={() => setIsSelectorOpen(false)}
        onPick={handleCustomerSelected}
        onOpenQuickCustomer={quickCustomer.openForm}
      />
      <QuickCustomerForm form={quickCustomer} />
      <POSExpenseForm form={expense} />
      <PostActionDialog />
      <PaymentModal />
      <CorrectionSourceModal />
      <CustomerHistoryModal history={history} />
      <CustomerCreditsModal credits={credits} />
      <ProductInfoModal />
      <SaleTicketWindowHost />
    </div>
  )
}
