/**
 * Everything that a window can ask of this machine, and everything that this machine tells its windows.
 * One line binds a method of `window.api` to its channel; `takes<...>` says what the channel carries and answers.
 * Narrow a type here and the window's object, the handler and the event's sender follow.
 */

import type { CompanyIdentity, CompanyRecord } from "../common/access/business.ts"
import type {
  CustomerAnalytics,
  CustomerFields,
  CustomerProductHistory,
  CustomerRecord,
  CustomerSalesHistory,
} from "../common/access/customers.ts"
import type { AuthInitResult, FirstOwner, LocalSignInReply } from "../common/access/entry.ts"
import type { ProductSalesHistory } from "../common/catalogue/product-histories.ts"
import type {
  PackagingPayload,
  ProductCreateReply,
  ProductPayload,
  ProductUpdateReply,
} from "../common/catalogue/product-requests.ts"
import type { LocalProductRecord, NormalizedProduct, PackagingRow } from "../common/catalogue/products.ts"
import type { AppMode, ColorMode, RuntimeModeInfo } from "../common/machine/app-mode.ts"
import type { BootEvent, CredentialsPayload } from "../common/machine/boot.ts"
import type {
  ConnectionTestResult,
  DiscoveredServer,
  LanIpInfo,
  SystemInfo,
} from "../common/machine/connection.ts"
import type { MessageBoxOptions, MessageBoxType } from "../common/machine/message-box.ts"
import type { UpdaterStatus } from "../common/machine/updater-status.ts"
import type { PrinterInfo, PrintResult, ThermalPrinterConfig } from "../common/printing/printers.ts"
import type { ConsolidatedInvoice } from "../common/sales/consolidated-invoice.ts"
import type { TicketEditOutcome, TicketEditRequest, TicketVoidOutcome } from "../common/sales/edits.ts"
import type { LoanOutcome, LoanProcessRequest } from "../common/sales/loans.ts"
import type { OrderCreateRequest, OrderOutcome } from "../common/sales/orders.ts"
import type { OutboxFailed, OutboxStatus, OutboxSynced } from "../common/sales/outbox.ts"
import type { PaymentOutcome, PaymentProcessRequest } from "../common/sales/payments.ts"
import type { ReadReply, SaleReply, TicketNoteReply } from "../common/sales/replies.ts"
import type {
  CreditPaymentOutcome,
  CreditPaymentRequest,
  PaymentReversalOutcome,
  SaleCollectOutcome,
} from "../common/sales/settlement.ts"
import type { Tender } from "../common/sales/tender.ts"
import type { TicketListRow, TicketsListMode } from "../common/sales/ticket-list.ts"
import type { CreditNoteSummary, TicketView } from "../common/sales/ticket-view.ts"
import type { CashRegisterBalanceReply, CashRegisterLogRow } from "../common/treasury/cash-register.ts"
import type { WhatsappState, WhatsappTicket } from "../common/whatsapp.ts"

/** The usual answer to an action. */
export interface ActionReply {
  success: boolean
  message?: string
  code?: string
}

type Open<Message> = (message: Message) => ActionReply
type PosWindow = Open<{ editTicketId?: number | undefined; agentOrderId?: number | undefined }>
type PurchaseWindow = Open<{ supplierId?: number | undefined; purchaseId?: number | undefined }>
type PurchaseHistory = { mode?: "modal" | "drawer"; customerId: number; customerName: string }
type ConfiguredProduct = { productId?: number | null; productName: string; price: number }
type CustomerCredits = { customerId: number; customerName: string }
type InventoryForm = { mode: "create" | "edit" | "convert"; editId?: number | null }
type ProductForm = { mode: "create" | "edit"; productId?: number | null }

