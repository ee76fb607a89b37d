/*
 * Shows who was given an order to prepare and lets an administrator in cloud mode change it.
 * `TicketAssignmentCard` picks one of three views from the ticket's kind, its voided state, the
 * user's rights and the app mode: the editor, a note that sharing needs the cloud, or a read-only
 * name. The editor keeps its own copy of the assignee, renewed from the service's answer to a
 * change, and `onAssigned` tells the parent after a success.
 */
import { Lock, UserRoundCheck, X } from "lucide-react"
import { type ReactNode, useState } from "react"
import type { CloudTicketFields, TicketView } from "../../../common/sales/ticket-view.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { CLOUD_ONLY, useAppMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import { useInlineQuestion } from "../inline-question.ts"
import { type Assignee, assigneeOf, assignOrder } from "./assignment.ts"
import { EmployeePicker } from "./employee-picker.tsx"

const TITLE = "Compartir pedido"

type AssignmentProps = CloudTicketFields & { saleId: number; onAssigned: () => void }

/** The employee who was given the order to prepare. */
export function TicketAssignmentCard(card: AssignmentProps & Pick<TicketView, "ticketType" | "isDeleted">) {
  const { isAdminLevel } = usePermissions()
  const isRestaurant = useIsRestaurantMode()
  const mode = useAppMode()
  const assignee = assigneeOf(card)
  // Comes after the hooks, since an earlier return would change how many of them run when the
  // restaurant mode or the ticket changes.
  if (isRestaurant || card.ticketType === "LOAN") return null
  // While `mode` has no value, neither view is chosen and an assigned order falls through to the
  // read-only name below.
  if (card.ticketType === "ORDER" && !card.isDeleted && isAdminLevel && mode)
    return mode === "cloud" ? <AssignmentEditor {...card} /> : <SharingElsewhere />
  if (!assignee) return null
  // Whatever reaches this line has an assignee to show: a sale gets the lock, while a voided
  // order, or one seen without administrator rights, shows the bare name.
  const isLocked = card.ticketType === "SALE"
  return (
    <AssignmentSection assignee={assignee} trailing={isLocked && <LockBadge />}>
      <AssignedChip name={assignee.name} />
      {isLocked && <p className="quiet text-xs">El pedido ya fue cobrado: la asignación quedó bloqueada.</p>}
    </AssignmentSection>
  )
}

/** Said before anybody is chosen. */
const SharingElsewhere = () => (
  <CollapsibleSection grouped title={TITLE} subtitle="Solo en modo nube" icon={UserRoundCheck}>
    <p className="quiet pt-2 text-xs">
      Un empleado vería el pedido en sus informes para alistarlo. {CLOUD_ONLY}
    </p>
  </CollapsibleSection>
)

function AssignmentEditor({ saleId, createdById, onAssigned, ...ticket }: AssignmentProps) {
  // Read from the props at mount alone: a later change in them doesn't reach this state until the
  // editor is mounted again.
  const [assignee, setAssignee] = useState(assigneeOf(ticket))
  const [isAssigning, run] = useRunning()
  const picker = useInlineQuestion({ isBusy: isAssigning })

  const assign = (userId: number | null) =>
    run(async () => {
      try {
        // Takes the assignee from the answer, not from the id that was picked: if the answer lacks
        // an id or a name, `assigneeOf` gives null and the section reads «Sin asignar». A failed
        // request skips all three steps, so the former assignee stays and an open picker remains
        // open.
        setAssignee(assigneeOf(await assignOrder(saleId, userId)))
        picker.setAsking(false)
        onAssigned()
      } catch (failure) {
        await alertFailure(failure, "No se pudo compartir el pedido.", TITLE)
      }
    })

  // The creator and the present assignee are left out of the picker, and the chip loses its remove
  // button while a request runs, so a second change can't start from there.
  return (
    <AssignmentSection assignee={assignee}>
      {assignee && (
        <AssignedChip name={assignee.name} onRemove={isAssigning ? undefined : () => assign(null)} />
      )}
      {picker.isAsking ? (
        <div className="grid w-full gap-2" {...picker.frame}>
          <EmployeePicker excluded={[createdById, assignee?.userId]} disabled={isAssigning} onPick={assign} />
          <Button
            variant="ghost"
            size="sm"
            className="justify-self-end"
            onClick={() => picker.setAsking(false)}
          >
            Cancelar
          </Button>
        </div>
      ) : (
        <Button
          ref={picker.opener}
          variant={assignee ? "link" : "outline"}
          disabled={isAssigning}
          onClick={() => picker.setAsking(true)}
        >
          {assignee ? "Cambiar asignado" : "Compartir con un empleado"}
        </Button>
      )}
      <p className="quiet text-xs">
        El empleado verá este pedido en sus informes para alistarlo, pero no suma a sus ventas.
      </p>
    </AssignmentSection>
  )
}

const AssignmentSection = ({
  assignee,
  trailing,
  children,
}: {
  assignee: Assignee | null
  trailing?: ReactNode
  children: ReactNode
}) => (
  <CollapsibleSection
    grouped
    title={TITLE}
    subtitle={assignee ? `Asignado a ${assignee.name}` : "Sin asignar"}
    icon={UserRoundCheck}
    trailing={trailing}
  >
    <div className="grid justify-items-start gap-2 pt-1">{children}</div>
  </CollapsibleSection>
)

const AssignedChip = ({ name, onRemove }: { name: string; onRemove?: () => void }) => (
  <span className="inline-flex h-8 items-center gap-1 rounded-full bg-secondary px-3 text-sm font-semibold">
    {name}
    {onRemove && (
      <IconButton icon={X} label="Quitar asignación" className="-mr-2.5 rounded-full" onClick={onRemove} />
    )}
  </span>
)

const LockBadge = () => (
  <Badge>
    <Lock aria-hidden />
    Bloqueada
  </Badge>
)
