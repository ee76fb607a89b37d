import { keepPreviousData, useQuery } from "@tanstack/react-query"
import {
  buildSalesReportQuery,
  type SalesMonths,
  type SalesReport,
  type SalesReportParams,
} from "../../../common/reports/sales-report.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"

export const SALES_REPORT_QUERY_KEYS = {
  report: (params: SalesReportParams) => ["sales-report", "report", params] as const,
  months: ["sales-report", "months"] as const,
}

export const getSalesReport = (params: SalesReportParams, signal?: AbortSignal) =>
  payloadOf(api.get<SalesReport>("/pos-reports/sales", { params: buildSalesReportQuery(params), signal }))

export const getSalesMonths = async () =>
  (await payloadOf(api.get<SalesMonths>("/pos-reports/sales/months"))).months

/** While other parameters are being asked for, the last report stays. */
export const useSalesReportQuery = (params: SalesReportParams, enabled: boolean) =>
  useQuery({
    ...UNPAGED,
    queryKey: SALES_REPORT_QUERY_KEYS.report(params),
    queryFn: ({ signal }) => getSalesReport(params, signal),
    placeholderData: keepPreviousData,
    enabled,
  })
