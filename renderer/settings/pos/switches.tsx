/*
 * Declares five on/off cards, each binding one app setting to SettingSwitch with its own texts.
 * Nothing is read or saved at this level: the setting goes down as a prop, and the wording for
 * both states sits beside it. A further switch needs such a binding and a place in one of the
 * tabs.
 */
import { ClipboardList, CreditCard, Gauge, HandCoins, PackageCheck } from "lucide-react"
import {
  enableCreditPayment,
  enableThirdPartyLoan,
  includeOrdersInReports,
  showDailyQuotaBar,
  strictInventory,
} from "../../shell/settings/app-settings.ts"
import { SettingSwitch } from "../setting-switch.tsx"

/**
 * No label is passed, unlike in the cards for the quota bar and the checkout, so the title is the
 * only short text that SettingSwitch gets.
 */
export const StrictInventoryCard = () => (
  <SettingSwitch
    setting={strictInventory}
    icon={PackageCheck}
    eyebrow="Inventario"
    title="Control estricto de stock"
    whenOn="Activo: las ventas con stock insuficiente quedan bloqueadas. Un administrador puede autorizarlas caso a caso. Ese administrador es el propietario, con su propia sesión."
    whenOff="Inactivo: las ventas se procesan aunque el stock quede en negativo. Recomendado si tu negocio no maneja inventario."
    toldOn="Control estricto de inventario activado"
    toldOff="Control estricto de inventario desactivado"
  />
)

/**
 * The text says who sees the bar, but no role is passed along. If that rule changes, the wording
 * has to be changed by hand.
 */
export const DailyQuotaBarCard = () => (
  <SettingSwitch
    setting={showDailyQuotaBar}
    icon={Gauge}
    eyebrow="Punto de Venta"
    title="Barra de cuota diaria"
    label="Mostrar la barra de cuota diaria en el POS"
    whenOn="Activo: el POS muestra una barra de progreso de la cuota diaria (semáforo) con cuánto llevas y cuánto falta, en % y en pesos. Solo la ven los administradores."
    whenOff="Inactivo: la barra de cuota diaria no se muestra en el POS."
    toldOn="La barra de cuota diaria ahora se muestra en el POS"
    toldOff="La barra de cuota diaria se ocultó del POS"
  />
)

/**
 * The text for the active state is a single-quoted string in braces because it contains double
 * quotes, which would end a plain JSX attribute. It lists which reports count orders and which do
 * not, so it has to be kept in step with them by hand.
 */
export const IncludeOrdersInReportsCard = () => (
  <SettingSwitch
    setting={includeOrdersInReports}
    icon={ClipboardList}
    eyebrow="Reportes"
    title="Incluir pedidos en los informes"
    whenOn={
      'Activo: cada pedido cuenta como una venta normal en informes y dashboard — suma su total a los ingresos y su ganancia real a la ganancia y el margen. Se muestra discriminado como "Pedidos (facturación)". El cierre de caja físico no cambia. La Comparativa, los informes de Cajeros y Clientes, la venta por horas y la matriz de productos siguen contando solo las ventas.'
    }
    whenOff="Inactivo: los informes solo cuentan las ventas. Los pedidos no se suman a los ingresos ni a la ganancia."
    toldOn="Los pedidos ahora se incluyen en los informes"
    toldOff="Los pedidos ya no se incluyen en los informes"
  />
)

/**
 * Shared by the two checkout cards and worded like the heading that stands above them in the till
 * tab.
 */
const CHECKOUT = "Ventana de Cobro de Pedido"

/**
 * The one card here that passes defaultOn; the other four leave it out.
 */
export const CreditPaymentCard = () => (
  <SettingSwitch
    setting={enableCreditPayment}
    defaultOn
    icon={CreditCard}
    eyebrow={CHECKOUT}
    title="Pago a crédito"
    label="Habilitar el pago a crédito en el cobro de pedidos"
    whenOn="Activo: al cobrar un pedido se puede registrar como crédito (con fecha de vencimiento). Requiere un cliente asignado a la factura."
    whenOff="Inactivo: el método Crédito no aparece en la ventana de cobro. Nadie podrá registrar ventas a crédito."
    toldOn="El pago a crédito está habilitado en el cobro de pedidos"
    toldOff="El pago a crédito se ocultó del cobro de pedidos"
  />
)

/**
 * The one card here with a tone of its own. Its text spells out that a loan takes stock without
 * moving cash or counting as a sale, which the title alone does not tell.
 */
export const ThirdPartyLoanCard = () => (
  <SettingSwitch
    setting={enableThirdPartyLoan}
    icon={HandCoins}
    tone="due"
    eyebrow={CHECKOUT}
    title="Préstamo a tercero"
    label="Habilitar el préstamo a tercero en el cobro de pedidos"
    whenOn="Activo: el owner puede convertir un pedido en un préstamo de mercancía. Descuenta el inventario pero NO mueve caja, no registra crédito y no cuenta como venta. Requiere un cliente asignado. Solo disponible en modo nube."
    whenOff="Inactivo: no se pueden registrar préstamos de mercancía a terceros desde la ventana de cobro."
    toldOn="El préstamo a tercero está habilitado en el cobro de pedidos"
    toldOff="El préstamo a tercero se ocultó del cobro de pedidos"
  />
)
