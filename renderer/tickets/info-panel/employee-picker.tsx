/*
 * Offers the employees an order can be given to, narrowed by a search box. The list is fetched
 * through React Query and filtered by `candidatesAmong` as it is drawn; a click hands the id to
 * `onPick`, and the parent does the assigning.
 */
import { useQuery } from "@tanstack/react-query"
import { useEffect, useRef, useState } from "react"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { getEmployees } from "../../shell/staff/employees.ts"
import { candidatesAmong } from "./assignment.ts"

const NOBODY = "Sin empleados con acceso para asignar. El acceso se da en Terceros → Empleados."

export function EmployeePicker({
  excluded,
  disabled,
  onPick,
}: {
  /**
   * Null and undefined may be in the list: they exclude nobody, since candidates without a user id
   * are dropped anyway.
   */
  excluded: (number | null | undefined)[]
  disabled: boolean
  onPick: (userId: number) => void
}) {
  const [search, setSearch] = useState("")
  const field = useRef<HTMLInputElement>(null)
  // The search text isn't part of the key, so typing filters the loaded list and fetches nothing;
  // for 60 seconds a reopened picker takes the cached list as fresh.
  const employees = useQuery({
    queryKey: ["assignable-employees"],
    queryFn: () => getEmployees(),
    staleTime: 60_000,
  })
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
        <Loaded query={employees} what="la lista de empleados" waiting={<Remark text="Cargando…" />}>
          {(staff) => {
            const candidates = candidatesAmong(staff, excluded, search)
            if (candidates.length === 0) return <Remark text={NOBODY} />
            return candidates.map(({ userId, name }) => (
              <Button
                key={userId}
                variant="ghost"
                className="justify-start"
                disabled={disabled}
                onClick={() => onPick(userId)}
              >
                {name}
              </Button>
            ))
          }}
        </Loaded>
      </div>
    </>
  )
}

const Remark = ({ text }: { text: string }) => <p className="quiet p-2 text-sm">{text}</p>
