/*
 * Shows the delivery companies and the delivery history as two tabs under one header, and leaves
 * the reading and changing of data to the two panels.
 */
import { Bike, History } from "lucide-react"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { useAddressTab } from "../../shell/routing/use-address-tab.ts"
import { DeliveriesHistory } from "./deliveries-history.tsx"
import { DeliveryCompanies } from "./delivery-companies.tsx"

export function Deliveries() {
  // The tab lives in the address, so a link with tab=history opens the history directly, while an
  // unknown one such as tab=other shows the companies.
  const [tab, chooseTab] = useAddressTab(["companies", "history"])
  return (
    <Tabs value={tab} onValueChange={chooseTab} className="deliveries">
      <ReportHeader
        title="Domiciliarios"
        subtitle="Gestiona las empresas de domicilios y revisa cada entrega registrada"
      />
      <TabStrip aria-label="Domiciliarios">
        <Tab value="companies">
          <Bike aria-hidden />
          Empresas
        </Tab>
        <Tab value="history">
          <History aria-hidden />
          Historial
        </Tab>
      </TabStrip>
      <TabPanel value="companies" tabIndex={-1}>
        <DeliveryCompanies />
      </TabPanel>
      <TabPanel value="history" tabIndex={-1}>
        <DeliveriesHistory />
      </TabPanel>
    </Tabs>
  )
}
