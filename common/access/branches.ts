// The businesses of one account, which only the cloud service keeps: the main one and its branches.

/** A new branch; a field that was left empty doesn't travel. */
export interface BranchPayload {
  company_name: string
  document_number?: string
  address?: string
  email?: string
  phone_number?: string
}

export interface CloneProductsResult {
  created: number
  /** The reason is "name", "sku", "barcode" or "combo", or another in the service's own words. */
  skipped: { name: string; reason: string }[]
}

export interface ShareProductsResult {
  /** "all" for the whole inventory, also what is created later. */
  mode: string
  shared: number
}

export interface BranchShare {
  id: number
  /** Null for the whole inventory. */
  product_id: number | null
}
