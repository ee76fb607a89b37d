import { resource } from "../../service-access/rest/resource.ts"
import { closeOwnCash, getCashSummary } from "../../treasury/register/cash-close.ts"
import { transferCash } from "../../treasury/register/cash-transfer.ts"
import { readShopVersions } from "./shop-versions.ts"
import { listPosItems, listPosStock } from "./till-catalogue.ts"
import { listCashDestinations, listPaymentBanks, listPosCustomers } from "./till-data.ts"

/** What a till loads, and what whoever takes money may do with the cash of their own register. */
export const posData = resource("/pos-data", {
  "GET /items": { access: "signed-in", run: listPosItems },
  "GET /stock": { access: "signed-in", run: listPosStock },
  "GET /versions": { access: "signed-in", run: ({ query }) => readShopVersions(query) },
  "GET /customers": { access: "signed-in", run: listPosCustomers },
  "GET /payment-banks": { access: "signed-in", run: listPaymentBanks },
  "GET /transfer-destinations": { access: "signed-in", run: ({ query }) => listCashDestinations(query) },
  "POST /transfer-cash": { access: "canViewAllSales", run: ({ body }) => transferCash(body) },
  "POST /close-cash": { access: "canViewAllSales", run: ({ body }) => closeOwnCash(body) },
  "GET /cash-summary": { access: "signed-in", run: getCashSummary },
})
