import { z } from "zod"
import type { AgreementAcceptance } from "../../../common/access/account.ts"
import { getDataSource } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { parseBody, requiredText } from "../../service-access/rest/request-values.ts"

const ACCEPTANCE = ["agreement_key as agreementKey", "version", "accepted_at as acceptedAt"] as const

const toRecord = <Row extends { acceptedAt: Date }>(row: Row) => ({
  ...row,
  acceptedAt: row.acceptedAt.toISOString(),
})

/** What the acting user has accepted; the same person as employee and as account counts as two. */
export async function listAcceptances(): Promise<AgreementAcceptance[]> {
  const { user_id, account } = getCurrentUser()
  const rows = await getDataSource()
    .selectFrom("agreement_acceptances")
    .select(ACCEPTANCE)
    .where("user_id", "=", user_id)
    .where("account", "=", account)
    .orderBy("agreement_key")
    .execute()
  return rows.map(toRecord)
}

const VERSION_WRONG = "Versión del acuerdo inválida."
const acceptanceSchema = z.object({
  key: requiredText("Falta el identificador del acuerdo."),
  version: z.coerce.number(VERSION_WRONG).int(VERSION_WRONG).min(1, VERSION_WRONG),
})

export async function acceptAgreement(body: unknown): Promise<AgreementAcceptance> {
  const { key, version } = parseBody(acceptanceSchema, body)
  const { user_id, account, full_name } = getCurrentUser()
  const acceptance = { version, accepted_at: new Date() }
  const row = await getDataSource()
    .insertInto("agreement_acceptances")
    .values({ user_id, account, agreement_key: key, created_by: full_name, ...acceptance })
    .onConflict((conflict) =>
      conflict.columns(["user_id", "account", "agreement_key"]).doUpdateSet(acceptance),
    )
    .returning(ACCEPTANCE)
    .executeTakeFirstOrThrow()
  return toRecord(row)
}
