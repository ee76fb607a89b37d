import { useQuery } from "@tanstack/react-query"
import { useEffect, useRef, useState } from "react"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { getEmployees } from "../../shell/staff/employees.ts"
import { candidatesAmong } from "./assignment.ts"

export function EmployeePicker({
  excluded,
  disabled,
  onPick,
}: {
  excluded: (number | null | undefined)[]
  disabled: boolean
  onPick: (userId: number) => void
}) {
  const [search, setSearch] = useState("")
  const field = useRef<HTMLInputElement>(null)
  const {
    data: employees,
    isPending,
    error,
    refetch,
  } = useQuery({
    queryKey: ["assignable-employees"],
    queryFn: () => getEmployees(),
    staleTime: 60_000,
  })
  const candidates = candidatesAmong(employees ?? [], excluded, search)
  useEffect(() => field.current?.focus(), [])
  return (
    <>
      <SearchField
        inputRef={field}
        className="w-full max-w-none"
        placeholder="Buscar empleado..."
        value={search}
        onChange={setSearch}
      />
      <div className="grid max-h-44 overflow-y-auto p-1">
        {candidates.map(({ userId, name }) => (
          <Button
            key={userId}
            variant="ghost"
            className="justify-start"
            disabled={disabled}
            onClick={() => onPick(userId)}
          >
            {name}
          </Button>
        ))}
        {error && !employees ? (
          <LoadFailure what="la lista de empleados" error={error} onRetry={refetch} />
        ) : (
          !candidates.length && (
            <p className="quiet p-2 text-sm">
              {isPending ? "Cargando…" : "Sin empleados con acceso para asignar."}
            </p>
          )
        )}
      </div>
    </>
  )
}
