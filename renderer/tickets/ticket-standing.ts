import { businessToday, type DayText } from "../../common/business-day.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"

// What a ticket owes, and what that lets people do with it.

/** A credit that is due today is still in time. */
export const isCreditOverdue = (dueDate: DayText, today = businessToday()) => today > dueDate.slice(0, 10)

export const creditBalanceOf = ({ credit, balanceDue }: TicketView) => credit?.balance ?? balanceDue ?? 0

/** An order owes its whole total, but is collected at the checkout and not by instalments. */
export const hasPendingCredit = ({ credit, ticketType, isPending, balanceDue }: TicketView) =>
  (!!credit && credit.status !== "PAID" && credit.balance > 0) ||
  (ticketType !== "ORDER" && isPending && balanceDue > 0)

/** Somebody else's order, handed to this user to prepare. */
export const isAssignedViewer = (ticket: TicketView, userId: number | undefined) =>
  userId !== undefined && ticket.assignedToUserId === userId && ticket.createdById !== userId

export const canReverseSalePayments = (given: { isDeleted: boolean; isAdminLevel: boolean }) =>
  given.isAdminLevel && !given.isDeleted
