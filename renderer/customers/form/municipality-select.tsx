/*
 * Renders the municipality picker, whose entries come from a search by the service. The typed text
 * is debounced before it reaches the query. The chosen municipality is taken from the remembered
 * one, the results or a lookup by id, in that order, and is listed once: first while the search is
 * empty, last otherwise.
 */
import { useState } from "react"
import { useWatch } from "react-hook-form"
import type { Municipality } from "../../../common/access/fiscal-catalogues.ts"
import { IdField } from "../../shell/forms/id-field.tsx"
import { failureText } from "../../shell/http/api-error.ts"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import type { CustomerValues } from "./customer-values.ts"
import { useMunicipality, useMunicipalitySearch } from "./fiscal-service.ts"

/** There are over a thousand, so the service searches; the chosen one stays in the list whatever it finds. */
export function MunicipalitySelect() {
  const value = useWatch<CustomerValues, "municipality_id">({ name: "municipality_id" })
  const [search, setSearch] = useState("")
  const rested = useDebouncedValue(search)
  const { data: found = [], error, isPlaceholderData } = useMunicipalitySearch(rested)
  // Enter takes the first entry, which must not be one of the search before.
  const isLate = rested !== search || isPlaceholderData

  const [remembered, remember] = useState<Municipality>()
  const known = [remembered, ...found].find((each) => each?.id === value)
  // Setting state while rendering ends here after one more pass: the remembered entry is then the
  // first match, so the two are equal.
  if (known && known !== remembered) remember(known)
  // Asked only for an id found in neither place, such as a stored one outside the first results;
  // null switches the query off.
  const lookup = useMunicipality(known ? null : value)
  const chosen = known ?? lookup.data
  const chosenEntry = chosen
    ? [
        {
          id: chosen.id,
          name: [chosen.name, chosen.department].filter(Boolean).join(", "),
          disabled: isLate,
        },
      ]
    : []

  return (
    <IdField
      name="municipality_id"
      label="Municipio"
      entries={[
        ...(search ? [] : chosenEntry),
        ...found
          .filter(({ id }) => id !== chosen?.id)
          .map(({ id, name, department }) => ({ id, name, description: department, disabled: isLate })),
        ...(search ? chosenEntry : []),
      ]}
      manualFiltering
      onSearchChange={setSearch}
      placeholder="Selecciona el municipio"
      searchPlaceholder="Buscar ciudad o departamento..."
      emptyText={
        error ? failureText(error, "No se pudieron cargar los municipios.") : "Escribe para buscar municipios"
      }
    />
  )
}
