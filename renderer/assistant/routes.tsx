/*
 * Tells the shell which pages, hosts and settings tabs the assistant area has. Each entry is a
 * function that imports its module when called and picks the named component, so this table loads
 * no screen by itself.
 */
import type { AreaHosts, AreaRoutes, AreaSettingsTabs } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard/ai": () => import("./chat/page/tendalix-ai.tsx").then((screens) => screens.TendalixAI),
  "/dashboard/reports/agent": () =>
    import("./agent-orders/agent-orders-report.tsx").then((screens) => screens.AgentOrdersReport),
}

export const hosts: AreaHosts = [
  () => import("./chat/availability/assistant-fab.tsx").then((host) => host.AssistantFabHost),
]

export const settingsTabs: AreaSettingsTabs = {
  whatsapp: () => import("./whatsapp/whatsapp-settings.tsx").then((tabs) => tabs.WhatsappTab),
  salesbot: () => import("./sales-agent/sales-bot-settings.tsx").then((tabs) => tabs.SalesBotSettings),
}
