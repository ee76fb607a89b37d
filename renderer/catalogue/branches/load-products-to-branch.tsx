/*
 * Shows the dialog that copies the main business's inventory to a branch or shares it. The user
 * picks a branch, whose current shares are then read, and a way of loading; confirm sends the
 * request and keeps the outcome in state. Once there is an outcome, the result takes the place of
 * the form until the user closes it. A failure leaves the outcome unset, so the form stays with
 * its choices for another try.
 */
import { Check, Link2, type LucideIcon } from "lucide-react"
import { type ReactNode, useState } from "react"
import type { CloneProductsResult } from "../../../common/access/branches.ts"
import type { CompanyProfile } from "../../../common/access/profile.ts"
import {
  branchSharesKey,
  useBranchShares,
  useCloneProductsToBranch,
  useShareProductsToBranch,
} from "../../shell/branches/use-branches.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Choices } from "../../shell/kit/fields/choices.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import {
  cloneSkipReasonLabel,
  cloneSummaryText,
  isShareMode,
  LOAD_MODE_OPTIONS,
  type LoadMode,
  shareSummaryText,
} from "./branch-loading.ts"
import { BranchShares } from "./branch-shares.tsx"
import { ShareList } from "./share-list.tsx"

interface LoadingProps {
  store: FormStore
  /** The active ones. */
  branches: readonly CompanyProfile[]
}

/** Copies the main business's inventory to a branch, or lets the branch sell from it. */
export const LoadProductsToBranchDialog = ({ store, branches }: LoadingProps) => (
  <FormDialog
    store={store}
    title="Cargar productos a la sucursal"
    description="Clona (copia independiente) o comparte (mismo inventario que el principal) los productos de tu negocio con una sucursal."
    className="w-[560px]"
  >
    <BranchLoading store={store} branches={branches} />
  </FormDialog>
)

/**
 * Whether skipped is present also tells the result which text to show: a copy sets it even when it
 * is empty, and sharing leaves it out.
 */
interface Outcome {
  summary: string
  /** Only of a copy. */
  skipped?: CloneProductsResult["skipped"]
}

