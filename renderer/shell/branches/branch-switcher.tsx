/*
 * Shows the current business and opens a menu of the account's businesses, from which one is
 * entered or a branch is created. The profile supplies the current business and the list,
 * useSwitchBranch does the switching, and a form store made here links the menu's last item to the
 * dialog. While a switch is pending, a spinner takes the place of the arrows and further choices
 * start nothing.
 */
import { Check, ChevronsUpDown, Plus } from "lucide-react"
import { useRef, useState } from "react"
import type { CompanyProfile } from "../../../common/access/profile.ts"
import { useFormStore } from "../forms/form-store.ts"
import { initialsOf } from "../initials.ts"
import { Cut } from "../kit/cut.tsx"
import { joinClasses } from "../kit/join-classes.ts"
import { FloatingPanel, MenuItem, MenuSeparator } from "../kit/layers/floating-panel.tsx"
import { Spinner } from "../kit/spinner.tsx"
import { useProfile } from "../profile/profile.ts"
import { CreateBranchDialog } from "./create-branch-dialog.tsx"
import { useSwitchBranch } from "./use-branches.ts"

/**
 * A branch with shared inventory reads "Sucursal · Inventario compartido", a main business without
 * it just "Negocio principal".
 */
const kindOf = ({ is_branch, receives_shared_inventory }: CompanyProfile) =>
  (is_branch ? "Sucursal" : "Negocio principal") +
  (receives_shared_inventory ? " · Inventario compartido" : "")

/** The business in which an administrator works, with the way into the account's others. */
export default function BranchSwitcher() {
  const trigger = useRef<HTMLButtonElement>(null)
  // The button toggles this on the first click of a series only: the second of a double click has
  // a detail of 2 and would close the menu again. A press by keyboard has 0 and passes.
  const [isOpen, setOpen] = useState(false)
  const company = useProfile((profile) => profile.companyProfile)
  const creation = useFormStore()
  const { mutate: enter, isPending } = useSwitchBranch()
  const current = company?.primary
  // Stays below the hooks, which must run in the same order on each render. Without a current
  // business neither the menu nor the dialog is drawn.
  if (!current) return null

  // A main business is listed whatever its is_active says. A branch is dropped on an explicit
  // false, so one whose flag is undefined stays.
  const businesses = company.companies.filter(({ is_branch, is_active }) => !is_branch || is_active !== false)
  // The menu closes on any choice, even one that leads to no switch.
  const choose = ({ id }: CompanyProfile) => {
    setOpen(false)
    if (id !== current.id && !isPending) enter(id)
  }
  return (
    <>
      {/* The button lies over the text: whoever speaks to it would otherwise call it by the words that it shows. */}
      <div className="user relative">
        <BusinessText business={current} isCurrent />
        {isPending ? <Spinner /> : <ChevronsUpDown aria-hidden />}
        <button
          ref={trigger}
          type="button"
          className="absolute inset-0 rounded-[inherit]"
          aria-label="Cambiar de negocio"
          title={current.name}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          aria-busy={isPending || undefined}
          onClick={({ detail }) => detail < 2 && setOpen(!isOpen)}
        />
      </div>
      <FloatingPanel
        open={isOpen}
        anchorRef={trigger}
        onClose={() => setOpen(false)}
        ariaLabel="Tus negocios"
        className="businesses"
      >
        <p className="title" aria-hidden>
          Tus negocios
        </p>
        <div className="list">
          {businesses.map((business) => {
            // Compared by id, as in choose, so the checked option is the one that sends no
            // request.
            const isCurrent = business.id === current.id
            return (
              <button
                key={business.id}
                type="button"
                role="menuitemradio"
                aria-checked={isCurrent}
                className="option"
                onClick={() => choose(business)}
              >
                <BusinessText business={business} isCurrent={isCurrent} />
                {isCurrent && <Check aria-hidden />}
              </button>
            )
          })}
        </div>
        <MenuSeparator />
        <MenuItem icon={Plus} label="Crear sucursal" onClick={creation.openCreate} />
      </FloatingPanel>
      <CreateBranchDialog store={creation} />
    </>
  )
}

/**
 * Drawn in the button's place and in each option, so a change here shows in both. The tests read
 * its text in this order: initials, name, kind.
 */
const BusinessText = ({ business, isCurrent }: { business: CompanyProfile; isCurrent: boolean }) => (
  <>
    <i aria-hidden className={joinClasses("company", !isCurrent && "other")}>
      {initialsOf(business.name)}
    </i>
    <span className="text">
      <Cut as="b" text={business.name} />
      <Cut as="small" text={kindOf(business)} />
    </span>
  </>
)
