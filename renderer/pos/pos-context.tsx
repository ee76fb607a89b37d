import {
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react"
import type { BusinessMode } from "../../common/access/profile.ts"
import { isDialogOpen } from "../shell/kit/layers/till-dialog.tsx"

type SideTab = "cart" | "sales"
type TillMode = Exclude<BusinessMode, "lender">
type FieldRef = RefObject<HTMLInputElement | null>

/** What others do to the product that is being configured. */
export interface ConfiguratorHandle {
  /** Does what Enter does before it goes on; it stays where the product can't be sold so. */
  finish(goOn: () => void, isSaving?: boolean): void
  /** The product that is open was touched once more. */
  pickAgain(): void
  /** Gives what puts quantity and price back as they are now. */
  remember(): () => void
}

interface POSContextValue {
  mode: TillMode
  activeTab: SideTab
  setActiveTab(tab: SideTab): void
  searchInputRef: FieldRef
  salesSearchInputRef: FieldRef
  /** Empty while no product is being configured. */
  configurator: RefObject<ConfiguratorHandle | null>
  /**
   * Sells what is being configured, before the sale is saved or another product takes its place. It goes on at once,
   * unless the cashier must be asked, and not at all where the product can't be sold so.
   */
  finishProduct(goOn: () => void, isSaving?: boolean): void
  focusSearchInput(): void
  /** Switches the tab, and puts the focus in the search field that belongs to it. */
  showTab(tab: SideTab): void
}

const POSContext = createContext<POSContextValue | null>(null)

export function POSProvider({ mode, children }: { mode: TillMode; children: ReactNode }) {
  const [activeTab, setActiveTab] = useState<SideTab>("cart")
  const searchInputRef = useRef<HTMLInputElement>(null)
  const salesSearchInputRef = useRef<HTMLInputElement>(null)
  const configurator = useRef<ConfiguratorHandle>(null)

  // The focus moves in the step that draws the change that asked for it. A timer, and also an ordinary effect, would
  // leave the keys that wait by then to nobody, and "pan" would look for "an".
  const [wanted, setWanted] = useState<{ field: FieldRef }>()
  useLayoutEffect(() => {
    if (!isDialogOpen()) wanted?.field.current?.focus()
  }, [wanted])

  const actions = useMemo(
    () => ({
      setActiveTab,
      searchInputRef,
      salesSearchInputRef,
      configurator,
      finishProduct: (goOn: () => void, isSaving = false) =>
        configurator.current ? configurator.current.finish(goOn, isSaving) : goOn(),
      focusSearchInput: () => setWanted({ field: searchInputRef }),
      showTab: (tab: SideTab) => {
        setActiveTab(tab)
        setWanted({ field: tab === "cart" ? searchInputRef : salesSearchInputRef })
      },
    }),
    [],
  )
  const value = useMemo(() => ({ ...actions, mode, activeTab }), [actions, mode, activeTab])
  return <POSContext value={value}>{children}</POSContext>
}

/** For what also runs on screens without a till, such as the checkout. */
export const usePOSContextOptional = () => use(POSContext)

export function usePOSContext(): POSContextValue {
  const context = usePOSContextOptional()
  if (!context) throw new Error("usePOSContext must be used within a POSProvider")
  return context
}