export const contract = {
  openElectronicInvoiceXML: request("openFile:ElectronicInvoiceXML", takes<() => unknown>),
  goSignUp: request("go:sign-up", takes<() => void>),

  deepLink: {
    onNavigate: event("deep-link:navigate", takes<(route: string) => void>),
    consumePending: request("deep-link:consume-pending", takes<() => string | null>),
  },

  auth: {
    initApp: request("auth:init-app", takes<() => AuthInitResult>),
    setToken: request("auth:set-token", takes<(token: string) => ActionReply>),
    getToken: request("auth:get-token", takes<() => string | null>),
    removeToken: request("auth:remove-token", takes<() => ActionReply>),
    openDashboard: request("auth:open-dashboard", takes<() => ActionReply>),
    logout: request("auth:logout", takes<() => ActionReply>),
    getRememberedAccounts: request("auth:get-remembered-accounts", takes<() => string[]>),
    rememberAccount: request("auth:remember-account", takes<(account: string) => ActionReply>),
    forgetAccount: request("auth:forget-account", takes<(account: string) => ActionReply>),
    createOwner: request("offline:create-owner", takes<(owner: FirstOwner) => LocalSignInReply>),
  },

  reports: {
    printDailyClosure: request("offline:print-daily-closure", takes<(date: string) => unknown>),
    downloadDailyClosure: request("offline:download-daily-closure", takes<(date: string) => unknown>),
    getDaySummaryByCashier: request("offline:get-day-summary-by-cashier", takes<(date: string) => unknown>),
    printDaySummaryByCashier: request(
      "offline:print-day-summary-by-cashier",
      takes<(date: string) => unknown>,
    ),
    printExtendedSummary: request(
      "offline:print-extended-summary",
      takes<(range: { from: string; to: string }) => unknown>,
      (from: string, to: string) => [{ from, to }],
    ),
  },

  pos: {
    openWindow: request("pos:open-window", takes<PosWindow>, (editTicketId?: number) => [{ editTicketId }]),
    openWithAgentOrder: request("pos:open-window", takes<PosWindow>, (agentOrderId: number) => [
      { agentOrderId },
    ]),
    getWindowCount: request("pos:get-window-count", takes<() => { count: number; max: number }>),
    setMode: request("pos:set-mode", takes<(mode: string) => { mode: string }>),
    onPrintLast: event("pos:print-last", takes<() => void>),
  },

  comandas: {
    openWindow: request("comandas:open-window", takes<() => ActionReply & { reused?: boolean }>),
  },

  purchase: {
    openWindow: request("purchase:open-window", takes<PurchaseWindow>, (supplierId?: number) => [
      { supplierId },
    ]),
    openEditWindow: request("purchase:open-window", takes<PurchaseWindow>, (purchaseId: number) => [
      { purchaseId },
    ]),
    closeWindow: request("purchase:close-window", takes<() => unknown>),
    getWindowCount: request("purchase:get-window-count", takes<() => number>),
    print: request("purchase:print", takes<(purchaseId: number) => unknown>),
    printSettlement: request("purchase:print-settlement", takes<(input: unknown) => unknown>),
  },

  purchaseHistory: {
    openWindow: request("purchase-history:open-window", takes<Open<PurchaseHistory>>),
    switchToInApp: request("purchase-history:switch-to-in-app", takes<Open<PurchaseHistory>>),
    onOpenInApp: event("purchase-history:open-in-app", takes<(message: PurchaseHistory) => void>),
    configureInApp: request("purchase-history:configure-product", takes<Open<ConfiguredProduct>>),
    onConfigureInApp: event("purchase-history:configure-in-app", takes<(message: ConfiguredProduct) => void>),
  },

  purchaseTicket: {
    openWindow: request(
      "purchase-ticket:open-window",
      takes<Open<{ purchaseId: number; autoOpenPayment: boolean }>>,
      (purchaseId: number, options?: { autoOpenPayment?: boolean }) => [
        { purchaseId, autoOpenPayment: Boolean(options?.autoOpenPayment) },
      ],
    ),
    switchToInApp: request("purchase-ticket:switch-to-in-app", takes<Open<{ purchaseId: number }>>),
    onOpenInApp: event("purchase-ticket:open-in-app", takes<(message: { purchaseId: number }) => void>),
    onClosed: event("purchase-ticket:closed", takes<(message: { purchaseId: number }) => void>),
  },

  saleTicket: {
    openWindow: request("sale-ticket:open-window", takes<Open<{ saleId: number }>>, (saleId: number) => [
      { saleId },
    ]),
    switchToInApp: request("sale-ticket:switch-to-in-app", takes<Open<{ saleId: number }>>),
    onOpenInApp: event("sale-ticket:open-in-app", takes<(message: { saleId: number }) => void>),
  },

  customerCredits: {
    openWindow: request("customer-credits:open-window", takes<Open<CustomerCredits>>),
    switchToInApp: request("customer-credits:switch-to-in-app", takes<Open<CustomerCredits>>),
    onOpenInApp: event("customer-credits:open-in-app", takes<(message: CustomerCredits) => void>),
  },

  fixedExpensePeriods: {
    openWindow: request(
      "fixed-expense-periods:open-window",
      takes<Open<{ expenseId: number }>>,
      (expenseId: number) => [{ expenseId }],
    ),
    switchToInApp: request("fixed-expense-periods:switch-to-in-app", takes<Open<{ expenseId: number }>>),
    onOpenInApp: event("fixed-expense-periods:open-in-app", takes<(message: { expenseId: number }) => void>),
  },

  inventoryForm: {
    openWindow: request("inventory-form:open-window", takes<Open<InventoryForm>>),
    switchToInApp: request("inventory-form:switch-to-in-app", takes<Open<InventoryForm>>),
    onOpenInApp: event("inventory-form:open-in-app", takes<(message: InventoryForm) => void>),
  },

  productForm: {
    openWindow: request("product-form:open-window", takes<Open<ProductForm>>),
    switchToInApp: request("product-form:switch-to-in-app", takes<Open<ProductForm>>),
    onOpenInApp: event("product-form:open-in-app", takes<(message: ProductForm) => void>),
  },

  delivery: {
    openWindow: request("delivery:open-window", takes<Open<{ invoiceId: number }>>, (invoiceId: number) => [
      { invoiceId },
    ]),
    closeWindow: request("delivery:close-window", takes<() => unknown>),
  },

  order: {
    create: request("order:create", takes<(order: OrderCreateRequest) => SaleReply<OrderOutcome>>),
  },

  tickets: {
    get: request(
      "tickets:get",
      takes<
        (limit?: number, mode?: TicketsListMode) => ReadReply<"tickets", TicketListRow[], TicketListRow[]>
      >,
    ),
    getById: request("ticket:get", takes<(id: number) => ReadReply<"ticket", TicketView>>),
    getLast: request("ticket:last", takes<(userId?: number) => ReadReply<"ticket", { id: number }>>),
    print: request(
      "ticket:print",
      takes<
        (ticketId: number, consolidated: boolean, includeNotes: boolean, upToNoteId?: number) => PrintResult
      >,
      (ticketId: number, consolidated = false, includeNotes = false, ...note: [upToNoteId?: number]) => [
        ticketId,
        consolidated,
        includeNotes,
        ...note,
      ],
    ),
    printTurn: request("turn:print", takes<(ticketId: number) => PrintResult>),
    void: request(
      "ticket:void",
      takes<
        (
          invoiceId: number,
          reason: string | undefined,
          clientOperationId: string | null,
        ) => SaleReply<TicketVoidOutcome>
      >,
      (invoiceId: number, reason: string | undefined, clientOperationId: string | null = null) => [
        invoiceId,
        reason,
        clientOperationId,
      ],
    ),
    getCreditNote: request(
      "ticket:getCreditNote",
      takes<(invoiceId: number) => ReadReply<"creditNote", CreditNoteSummary | null>>,
    ),
    edit: request(
      "ticket:edit",
      takes<(invoiceId: number, edit: TicketEditRequest) => SaleReply<TicketEditOutcome>>,
    ),
    getConsolidated: request(
      "ticket:getConsolidated",
      takes<(invoiceId: number) => ReadReply<"invoice", ConsolidatedInvoice>>,
    ),
    getConsolidatedUpTo: request(
      "ticket:getConsolidatedUpTo",
      takes<(invoiceId: number, noteId: number) => ReadReply<"invoice", ConsolidatedInvoice>>,
    ),
    updateNote: request(
      "ticket:updateNote",
      takes<(invoiceId: number, notes: string | null) => TicketNoteReply>,
    ),
    deletePayment: request(
      "ticket:deletePayment",
      takes<
        (
          invoiceId: number,
          paymentId: number,
          clientOperationId: string | null,
          reason: string | null,
        ) => SaleReply<PaymentReversalOutcome>
      >,
      (
        invoiceId: number,
        paymentId: number,
        clientOperationId: string | null = null,
        reason: string | null = null,
      ) => [invoiceId, paymentId, clientOperationId, reason],
    ),
    collect: request(
      "ticket:collect",
      takes<
        (
          invoiceId: number,
          payments: Tender[],
          clientOperationId: string | null,
        ) => SaleReply<SaleCollectOutcome>
      >,
      (invoiceId: number, payments: Tender[], clientOperationId: string | null = null) => [
        invoiceId,
        payments,
        clientOperationId,
      ],
    ),
  },

  creditPayment: {
    process: request(
      "credit-payment:process",
      takes<(instalment: CreditPaymentRequest) => SaleReply<CreditPaymentOutcome>>,
    ),
  },

  cashRegister: {
    getBalance: request("cashRegister:getBalance", takes<() => CashRegisterBalanceReply>),
    getLogs: request(
      "cashRegister:getLogs",
      takes<(limit?: number) => ReadReply<"logs", CashRegisterLogRow[], CashRegisterLogRow[]>>,
    ),
    adjust: request(
      "cashRegister:adjust",
      takes<(count: { target_balance: number; reason?: string }) => ActionReply>,
    ),
    onUpdated: event("cash-register:updated", takes<() => void>),
  },

  outbox: {
    getStatus: request("outbox:get-status", takes<() => OutboxStatus>),
    flush: request("outbox:flush", takes<() => { pending: number }>),
    onSynced: event("outbox:synced", takes<(mutation: OutboxSynced) => void>),
    onFailed: event("outbox:failed", takes<(mutation: OutboxFailed) => void>),
  },

  updater: {
    getAppVersion: request("app:get-version", takes<() => string>),
    getState: request("updater:get-state", takes<() => UpdaterStatus>),
    quitAndInstall: request("updater:quit-and-install", takes<() => void>),
    checkNow: request("updater:check-now", takes<() => void>),
    isSupported: request("updater:is-supported", takes<() => boolean>),
    download: request("updater:download", takes<() => void>),
    onStatus: event("updater:status", takes<(status: UpdaterStatus) => void>),
  },

  print: {
    ready: message("print:ready", takes<() => void>),
  },

  notifications: {
    show: request("notifications:show", takes<(request: unknown) => { shown: boolean }>),
    setBadge: request("notifications:set-badge", takes<(count: number) => boolean>),
    onNavigate: event("notifications:navigate", takes<(route: string) => void>),
  },

  dialog: {
    show: request(
      "dialog:show",
      takes<(options: MessageBoxOptions) => { response: number; checkboxChecked: boolean }>,
    ),
    confirm: request("dialog:confirm", takes<(message: string, title?: string) => boolean>),
    alert: request("dialog:alert", takes<(message: string, type?: MessageBoxType, title?: string) => void>),
  },

  app: {
    getSystemInfo: request("app:get-system-info", takes<() => SystemInfo>),
    getRuntimeMode: request("app:get-runtime-mode", takes<() => RuntimeModeInfo>),
    /** Whether anything answers on a channel: what a version lacks is neither offered nor called. */
    hasChannel: request("app:has-channel", takes<(channel: string) => boolean>),
  },

  config: {
    getMode: request("config:get-mode", takes<() => AppMode | null>),
    setMode: request("config:set-mode", takes<(mode: unknown) => ActionReply>),
    getServerUrl: request("config:get-server-url", takes<() => string | null>),
    setServerUrl: request("config:set-server-url", takes<(url: string) => ActionReply>),
    getEffectiveUrl: request("config:get-effective-url", takes<() => string | null>),
    getCloudApiUrl: request("config:get-cloud-api-url", takes<() => string>),
    testConnection: request("config:test-connection", takes<(url: string) => ConnectionTestResult>),
    getLanIp: request("config:get-lan-ip", takes<() => LanIpInfo>),
    discoverServers: request("config:discover-servers", takes<() => DiscoveredServer[]>),
    relaunch: request("config:relaunch", takes<() => ActionReply>),
    applyClientMode: request("config:apply-client-mode", takes<(url: string) => ActionReply>),
    applyServerMode: request("config:apply-server-mode", takes<() => ActionReply>),
    applyCloudMode: request("config:apply-cloud-mode", takes<() => ActionReply>),
    backToModeSelect: request("config:back-to-mode-select", takes<() => ActionReply>),
    migrateToCloud: request("config:migrate-to-cloud", takes<(data: unknown) => unknown>),
    getCloudMigrationState: request("config:get-cloud-migration-state", takes<() => unknown>),
  },

  import: {
    pickSqliteFile: request("import:pick-sqlite-file", takes<() => unknown>),
    fromSqlite: request(
      "import:from-sqlite",
      takes<(file: { sqlitePath: string }) => unknown>,
      (sqlitePath: string) => [{ sqlitePath }],
    ),
  },

  backup: {
    saveZip: request(
      "backup:save-zip",
      takes<(file: { fileName: string; data: Uint8Array }) => unknown>,
      (fileName: string, data: Uint8Array) => [{ fileName, data }],
    ),
    pickZip: request("backup:pick-zip", takes<() => unknown>),
  },

  aiChat: {
    sendMessage: request(
      "ai-chat:send-message",
      takes<(input: { message: string }) => unknown>,
      (message: string) => [{ message }],
    ),
  },

  whatsapp: {
    getState: request("whatsapp:get-state", takes<() => WhatsappState>),
    connect: request("whatsapp:connect", takes<() => unknown>),
    logout: request("whatsapp:logout", takes<() => unknown>),
    sendTest: request("whatsapp:send-test", takes<(to: { number: string }) => unknown>, (number: string) => [
      { number },
    ]),
    sendFollowUp: request("whatsapp:send-follow-up", takes<(payload: unknown) => unknown>),
    enqueueTicket: request(
      "whatsapp:enqueue-ticket",
      takes<(ticket: WhatsappTicket) => { success: boolean; error?: string; pending?: number }>,
    ),
    onQueueStatus: event("whatsapp:queue-status", takes<(status: unknown) => void>),
    onStatus: event("whatsapp:status", takes<(state: WhatsappState) => void>),
  },

  printer: {
    list: request("printer:list", takes<() => ActionReply & { payload?: PrinterInfo[] }>),
    getSelected: request(
      "printer:get-selected",
      takes<() => ActionReply & { payload: { name: string | null } }>,
    ),
    setSelected: request("printer:set-selected", takes<(name: string | null) => ActionReply>),
    test: request("printer:test", takes<(name?: string | null) => PrintResult>),
  },

  thermalPrinter: {
    getConfig: request(
      "thermal-printer:get-config",
      takes<() => ActionReply & { payload: ThermalPrinterConfig | null }>,
    ),
    setConfig: request("thermal-printer:set-config", takes<(config: ThermalPrinterConfig) => ActionReply>),
    clearConfig: request("thermal-printer:clear-config", takes<() => ActionReply>),
    test: request("thermal-printer:test", takes<(config?: ThermalPrinterConfig) => PrintResult>),
  },

  theme: {
    get: request("theme:get", takes<() => { success: boolean; payload: { color_mode: ColorMode } }>),
    set: request("theme:set", takes<(mode: ColorMode) => ActionReply>),
  },

  userPrefs: {
    get: request("user-prefs:get", takes<(key: string) => string | null>),
    set: request("user-prefs:set", takes<(key: string, value: string | number | boolean) => void>),
  },

  boot: {
    start: request("boot:start", takes<() => ActionReply>),
    retry: request("boot:retry", takes<() => ActionReply>),
    submitCredentials: request(
      "boot:submit-credentials",
      takes<(payload: CredentialsPayload) => ActionReply>,
    ),
    cancel: request("boot:cancel", takes<() => ActionReply>),
    quitApp: request("boot:quit-app", takes<() => ActionReply>),
    completeAck: message("boot:complete-ack", takes<() => void>),
    onEvent: event("boot:event", takes<(event: BootEvent) => void>),
  },
}

