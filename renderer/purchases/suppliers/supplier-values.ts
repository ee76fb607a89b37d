/*
 * Describes the values that the supplier form works on, the rules they must meet and the way to
 * and from the stored shape. The fields hold texts, so valuesOf turns a missing value into "", and
 * buildSupplierPayload turns an empty agreement number back into null.
 */
import { z } from "zod"
import {
  ACCOUNT_DOCUMENT_TYPES,
  type SupplierPayload,
  type SupplierPaymentAccount,
  type SupplierView,
} from "../../../common/purchasing/suppliers.ts"
import { optionalEmail, optionalText, requiredText } from "../../shell/forms/contact-rules.ts"

const accountText = requiredText("Requerido")

const paymentAccountSchema = z.object({
  entity_name: accountText,
  account_type: accountText,
  account_number: accountText,
  document_type: z.enum(ACCOUNT_DOCUMENT_TYPES),
  document_number: accountText,
  agreement_number: optionalText,
})

export const supplierSchema = z.object({
  legal_name: requiredText("La razón social es requerida"),
  broker: optionalText,
  doc_number: optionalText,
  phone: optionalText,
  email: optionalEmail,
  address: optionalText,
  payment_accounts: z.array(paymentAccountSchema),
})

export type SupplierValues = z.infer<typeof supplierSchema>

/**
 * The document type starts as "CC" because the enum has no empty choice; the required texts start
 * empty and fail the schema until they are filled in.
 */
export const emptyPaymentAccount: SupplierValues["payment_accounts"][number] = {
  entity_name: "",
  account_type: "",
  account_number: "",
  document_type: "CC",
  document_number: "",
  agreement_number: "",
}

const accountOf = (account: SupplierPaymentAccount) => ({
  ...account,
  agreement_number: account.agreement_number ?? "",
})

/**
 * Called without a supplier it gives the blank form of a new one, with no accounts.
 */
export const valuesOf = (stored?: SupplierView): SupplierValues => ({
  legal_name: stored?.legal_name ?? "",
  broker: stored?.broker ?? "",
  doc_number: stored?.doc_number ?? "",
  phone: stored?.phone ?? "",
  email: stored?.email ?? "",
  address: stored?.address ?? "",
  payment_accounts: stored?.payment_accounts?.map(accountOf) ?? [],
})

/**
 * An agreement number of "" is sent as null, while "0" stays, being a text that is not empty.
 */
export const buildSupplierPayload = ({ payment_accounts, ...general }: SupplierValues): SupplierPayload => ({
  ...general,
  payment_accounts: payment_accounts.map((account) => ({
    ...account,
    agreement_number: account.agreement_number || null,
  })),
})
