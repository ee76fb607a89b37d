/*
 * Lists the delivery companies as cards, with a search, a switch for the archived ones, and ways
 * to create, edit and archive. The typed text and the switch feed one query, whose result becomes
 * skeletons, a failure notice, an empty state or the cards. Cards hold no state: they hand their
 * presses up to the list, which owns the form store and the archiving. After a change the service
 * refreshes the companies, so nothing here edits the list by hand.
 */
import { Archive, ArchiveRestore, Bike, MapPin, Pencil, Phone, Plus } from "lucide-react"
import { useState } from "react"
import type { DeliveryCompanyView } from "../../../common/treasury/deliveries.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../shell/kit/lists/use-focus-in-rows.ts"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { DeliveryCompanyForm } from "./delivery-company-form.tsx"
import { setDeliveryCompanyArchived, useDeliveryCompanies } from "./delivery-service.ts"

const ARCHIVE_WARNING =
  "Al archivar la empresa dejará de aparecer al registrar nuevos domicilios. Podrás desarchivarla cuando quieras. ¿Continuar?"

export function DeliveryCompanies() {
  // Kept apart from the search below: the field shows each keystroke at once, while the query
  // waits for the debounced, trimmed text. Spaces alone therefore search for nothing.
  const [typed, setTyped] = useState("")
  const [includeArchived, setIncludeArchived] = useState(false)
  const search = useDebouncedValue(typed.trim())
  // While a new search runs, data still holds the previous rows. Cards may stay on screen
  // meanwhile, but an empty result may not: after a search without matches is cleared, the old
  // empty list would otherwise claim that there are no companies.
  const { data, error, refetch, isPlaceholderData } = useDeliveryCompanies({ search, includeArchived })
  // That the search before found none says nothing of this one.
  const isUnknown = isPlaceholderData && data?.length === 0
  // One store serves the header button, the empty state and the cards; the form at the end of the
  // section opens from it.
  const form = useFormStore<DeliveryCompanyView>()
  // Shared by the whole list, so while one company is being changed the archive buttons of the
  // other cards are disabled too.
  const [isMutating, run] = useRunning()
  const keptFocus = useFocusInRows(data)

  async function toggleArchive({ id, is_archived }: DeliveryCompanyView) {
    const { dialog } = bridge()
    // Asked just for archiving, since unarchiving takes nothing away. The question comes before
    // run, so declining it sends nothing and leaves no button disabled.
    if (!is_archived && !(await dialog.confirm(ARCHIVE_WARNING, "Archivar empresa"))) return
    // The failure handler is the second argument of then, so it hears of a failed request but not
    // of a failure in the success message. On a refusal the service still refreshes the list,
    // which brings the card up to the server's state.
    await run(() =>
      setDeliveryCompanyArchived(id, !is_archived).then(
        () => dialog.alert(is_archived ? "Empresa desarchivada." : "Empresa archivada.", "info", "Listo"),
        (failure) => alertFailure(failure, "No se pudo actualizar la empresa"),
      ),
    )
  }

  return (
    <section>
      <header>
        <div>
          <h2>Empresas domiciliarias</h2>
          <p>Administra las empresas o motorizados que entregan los pedidos.</p>
        </div>
        <Button onClick={() => form.openCreate()}>
          <Plus aria-hidden />
          Nueva empresa
        </Button>
      </header>
      <div className="toolbar">
        <SearchField value={typed} onChange={setTyped} placeholder="Buscar por nombre..." />
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox */}
        <label className="choice text-sm">
          <Switch checked={includeArchived} onCheckedChange={setIncludeArchived} />
          Ver archivadas
        </label>
      </div>
      <Loaded
        query={{ data: isUnknown ? undefined : data, error, refetch }}
        text="No se pudieron cargar las empresas. Revisa la conexión con el servidor."
        tellsStale
        waiting={
          <div role="status" aria-label="Cargando empresas" className="couriers">
            {[1, 2, 3].map((card) => (
              <Skeleton key={card} className="h-36" />
            ))}
          </div>
        }
      >
        {(companies) =>
          companies.length === 0 ? (
            <DeliveryCompaniesEmpty isFiltered={search !== ""} onCreate={() => form.openCreate()} />
          ) : (
            <ul aria-label="Empresas" className="couriers" {...keptFocus}>
              {companies.map((company) => (
                <DeliveryCompanyCard
                  key={company.id}
                  company={company}
                  onEdit={form.openEdit}
                  onToggleArchive={toggleArchive}
                  isMutating={isMutating}
                />
              ))}
            </ul>
          )
        }
      </Loaded>
      <DeliveryCompanyForm store={form} />
    </section>
  )
}

function DeliveryCompanyCard({
  company,
  onEdit,
  onToggleArchive,
  isMutating,
}: {
  company: DeliveryCompanyView
  /**
   * Takes the id alone, because the form reads the company again before it is edited.
   */
  onEdit: (id: number) => void
  /**
   * Takes the whole company, because its archived state decides the direction, the question and
   * the message.
   */
  onToggleArchive: (company: DeliveryCompanyView) => void
  isMutating: boolean
}) {
  const { id, name, address, phones, is_archived } = company
  return (
    <li className="panel">
      <div className="flex items-center gap-3">
        <span className={is_archived ? "tile" : "tile info"}>
          <Bike aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <Cut as="h3" className="font-semibold" text={name} />
          {address && (
            <p className="quiet flex items-center gap-1 text-sm">
              <MapPin aria-hidden className="size-3.5 flex-none" />
              <Cut text={address} />
            </p>
          )}
        </div>
        {is_archived && <Badge>Archivada</Badge>}
      </div>
      <div className="chips">
        {phones.map((phone) => (
          <Badge key={phone}>
            <Phone aria-hidden />
            {phone}
          </Badge>
        ))}
      </div>
      <footer>
        <Button variant="ghost" size="sm" onClick={() => onEdit(id)}>
          <Pencil aria-hidden />
          Editar
        </Button>
        <Button variant="ghost" size="sm" disabled={isMutating} onClick={() => onToggleArchive(company)}>
          {is_archived ? <ArchiveRestore aria-hidden /> : <Archive aria-hidden />}
          {is_archived ? "Desarchivar" : "Archivar"}
        </Button>
      </footer>
    </li>
  )
}

/**
 * Tells a search without matches from a list that has none yet; the second offers to create the
 * first company, which would be misleading after a mistyped name.
 */
const DeliveryCompaniesEmpty = ({ isFiltered, onCreate }: { isFiltered: boolean; onCreate: () => void }) =>
  isFiltered ? (
    <ReportEmptyState
      icon={Bike}
      title="No se encontraron empresas"
      hint="Prueba con otra búsqueda o limpia el filtro."
    />
  ) : (
    <ReportEmptyState
      icon={Bike}
      title="Aún no tienes empresas domiciliarias"
      hint="Registra las empresas o motorizados que entregan los pedidos para llevar el control de los domicilios."
      action={
        <Button variant="outline" onClick={onCreate}>
          <Plus aria-hidden />
          Crear primera empresa
        </Button>
      }
    />
  )
