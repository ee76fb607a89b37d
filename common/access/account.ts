import type { UserType } from "../enumerations.ts"

/** The own account of somebody who is not an employee. */
export interface AccountRecord {
  id: number
  name: string
  lastname: string
  email: string
  type: UserType
}

/** An agreement of the application that the signed-in account has accepted. */
export interface AgreementAcceptance {
  agreementKey: string
  version: number
  acceptedAt: string
}