/** Channels without a method of `window.api`: a window reaches them by name through `window.rawChannels`. */
export const rawContract = [
  request("payment:process", takes<(payment: PaymentProcessRequest) => SaleReply<PaymentOutcome>>),
  request("loan:convert-to-sale", takes<(payment: PaymentProcessRequest) => SaleReply<PaymentOutcome>>),
  request("loan:process", takes<(loan: LoanProcessRequest) => SaleReply<LoanOutcome>>),
  message("open-customer-sales-history", takes<(customerId: number) => void>),
  request("api:is-offline", takes<() => false>),

  request("reports:sales", takes<(filters: unknown) => unknown>),
  request("offline:get-sales-report", takes<(filters: unknown) => unknown>),
  request("offline:get-dashboard", takes<(filters: unknown) => unknown>),
  request("offline:get-top-products", takes<(filters: unknown) => unknown>),

  request("offline:get-pos-items", takes<(filters: unknown) => unknown>),
  request("offline:get-pos-customers", takes<(filters: unknown) => unknown>),
  request("offline:get-pos-payment-banks", takes<() => unknown>),
  request("offline:get-transfer-destinations", takes<() => unknown>),
  request("offline:transfer-cash", takes<(payload: unknown) => unknown>),

  request("offline:get-banks", takes<(filters: unknown) => unknown>),
  request("offline:create-bank", takes<(payload: unknown) => unknown>),
  request("offline:update-bank", takes<(payload: unknown) => unknown>),
  request("offline:get-wallets", takes<(filters: unknown) => unknown>),
  request("offline:create-wallet", takes<(payload: unknown) => unknown>),
  request("offline:update-wallet", takes<(payload: unknown) => unknown>),
  request("offline-account:get-transfer-destinations", takes<(source: unknown) => unknown>),
  request("offline-account:transfer", takes<(payload: unknown) => unknown>),
  event("accounts:updated", takes<() => void>),

  request("offline:get-expenses", takes<(filters: unknown) => unknown>),
  request("offline:create-expense", takes<(payload: unknown) => unknown>),
  request("offline:void-expense", takes<(payload: unknown) => unknown>),
  request("offline:get-expense-payment-methods", takes<() => unknown>),
  request("offline:get-movements", takes<(filters: unknown) => unknown>),

  request("offline:get-items", takes<() => LocalProductRecord[]>),
  request("offline:get-item", takes<(id: number) => NormalizedProduct>),
  request("offline:create-item", takes<(payload: ProductPayload) => ProductCreateReply>),
  request(
    "offline:update-item",
    takes<(id: number, payload: ProductPayload) => ProductUpdateReply & { success?: true }>,
  ),
  request("offline:archive-items", takes<(ids: number[]) => { archived: number }>),
  request(
    "offline:update-show-in-pos",
    takes<(ids: number[], shown: boolean) => { updated: number; show_in_pos: boolean }>,
  ),
  request("offline:get-item-sales-history", takes<(id: number) => ProductSalesHistory>),
  request("offline:get-packagings", takes<() => PackagingRow[]>),
  request("offline:create-packaging", takes<(payload: PackagingPayload) => PackagingRow>),
  request("offline:update-packaging", takes<(id: number, payload: PackagingPayload) => PackagingRow>),
  request("offline:archive-packaging", takes<(id: number) => { archived: true }>),

  request("offline:get-employees", takes<(filters: unknown) => unknown>),
  request("offline:create-employee", takes<(payload: unknown) => unknown>),
  request("offline:update-employee", takes<(payload: unknown) => unknown>),
  request("offline:update-employee-credentials", takes<(payload: unknown) => unknown>),
  request("offline:toggle-employee-login", takes<(payload: unknown) => unknown>),

  request("offline:login", takes<(payload: { username: string; password: string }) => LocalSignInReply>),
  request("offline:get-profile", takes<(token: string) => unknown>),
  request("offline:get-company", takes<() => CompanyRecord>),
  request(
    "offline:update-company",
    takes<(companyId: number, identity: Partial<CompanyIdentity>) => CompanyRecord>,
  ),
  request("offline:get-customers", takes<() => CustomerRecord[]>),
  request("offline:get-customer", takes<(id: number) => CustomerRecord | null>),
  request("offline:create-customer", takes<(fields: CustomerFields) => CustomerRecord>),
  request("offline:update-customer", takes<(id: number, fields: CustomerFields) => CustomerRecord>),
  request("offline:get-customers-analytic", takes<() => CustomerAnalytics>),
  request("offline:get-customer-sales-history", takes<(id: number) => CustomerSalesHistory>),
  request(
    "offline:get-customer-product-history",
    takes<(id: number) => ActionReply & CustomerProductHistory>,
  ),

  request("offline:get-daily-closure", takes<(payload: unknown) => unknown>),
  request("offline:get-credits-report", takes<(payload: unknown) => unknown>),
]

