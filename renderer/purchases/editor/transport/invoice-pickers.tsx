import { CalendarDays, FileText, type LucideIcon } from "lucide-react"
import { type KeyboardEvent, type ReactNode, useRef, useState } from "react"
import { formatInMachineZone } from "../../../../common/formats/date-time.ts"
import { MAX_INVOICE_NUMBER } from "../../../../common/purchasing/purchase-requests.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { DayField, openCalendar, tellIfFuture } from "../../../shell/kit/fields/day-input.tsx"
import { Input } from "../../../shell/kit/fields/input.tsx"
import { usePurchaseStore } from "../purchase-store.ts"

const dayText = (date: Date) => formatInMachineZone(date, "YYYY-MM-DD")

/** The day of the supplier's invoice, on this machine's calendar. */
export function InvoiceDatePicker({ disabled }: { disabled: boolean }) {
  const invoiceDate = usePurchaseStore((state) => state.invoiceDate)
  const today = dayText(new Date())
  const isToday = dayText(invoiceDate) === today
  return (
    <EditedInPlace
      icon={CalendarDays}
      text={`Fecha ${formatInMachineZone(invoiceDate, "DD MMM YYYY")}`}
      title={`Fecha de la factura${isToday ? " (hoy)" : ""}. Click para cambiar.`}
      isUnusual={!isToday}
      disabled={disabled}
      onLeave={(typed) => tellIfFuture(typed, today)}
    >
      {(field, isOpenedByMouse) => (
        <DayField
          {...field}
          // It would take the keys of whoever types the day.
          ref={isOpenedByMouse ? openCalendar : undefined}
          className="w-36"
          aria-label="Fecha de la factura"
          max={today}
          value={dayText(invoiceDate)}
          onDayChange={(day) =>
            day && day <= today && usePurchaseStore.getState().setInvoiceDate(new Date(`${day}T12:00:00`))
          }
        />
      )}
    </EditedInPlace>
  )
}

/** Without a number the purchase is a delivery note. */
export function InvoiceNumberPicker({ disabled }: { disabled: boolean }) {
  const invoiceNumber = usePurchaseStore((state) => state.invoiceNumber)
  return (
    <EditedInPlace
      icon={FileText}
      text={invoiceNumber ? `Factura N° ${invoiceNumber}` : "Añadir N° de factura"}
      title={
        invoiceNumber
          ? "Click para cambiar el número de factura"
          : "Sin número queda como remisión. Click para añadir."
      }
      label={
        invoiceNumber
          ? `Editar número de factura N° ${invoiceNumber}`
          : "Añadir número de factura (compra registrada como remisión)"
      }
      isUnusual={!invoiceNumber}
      disabled={disabled}
      onLeave={(typed) => usePurchaseStore.getState().setInvoiceNumber(typed.trim() || null)}
    >
      {(field) => (
        <Input
          {...field}
          className="w-44"
          aria-label="Número de factura"
          data-takes-codes
          placeholder="N° factura"
          maxLength={MAX_INVOICE_NUMBER}
          defaultValue={invoiceNumber ?? ""}
        />
      )}
    </EditedInPlace>
  )
}

interface FieldInPlace {
  autoFocus: true
  onBlur(event: { target: HTMLInputElement }): void
  onKeyDown(event: KeyboardEvent<HTMLInputElement>): void
}

/** A button with a value, which a click turns into a field for it until the keyboard leaves. */
function EditedInPlace({
  icon: Icon,
  text,
  title,
  label,
  isUnusual,
  disabled,
  onLeave,
  children,
}: {
  icon: LucideIcon
  text: string
  title: string
  label?: string
  /** Stands out, so that nobody overlooks it. */
  isUnusual: boolean
  disabled: boolean
  onLeave?(typed: string): void
  children(field: FieldInPlace, isOpenedByMouse: boolean): ReactNode
}) {
  const [editing, setEditing] = useState<"by mouse" | "by key">()
  const leftByKey = useRef(false)

  if (editing && !disabled) {
    const field: FieldInPlace = {
      autoFocus: true,
      onBlur: ({ target }) => {
        onLeave?.(target.value)
        setEditing(undefined)
      },
      onKeyDown: (event) => {
        if (event.key !== "Enter" && event.key !== "Escape") return
        // Escape would go on to empty the cart.
        event.preventDefault()
        event.stopPropagation()
        const field = event.currentTarget
        if (event.key === "Escape") field.value = field.defaultValue
        leftByKey.current = true
        field.blur()
      },
    }
    return children(field, editing === "by mouse")
  }
  return (
    <Button
      variant="ghost"
      size="sm"
      className={isUnusual ? "text-warning" : undefined}
      title={title}
      aria-label={label}
      disabled={disabled}
      // Whoever finished with a key goes on from here.
      autoFocus={leftByKey.current}
      onClick={({ detail }) => {
        leftByKey.current = false
        setEditing(detail > 0 ? "by mouse" : "by key")
      }}
    >
      <Icon aria-hidden />
      <Cut className="max-w-52" text={text} />
    </Button>
  )
}