function BranchLoading({ store, branches }: LoadingProps) {
  // Branch and way sit in one state so that choosing a branch replaces both and clears the way; a
  // choice meant for one branch can't slip over to the next. The first branch is chosen at the
  // start, and with no branches the id stays undefined.
  const [{ branchId, mode }, setChoice] = useState<{ branchId?: number; mode?: LoadMode }>({
    branchId: branches[0]?.id,
  })
  const [outcome, setOutcome] = useState<Outcome>()
  const { mutateAsync: clone } = useCloneProductsToBranch()
  const { mutateAsync: share } = useShareProductsToBranch()
  const shared = useBranchShares(branchId, store.isOpen)
  // Must come after the hooks above, since React needs the same hooks to run on each render.
  if (outcome) return <LoadingResult {...outcome} onClose={store.close} />

  const isSharing = isShareMode(mode)
  // A share without a product covers the whole inventory. Until the shares are read this is false,
  // which is why submitting also requires that they have arrived.
  const isAllShared = shared.data?.some(({ product_id }) => product_id === null) ?? false

  const load = async (branchCompanyId: number): Promise<Outcome> => {
    // An unset way would end up here as a copy; canSubmit keeps the form from being sent before
    // one is chosen.
    if (!isSharing) {
      const copy = await clone({ branchCompanyId })
      return { summary: cloneSummaryText(copy), skipped: copy.skipped }
    }
    const summary = shareSummaryText(await share({ branchCompanyId }))
    // Not awaited, so the result appears without waiting for the shares to be read again.
    void refresh(branchSharesKey(branchCompanyId))
    return { summary }
  }
  const confirm = async (branchCompanyId: number) => {
    try {
      const done = await load(branchCompanyId)
      // Set only after load has succeeded. When load throws, this is skipped and the form remains
      // on screen under the failure message.
      setOutcome(done)
      toast.fire({ icon: "success", title: done.summary })
    } catch (failure) {
      const what = isSharing ? "No se pudo compartir el inventario" : "No se pudieron clonar los productos"
      toastFailure(failure, what)
    }
    // Either way there is still something to read here.
    return false
  }

  // Submitting takes a branch, a way of loading and shares that were read, and is blocked when
  // everything is shared already. In that last case the ways of loading give place to a notice,
  // and the list of shares above offers the way out.
  return (
    <DialogForm
      store={store}
      onSubmit={() => branchId && store.save(() => confirm(branchId), "")}
      submitLabel={isSharing ? "Compartir" : "Clonar"}
      canSubmit={Boolean(branchId && mode && shared.data) && !isAllShared}
    >
      <Choices legend="Sucursal destino">
        {branches.map(({ id, name, receives_shared_inventory }) => (
          <ChoiceCard key={id} isChosen={id === branchId} onChoose={() => setChoice({ branchId: id })}>
            <Cut as="strong" className="block" text={name} />
            {receives_shared_inventory && (
              <Badge tone="primary">
                <Link2 aria-hidden />
                Inventario compartido
              </Badge>
            )}
          </ChoiceCard>
        ))}
      </Choices>
      <Loaded query={shared} what="lo que compartes con esta sucursal" waiting={null}>
        {(shares) => branchId && shares.length > 0 && <BranchShares branchId={branchId} shares={shares} />}
      </Loaded>
      {isAllShared ? (
        <Alert>
          Ya compartes <strong>todo el inventario</strong> con esta sucursal (incluye los productos que crees
          después). Para clonar o compartir de otra forma, primero deja de compartir arriba.
        </Alert>
      ) : (
        <Choices legend="¿Cómo cargar los productos?">
          {LOAD_MODE_OPTIONS.map(({ value, title, description }) => (
            <ChoiceCard
              key={value}
              icon={isShareMode(value) ? Link2 : undefined}
              isChosen={value === mode}
              onChoose={() => setChoice({ branchId, mode: value })}
            >
              <strong>{title}</strong>
              <small>{description}</small>
            </ChoiceCard>
          ))}
        </Choices>
      )}
      {isSharing && !isAllShared && (
        <Alert>
          Inventario compartido: la sucursal venderá del stock del principal y los productos serán de solo
          lectura allí. La edición, precios y compras se gestionan desde el principal.
        </Alert>
      )}
    </DialogForm>
  )
}

/**
 * A toggle that tells its state through aria-pressed. It needs the type "button", as a plain
 * button inside the form would submit it on the first choice.
 */
const ChoiceCard = ({
  icon: Icon,
  isChosen,
  onChoose,
  children,
}: {
  icon?: LucideIcon
  isChosen: boolean
  onChoose: () => void
  children: ReactNode
}) => (
  <button type="button" className="choice card" aria-pressed={isChosen} onClick={onChoose}>
    {Icon && <Icon aria-hidden className="flex-none" />}
    <span className="min-w-0 flex-1">{children}</span>
    {isChosen && <Check aria-hidden className="flex-none" />}
  </button>
)

const LEFT_OUT = "Omitidos (ya existían en la sucursal)"

/**
 * Three cases: a copy that skipped something lists it with the reasons, a copy that skipped
 * nothing shows just the summary, and sharing explains what the branch can't edit. The skipped
 * products get their position as id, since the list is drawn from rows that have one. The closing
 * button takes the focus, because the form that held it is gone.
 */
const LoadingResult = ({ summary, skipped, onClose }: Outcome & { onClose: () => void }) => (
  <div className="grid gap-4">
    <Alert variant="success">{summary}</Alert>
    {skipped ? (
      skipped.length > 0 && (
        <section>
          <h3 className="share-title">{LEFT_OUT}</h3>
          <ShareList rows={skipped.map((product, id) => ({ ...product, id }))} ariaLabel={LEFT_OUT}>
            {({ name, reason }) => (
              <>
                <Cut text={name} />
                <Cut as="small" text={cloneSkipReasonLabel(reason)} />
              </>
            )}
          </ShareList>
        </section>
      )
    ) : (
      <p className="hint">
        La sucursal venderá del stock del principal. Estos productos son de solo lectura en la sucursal:
        precios, costo y edición se gestionan desde el negocio principal.
      </p>
    )}
    <DialogFooter>
      <Button autoFocus onClick={onClose}>
        Listo
      </Button>
    </DialogFooter>
  </div>
)
