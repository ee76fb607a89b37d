/** The business as tickets and reports head themselves with it. */
export interface CompanyIdentity {
  name: string
  document_number: string | null
  address: string | null
  email: string | null
  phone_number: string | null
}

export interface CompanyRecord extends CompanyIdentity {
  id: number
  /** What the business must earn over the period to cover its fixed costs; 0 while nobody has set it. */
  break_even_amount: number
  break_even_period_days: number
  /** The business publishes a web catalogue; only the cloud service says so, and only it sends what follows. */
  catalog_enabled?: boolean
  /** The last word of the catalogue's address. */
  catalog_slug?: string | null
  catalog_group_by_category?: boolean
  catalog_cover_image_url?: string | null
}
