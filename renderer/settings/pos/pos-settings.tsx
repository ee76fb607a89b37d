/*
 * Lays out the settings of the till, the reports and the printed tickets as tabs, with a fourth
 * tab for restaurants. The cards are placed here without props, so no setting passes through this
 * level, and the restaurant mode is the one value that changes the layout.
 */
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import { CustomerPointsCard } from "./customer-points-card.tsx"
import { POSMarginsForm } from "./pos-margins-form.tsx"
import {
  CreditPaymentCard,
  DailyQuotaBarCard,
  IncludeOrdersInReportsCard,
  StrictInventoryCard,
  ThirdPartyLoanCard,
} from "./switches.tsx"
import { ObservationsSpaceCard, SignatureSpaceCard } from "./ticket-print-space-card.tsx"
import { TurnosCard } from "./turnos-card.tsx"

/** The rules of the business that the till, the reports and the printed tickets follow. */
export function POSSettings() {
  // Decides on both the tab and its panel. The two conditions must stay alike, or a tab would open
  // nothing or a panel would have no tab leading to it.
  const isRestaurant = useIsRestaurantMode()
  // Tabs and panels are paired by value, so a renamed value has to change in both. The default
  // must name a tab that exists in either mode, as till does.
  return (
    <Tabs defaultValue="till" className="settings-stack">
      <TabStrip aria-label="P.O.S">
        <Tab value="till">Punto de Venta</Tab>
        <Tab value="reports">Reportes</Tab>
        <Tab value="tickets">Tickets</Tab>
        {isRestaurant && <Tab value="turnos">Turnos</Tab>}
      </TabStrip>
      <TabPanel value="till" tabIndex={-1} className="settings-stack">
        <StrictInventoryCard />
        <POSMarginsForm />
        <CustomerPointsCard />
        <DailyQuotaBarCard />
        <GroupHeading title="Ventana de Cobro de Pedido">
          Controla qué métodos aparecen al cobrar un pedido.
        </GroupHeading>
        <CreditPaymentCard />
        <ThirdPartyLoanCard />
      </TabPanel>
      <TabPanel value="reports" tabIndex={-1} className="settings-stack">
        <IncludeOrdersInReportsCard />
      </TabPanel>
      <TabPanel value="tickets" tabIndex={-1} className="settings-stack">
        <GroupHeading title="Espacios para diligenciar a mano">
          Se imprimen centrados entre el total y el mensaje de agradecimiento, solo en los tipos de ticket que
          elijas.
        </GroupHeading>
        <ObservationsSpaceCard />
        <SignatureSpaceCard />
      </TabPanel>
      {isRestaurant && (
        <TabPanel value="turnos" tabIndex={-1} className="settings-stack">
          <TurnosCard />
        </TabPanel>
      )}
    </Tabs>
  )
}

/**
 * It does not wrap the cards that it introduces, so its place among the siblings alone decides
 * which ones it heads.
 */
const GroupHeading = ({ title, children }: { title: string; children: string }) => (
  <div className="mt-2">
    <h2 className="font-semibold text-lg">{title}</h2>
    <p className="text-muted-foreground text-sm">{children}</p>
  </div>
)
