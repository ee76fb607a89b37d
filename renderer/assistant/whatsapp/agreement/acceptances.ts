/*
 * Reads the accepted agreements into one query and posts new acceptances. The answer to a post is
 * not written into the list by hand: the query is refreshed, and `hasAcceptedAgreement` judges the
 * list that comes back.
 */
import { useMutation, useQuery } from "@tanstack/react-query"
import type { AgreementAcceptance } from "../../../../common/access/account.ts"
import { toastFailure } from "../../../shell/forms/alert-failure.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { refresh } from "../../../shell/operations/refresh.ts"

const AGREEMENTS_QUERY_KEY = ["agreement-acceptances"] as const
const FRESH_MS = 5 * 60_000

/**
 * A `null` answer becomes an empty list, so `undefined` is left to mean that nothing has been read
 * yet.
 */
const getAgreementAcceptances = async () =>
  (await payloadOf(api.get<AgreementAcceptance[] | null>("/agreements/acceptances"))) ?? []

const acceptAgreement = (agreement: { key: string; version: number }) =>
  payloadOf(api.post<AgreementAcceptance>("/agreements/accept", agreement))

/** What the signed-in account has accepted. */
export const useAgreementAcceptances = () =>
  useQuery({ queryKey: AGREEMENTS_QUERY_KEY, queryFn: getAgreementAcceptances, staleTime: FRESH_MS })

/** It is under way until the acceptances have been read again. */
export const useAcceptAgreement = () =>
  useMutation({
    mutationFn: acceptAgreement,
    onSuccess: () => refresh(AGREEMENTS_QUERY_KEY),
    onError: (failure) => toastFailure(failure, "No se pudo guardar la aceptación"),
  })

/**
 * A later version covers an earlier demand: 2 accepted meets 1 required, but 1 accepted does not
 * meet 2. An undefined list counts as not accepted.
 */
export const hasAcceptedAgreement = (
  acceptances: Pick<AgreementAcceptance, "agreementKey" | "version">[] | undefined,
  key: string,
  requiredVersion: number,
) =>
  acceptances?.some(({ agreementKey, version }) => agreementKey === key && version >= requiredVersion) ??
  false