// How a line of the table is built, and what the table means to either side.

// biome-ignore lint/suspicious/noExplicitAny: the widest function type; only `any` admits every parameter list
type Call = (...values: any[]) => unknown

export type Kind = "request" | "message" | "event"

/** A method of the window: its channel and, where it sends other values than it is given, how it makes them. */
export interface Method<
  K extends Kind,
  Channel extends string,
  Carried extends Call,
  Given extends unknown[],
> {
  kind: K
  channel: Channel
  pack: ((...given: Given) => Parameters<Carried>) | undefined
  /** Exists for the type check only. */
  carried?: Carried
}

/** Names a type where a value is expected, so that the compiler can infer the channel beside it. */
function takes<Carried extends Call>(_: Carried): void {}

/** The window awaits the handler's answer. */
function request<Channel extends string, Carried extends Call, Given extends unknown[] = Parameters<Carried>>(
  channel: Channel,
  _takes: (carried: Carried) => void,
  pack?: (...given: Given) => [...Parameters<Carried>],
): Method<"request", Channel, Carried, Given> {
  return { kind: "request", channel, pack }
}

/** The window tells and goes on. */
function message<Channel extends string, Carried extends Call>(
  channel: Channel,
  _takes: (carried: Carried) => void,
): Method<"message", Channel, Carried, Parameters<Carried>> {
  return { kind: "message", channel, pack: undefined }
}

