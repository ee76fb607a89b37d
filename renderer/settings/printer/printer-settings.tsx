/*
 * Edits how this machine reaches its receipt printer, by way of the bridge. The stored config may
 * be null; toValues completes it into form values, and toConfig cuts them back to the chosen mode
 * for saving and testing alike. Bridge answers carry a success flag, which the functions that
 * read, save and list turn into thrown errors, so that the form and the query notice a failure. A
 * test keeps its answer as a result to display instead.
 */
import { useQuery } from "@tanstack/react-query"
import { Network, Printer, Usb } from "lucide-react"
import { useState } from "react"
import { useController, useFormContext } from "react-hook-form"
import type { PrintResult, ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import { bridge } from "../../shell/bridge.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { type OpenRecord, RecordRead } from "../../shell/forms/record-form.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Choices, RadioCards } from "../../shell/kit/fields/choices.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { HeadingText, SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { type PrinterValues, thermalPrinterSchema, toConfig, toValues } from "./printer-form.ts"

/**
 * Stands in the Select for a null printerName, since its items carry string values. QueueField
 * translates in both directions.
 */
const SYSTEM_DEFAULT_VALUE = "__system_default__"

/**
 * The const assertion keeps the values as the literals usb and network instead of plain strings.
 */
const MODES = [
  {
    value: "usb",
    icon: Usb,
    label: "USB / Sistema",
    hint: "Impresora conectada por USB (driver del sistema)",
  },
  {
    value: "network",
    icon: Network,
    label: "Red (TCP/IP)",
    hint: "Impresora con dirección IP en la red local",
  },
] as const

/**
 * A null payload with success is a valid answer: no printer has been saved yet. Only a false
 * success is an error.
 */
async function readConfig() {
  const { success, payload } = await bridge().thermalPrinter.getConfig()
  if (!success) throw new Error()
  return payload
}

/**
 * Reads the config back after writing, so the form receives what is stored, not what was typed.
 * The toast comes before that read and tells of the write alone.
 */
async function saveConfig(values: PrinterValues) {
  const { success, message } = await bridge().thermalPrinter.setConfig(toConfig(values))
  if (!success) throw new Error(message)
  toast.fire({ icon: "success", title: "Impresora guardada" })
  return readConfig()
}

/**
 * A missing payload counts as an empty list. QueueField depends on the difference: an empty list
 * brings up the hint that no printer was found, while undefined means that there is no answer yet.
 */
async function fetchAvailablePrinters() {
  const { success, payload, message } = await bridge().printer.list()
  if (!success) throw new Error(message)
  return payload ?? []
}

/** The receipt printer of this machine. Every till has its own. */
export const PrinterSettings = () => (
  <SettingsCard
    icon={Printer}
    title="Impresora de tickets"
    description={
      <>
        Elige cómo se conecta la impresora donde salen los tickets de venta y los reportes. Activa{" "}
        <strong>USB</strong> o <strong>Red (TCP/IP)</strong>: solo un modo está activo a la vez.
      </>
    }
  >
    <RecordRead read={readConfig} what="la configuración de la impresora">
      {(record) => <ThermalPrinterForm record={record} />}
    </RecordRead>
  </SettingsCard>
)

function ThermalPrinterForm({ record }: { record: OpenRecord<ThermalPrinterConfig | null> }) {
  // Until one is saved nothing prints, so the proposal can be saved as it stands.
  const [isFirst, setFirst] = useState(record.stored === null)
  // Undefined until a first test has answered. Each later answer replaces it, and saving leaves it
  // alone.
  const [result, setResult] = useState<PrintResult>()
  return (
    <SettingsForm
      record={record}
      schema={thermalPrinterSchema}
      toValues={toValues}
      save={async (values) => {
        // The flag below is cleared only once the write and the read back have both succeeded.
        // After a rejected first save the untouched proposal can still be saved.
        const kept = await saveConfig(values)
        setFirst(false)
        return kept
      }}
      busyLabel="Guardando..."
      savesUnchanged={isFirst}
      actions={<TestButton onResult={setResult} />}
    >
      <ModeFields />
      {result && (
        <Alert variant={result.success ? "success" : "destructive"}>
          {result.success
            ? "Prueba enviada correctamente."
            : result.message || "No se pudo imprimir el ticket de prueba."}
        </Alert>
      )}
    </SettingsForm>
  )
}

