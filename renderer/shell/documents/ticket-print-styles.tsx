import rules from "./ticket-print.css?raw"

/** Lays a receipt out for 80 mm paper. The rules set the page's size, so they last only as long as the receipt. */
export const TicketPrintStyles = () => <style media="print">{rules}</style>
