/*
 * Reads the report on customers for a range of days, and the tickets of one customer on one day
 * once they are asked for. Whatever changes the answer is part of the query key, so each range and
 * each day is cached apart.
 */
import { useQuery } from "@tanstack/react-query"
import type { DayText } from "../../../common/business-day.ts"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { CustomerRfmReport, RfmDayTicket } from "../../../common/reports/customer-rfm.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useReportReading } from "../report-reading.tsx"

/**
 * The signal goes along to the request, so that a reading given up can be cancelled.
 */
const getCustomersRFM = ({ from, to }: DateRange, signal: AbortSignal) =>
  payloadOf(api.get<CustomerRfmReport>("/reports/customers-rfm", { params: { from, to }, signal }))

export const useCustomersRFM = (range: DateRange) =>
  useReportReading(["reports", "customers-rfm", range.from, range.to], (signal) =>
    getCustomersRFM(range, signal),
  )

const getCustomerDayTickets = (params: { customerId: number; date: DayText }) =>
  payloadOf(api.get<{ tickets: RfmDayTicket[] }>("/reports/customers-rfm/day-tickets", { params }))

export const useDayTickets = (customerId: number, date: DayText, enabled: boolean) =>
  useQuery({
    queryKey: ["reports", "customers-rfm", "day-tickets", customerId, date],
    // Runs only while enabled, and with both an id and a date at hand.
    queryFn: () => getCustomerDayTickets({ customerId, date }),
    enabled: enabled && Boolean(customerId && date),
  })
