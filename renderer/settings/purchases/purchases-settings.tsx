/*
 * Binds one shared setting to a switch and supplies its Spanish texts for both states;
 * SettingSwitch does the rest.
 */
import { PackageSearch } from "lucide-react"
import { showAllBaseProductsInPurchases } from "../../shell/settings/app-settings.ts"
import { SettingSwitch } from "../setting-switch.tsx"

/**
 * The texts promise what the purchase search and the product form do, so they have to change
 * together with that behaviour.
 */
export const PurchasesSettings = () => (
  <SettingSwitch
    setting={showAllBaseProductsInPurchases}
    icon={PackageSearch}
    eyebrow="Compras"
    title="Mostrar todos los productos base en compras"
    whenOn={
      'Activo: todos los productos base aparecen en el buscador de compras, sin necesidad de marcarlos uno por uno. El interruptor "Disponible para compra" se oculta del formulario de producto porque deja de tener efecto.'
    }
    whenOff={
      'Inactivo: en el buscador de compras solo aparecen los productos marcados como "Disponible para compra" en su formulario.'
    }
    toldOn="Todos los productos base aparecen en compras"
    toldOff="En compras solo aparecen los productos marcados como disponibles"
  />
)