/** Prints with the values on screen, saved or not. */
function TestButton({ onResult }: { onResult: (result: PrintResult) => void }) {
  const { trigger, getValues, formState } = useFormContext<PrinterValues>()
  const [isTesting, run] = useRunning()
  const test = async () => {
    // Invalid values stop here, before anything is sent to the printer, and leave the previous
    // result on screen.
    if (!(await trigger())) return
    try {
      // The answer goes up as it is, so a refused print reaches the alert through its success
      // flag, without a throw.
      onResult(await bridge().thermalPrinter.test(toConfig(getValues())))
    } catch (failure) {
      // A thrown failure takes the shape of an ordinary result. If its text comes out empty, the
      // alert falls back to its own message, because it uses || on the text.
      onResult({ success: false, message: failureText(failure, "") })
    }
  }
  return (
    <Button variant="outline" busy={isTesting} disabled={formState.isSubmitting} onClick={() => run(test)}>
      <Printer aria-hidden />
      Probar impresión
    </Button>
  )
}

/**
 * Subscribes to the mode, so choosing another one swaps the fields at once, before any save. The
 * brand is shown in either mode because toConfig sends it in both.
 */
function ModeFields() {
  const { field } = useController<PrinterValues, "mode">({ name: "mode" })
  return (
    <>
      <Choices legend="Conexión">
        <RadioCards {...field} options={MODES} />
      </Choices>
      {field.value === "usb" ? <QueueField /> : <AddressFields />}
      <BrandSelect />
    </>
  )
}

function QueueField() {
  const { field } = useController<PrinterValues, "printerName">({ name: "printerName" })
  // With a stale time of 0 the cached list counts as stale immediately, so it can be asked for
  // again when the field is mounted anew, as after a change of mode and back.
  const {
    data: printers,
    error,
    refetch,
  } = useQuery({
    queryKey: SETTINGS_QUERY_KEYS.availablePrinters,
    queryFn: fetchAvailablePrinters,
    staleTime: 0,
  })
  // A saved printer that the system does not list still needs an item, or the Select would have
  // none matching its value. With Caja saved and only Oficina listed, Caja is added under its raw
  // name. This is also true while the list is loading or has failed, because printers is then
  // undefined; a null value needs nothing extra, as the default item covers it.
  const isMissing = field.value !== null && !printers?.some(({ name }) => name === field.value)
  return (
    <>
      <HeadingText
        eyebrow="Impresión USB"
        title="Impresora del sistema"
        description="Envía el ticket en RAW (ESC/POS) a una impresora instalada en el sistema operativo. Recomendado para impresoras conectadas por USB."
      />
      <Field
        label="Impresora"
        hint={
          printers?.length === 0 &&
          "No se detectaron impresoras instaladas. Se usará la impresora por defecto del sistema."
        }
      >
        <Select
          value={field.value ?? SYSTEM_DEFAULT_VALUE}
          onValueChange={(name) => field.onChange(name === SYSTEM_DEFAULT_VALUE ? null : name)}
        >
          <SelectTrigger aria-label="Impresora USB">
            <SelectValue placeholder="Selecciona una impresora" />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value={SYSTEM_DEFAULT_VALUE}>Impresora por defecto del sistema</SelectItem>
            {isMissing && <SelectItem value={field.value!}>{field.value}</SelectItem>}
            {printers?.map(({ name, displayName, isDefault }) => (
              <SelectItem key={name} value={name}>
                {displayName}
                {isDefault && " (default)"}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
      {error && <LoadFailure what="la lista de impresoras" error={error} onRetry={refetch} />}
    </>
  )
}

function AddressFields() {
  const { register, formState } = useFormContext<PrinterValues>()
  // The port is a bare Input registered by hand, so its error must be passed to Field explicitly.
  // Registration with valueAsNumber matters too: the schema wants a number in network mode, and an
  // input left empty becomes NaN, which it refuses.
  const { port } = formState.errors
  return (
    <>
      <HeadingText
        eyebrow="Impresión por red"
        title="Conexión directa por IP (TCP/IP)"
        description="Envía ESC/POS directamente al puerto de red de la impresora, sin pasar por el driver del sistema. Requiere que la impresora tenga IP fija en la red."
      />
      <div className="grid grid-cols-[2fr_1fr] items-start gap-3">
        <TextField name="ip" label="IP de la impresora" placeholder="192.168.0.100" />
        <Field label="Puerto" error={port?.message}>
          <Input type="number" placeholder="9100" {...register("port", { valueAsNumber: true })} />
        </Field>
      </div>
    </>
  )
}

/**
 * The Select has no native input to register, so useController supplies its value and takes its
 * changes.
 */
function BrandSelect() {
  const { field } = useController<PrinterValues, "brand">({ name: "brand" })
  return (
    <Field
      label="Marca / dialecto ESC/POS"
      hint="El 95% de las térmicas de 80mm hablan Epson ESC/POS. Solo elegí Star si estás seguro de que es Star Micronics."
    >
      <Select value={field.value} onValueChange={field.onChange}>
        <SelectTrigger aria-label="Marca">
          <SelectValue placeholder="Selecciona la marca" />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="epson">Epson o compatible Epson (recomendado)</SelectItem>
          <SelectItem value="star">Star Micronics</SelectItem>
        </SelectContent>
      </Select>
    </Field>
  )
}
