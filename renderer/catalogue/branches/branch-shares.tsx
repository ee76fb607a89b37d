/*
 * Lists what one branch is sharing and takes back a single product or everything. The shares come
 * from the parent; the names are looked up in the local products. After a removal the branch's
 * shares are refreshed under their key instead of being edited here, so the list follows what the
 * server holds. Both kinds of removal go through remove and share one running flag, which disables
 * all the buttons meanwhile.
 */
import { X } from "lucide-react"
import { useMemo } from "react"
import type { BranchShare } from "../../../common/access/branches.ts"
import { branchSharesKey, useUnshareFromBranch } from "../../shell/branches/use-branches.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { useProducts } from "../product-service.ts"
import { ShareList } from "./share-list.tsx"

const TITLE = "Compartido con esta sucursal"

/** What a branch sells from the main business's stock, and the way to take it back. */
export function BranchShares({ branchId, shares }: { branchId: number; shares: readonly BranchShare[] }) {
  const { data: products } = useProducts()
  const names = useMemo(() => new Map(products.map(({ id, name }) => [id, name])), [products])
  const { mutateAsync: unshare } = useUnshareFromBranch()
  const [isRemoving, run] = useRunning()

  /** Without a product, everything. */
  const remove = (productId?: number) =>
    run(async () => {
      try {
        // Without a product id the request covers all the shares of the branch, so an id must not
        // get lost on the way here.
        await unshare({ branchCompanyId: branchId, productId })
        toast.fire({ icon: "success", title: productId ? "Producto descompartido" : "Se dejó de compartir" })
        // Awaited inside the run, so the removal isn't over until the shares are refreshed.
        await refresh(branchSharesKey(branchId))
      } catch (failure) {
        toastFailure(failure, "No se pudo dejar de compartir")
      }
    })

  return (
    <section>
      <header className="flex items-center justify-between">
        <h3 className="share-title">{TITLE}</h3>
        <Button variant="link" disabled={isRemoving} onClick={() => remove()}>
          Dejar de compartir todo
        </Button>
      </header>
      <ShareList rows={shares} ariaLabel={TITLE}>
        {({ product_id }) => {
          // A null product_id stands for the whole inventory. An id that the local products lack
          // still gets a row that can be removed, such as "Producto #12345".
          const name =
            product_id === null ? "Todo el inventario" : (names.get(product_id) ?? `Producto #${product_id}`)
          return (
            <>
              <Cut text={name} />
              <IconButton
                icon={X}
                label={product_id === null ? "Dejar de compartir todo" : "Dejar de compartir este producto"}
                disabled={isRemoving}
                onClick={() => remove(product_id ?? undefined)}
              />
            </>
          )
        }}
      </ShareList>
    </section>
  )
}
