/*
 * Gives a user type its Spanish label, or the raw type when it has none.
 */
import type { UserType } from "../../../common/enumerations.ts"

const LABELS: Partial<Record<UserType, string>> = {
  superadmin: "Super Admin",
  owner: "Administrador",
  employee: "Colaborador",
}

export const userTypeLabel = (type: UserType) => LABELS[type] ?? type
