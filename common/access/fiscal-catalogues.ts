/** The lists of the DIAN that an electronic invoice chooses from. Only the cloud service has them. */
export interface FiscalCatalogues {
  documentTypes?: { id: number; code: string | number; name: string }[]
  regimes?: { id: number; name: string }[]
  liabilities?: { id: number; name: string; code?: string }[]
}

export interface Municipality {
  id: number
  name: string
  department?: string
}
