import type { DayText } from "../business-day.ts"

export interface NamedBalance {
  id: number
  nombre: string
  balance: number
}

/** Sales, expenses and purchases of a range of business days, beside the debts and balances of this moment. */
export interface ExtendedSummary {
  from: DayText
  to: DayText
  ventas: {
    efectivo: number
    electronico: number
    credito: number
    creditoGanancia: number
    creditoMargen: number
    pedidos: number
    /** Also what was paid from an advance, which none of the figures above holds. */
    total: number
    ganancia: number
    margen: number
  }
  /** Variable ones only. */
  gastos: { total: number }
  gananciaReal: number
  cartera: { balance: number; count: number }
  compras: {
    total: number
    saldosPorPagar: number
    pagosElectronicos: number
    pagosEfectivo: number
    recibidas: { count: number; total: number }
    noRecibidas: { count: number; total: number }
    abonosTransportistas: number
    /** The freight of the purchases that are still on their way. */
    abonosTransportistasPendientes: number
  }
  cajas: {
    registros: NamedBalance[]
    bancos: NamedBalance[]
    wallets: NamedBalance[]
    totales: { cajas: number; bancos: number; wallets: number; total: number }
  }
}
