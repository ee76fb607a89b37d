/*
 * Shows a button that opens a form store in its create state, and beside it the dialog that reads
 * the same store.
 */
import { Store } from "lucide-react"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { Button } from "../../shell/kit/button.tsx"
import { useLoadProductsToBranch } from "./branch-loading.ts"
import { LoadProductsToBranchDialog } from "./load-products-to-branch.tsx"

/** With its dialog; nothing for whoever has no branch to send anything to. */
export function SendToBranchButton() {
  const { activeBranches, canLoad } = useLoadProductsToBranch()
  const store = useFormStore()
  // Comes after both hooks, because React needs the same hooks to run on each render.
  if (!canLoad) return null
  return (
    <>
      <Button variant="outline" onClick={() => store.openCreate()}>
        <Store aria-hidden />
        Enviar a sucursal
      </Button>
      <LoadProductsToBranchDialog store={store} branches={activeBranches} />
    </>
  )
}
