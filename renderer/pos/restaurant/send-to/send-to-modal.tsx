/*
 * Leads from the kind of destination to one table, and hands the choice to its owner as an order
 * context. One path goes through the salons to the tables of one of them, the other straight to
 * the loose tables. The current step is the only state kept here; the floor comes from a query
 * that is read again on opening. What a picked table leads to depends on its status and on whether
 * the order is being moved.
 */
import { ChevronLeft } from "lucide-react"
import { useEffect, useState } from "react"
import type { OrderContext, RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { KeyHints } from "../../../shell/kit/keyboard/key-hints.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { DialogDescription, DialogTitle } from "../../../shell/kit/layers/dialog.tsx"
import { TillDialog } from "../../../shell/kit/layers/till-dialog.tsx"
import { tablesOfSalon } from "../floor/floor-math.ts"
import { useFloor } from "../floor/floor-queries.ts"
import {
  availabilityOf,
  buildSelection,
  isTableSelectable,
  looseTables,
  resolveSendToOptions,
} from "./destinations.ts"
import { ChooseStep, SalonStep, TableStep } from "./steps.tsx"

/**
 * Only the step that shows a salon's tables carries a salon, so that step can't be entered without
 * one.
 */
type Step = { name: "choose" | "salon" | "loose" } | { name: "salon-tables"; salon: Salon }

const STEP_TITLE: Record<Step["name"], { title: string; description: string }> = {
  choose: { title: "Enviar pedido a", description: "Elige a dónde va lo que hay en el carrito." },
  salon: { title: "Elige el salón", description: "Después eliges una de sus mesas." },
  "salon-tables": { title: "Elige la mesa", description: "Una mesa se libera al cobrar su pedido." },
  loose: { title: "Elige la mesa suelta", description: "Una mesa se libera al cobrar su pedido." },
}

/** For an order that has a table, or was sent without one. */
const MOVE = { title: "Cambiar de mesa", description: "El pedido conserva su hora y lo que ya se preparó." }
const JOIN = "Si eliges una ocupada, lo del carrito se suma a su pedido."

/** One order can't take in another: the kitchen would lose what it has yet to make, or make all of it again. */
const TOGETHER = "Si las mesas se juntan, cobra los dos pedidos uno tras otro."

/**
 * Goes from a salon's tables to the list of salons, and drops the chosen salon on the way; from
 * the other steps it goes to the first choice.
 */
const stepBack = ({ name }: Step): Step => ({ name: name === "salon-tables" ? "salon" : "choose" })

interface ModalProps {
  /** The order has been sent already, and only a free table will do. */
  isMove: boolean
  onClose(): void
  /** The owner closes the dialog, and saves. */
  onConfirm(selection: OrderContext): void
  /** The same for an occupied table. */
  onJoin(selection: OrderContext, isByHand: boolean): void
}

/** Picks the table that an order goes to. */
export const SendToModal = ({ open, ...props }: ModalProps & { open: boolean }) =>
  open && <TablePicker {...props} />

function TablePicker({ isMove, onClose, onConfirm, onJoin }: ModalProps) {
  // Each opening starts at the first choice, because `SendToModal` mounts this component only
  // while it is open.
  const [step, setStep] = useState<Step>({ name: "choose" })
  const floor = useFloor()

  // Without the service's announcements a table that was just taken would still be offered.
  useEffect(() => void floor.refetch(), [])

  // A free table is confirmed in either mode. An occupied one is turned down with a toast when the
  // order is being moved, and the dialog stays for another choice; for a new order it goes to
  // `onJoin`, along with `isByHand`.
  const pick = (table: RestaurantTable, isByHand: boolean) => {
    // The salon is taken from the step, not from the table, so a table picked from the loose ones
    // gets null.
    const selection = buildSelection(table, step.name === "salon-tables" ? step.salon : null)
    if (isTableSelectable(table)) onConfirm(selection)
    else if (isMove)
      toast.fire({ icon: "info", title: `${table.name} está ocupada: elige una libre. ${TOGETHER}` })
    else onJoin(selection, isByHand)
  }

  // Joining is possible exactly when this isn't a move, hence `!isMove` for both the options and
  // the table lists. In a full house with tables of both kinds, a new order can still choose
  // either destination, while a move finds both disabled.
  return (
    <TillDialog className="send-to-dialog" onClose={onClose}>
      <SendToHeader step={step} isMove={isMove} onBack={() => setStep(stepBack(step))} />
      <Loaded query={floor} text="No se pudieron cargar las mesas.">
        {({ salons, tables }) => (
          <>
            {step.name === "choose" && (
              <ChooseStep
                isMove={isMove}
                options={resolveSendToOptions(availabilityOf(salons, tables), !isMove)}
                onChoose={(destination) => setStep({ name: destination === "salon" ? "salon" : "loose" })}
              />
            )}
            {step.name === "salon" && (
              <SalonStep salons={salons} onPick={(salon) => setStep({ name: "salon-tables", salon })} />
            )}
            {step.name === "salon-tables" && (
              <TableStep
                tables={tablesOfSalon(tables, step.salon.id)}
                emptyText={`"${step.salon.name}" no tiene mesas.`}
                canJoin={!isMove}
                onPick={pick}
              />
            )}
            {step.name === "loose" && (
              <TableStep
                tables={looseTables(tables)}
                emptyText="No hay mesas sueltas."
                canJoin={!isMove}
                onPick={pick}
              />
            )}
            <KeyHints hints={{ "↑↓←→": "Navegar", Enter: "Elegir", Esc: "Cerrar" }} />
          </>
        )}
      </Loaded>
    </TillDialog>
  )
}

function SendToHeader({ step, isMove, onBack }: { step: Step; isMove: boolean; onBack(): void }) {
  // The wording for a move replaces that of the first step only; later steps read the same in both
  // modes.
  const { title, description } = isMove && step.name === "choose" ? MOVE : STEP_TITLE[step.name]
  // On the two steps that list tables, a new order gets the hint about joining instead of the
  // step's description. In a move the description stays, as an occupied table can't be chosen
  // then.
  const picksTable = !isMove && ["salon-tables", "loose"].includes(step.name)
  return (
    <header className="flex items-center gap-2 pr-8">
      {step.name !== "choose" && (
        <IconButton icon={ChevronLeft} label="Volver" className="-ml-2" onClick={onBack} />
      )}
      <div className="min-w-0">
        <DialogTitle>
          <Cut className="block" text={"salon" in step ? `${title} de ${step.salon.name}` : title} />
        </DialogTitle>
        <DialogDescription>{picksTable ? JOIN : description}</DialogDescription>
      </div>
    </header>
  )
}
