import { Till } from "../point-of-sale.tsx"
import { POSProvider } from "../pos-context.tsx"
import { SendTo } from "./send-to/send-to.tsx"

/** The till of a restaurant, which sends its orders to tables. */
export const RestaurantPointOfSale = () => (
  <POSProvider mode="restaurant">
    <Till sendTo={SendTo} />
  </POSProvider>
)