/** The back end tells the windows that listen. */
function event<Channel extends string, Carried extends Call>(
  channel: Channel,
  _takes: (carried: Carried) => void,
): Method<"event", Channel, Carried, Parameters<Carried>> {
  return { kind: "event", channel, pack: undefined }
}

type Answer<Carried extends Call> = Promise<Awaited<ReturnType<Carried>>>

type Offered<Line> =
  Line extends Method<infer K, string, infer Carried, infer Given>
    ? K extends "request"
      ? (...given: Given) => Answer<Carried>
      : K extends "message"
        ? (...given: Given) => void
        : (listener: Carried) => () => void
    : { [Name in keyof Line]: Offered<Line[Name]> }

/** `window.api` */
export type BridgeApi = Offered<typeof contract>

type Lines<Table> = Table extends { channel: string }
  ? Table
  : { [Name in keyof Table]: Lines<Table[Name]> }[keyof Table]
type Line = Lines<typeof contract> | (typeof rawContract)[number]
type Carried<K extends Kind> = {
  [L in Extract<Line, { kind: K }> as L["channel"]]: NonNullable<L["carried"]>
}

/** What each channel carries, by its name. */
export type Requests = Carried<"request">
export type Messages = Carried<"message">
export type Events = Carried<"event">

/** `window.rawChannels` */
export interface RawChannels {
  invoke<Channel extends keyof Requests>(
    channel: Channel,
    ...values: Parameters<Requests[Channel]>
  ): Answer<Requests[Channel]>
  send<Channel extends keyof Messages>(channel: Channel, ...values: Parameters<Messages[Channel]>): void
}

declare global {
  interface Window {
    /** Absent in a page that was opened outside the application. */
    api?: BridgeApi
    rawChannels?: RawChannels
  }
}
