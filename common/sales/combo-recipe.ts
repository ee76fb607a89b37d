/** One component of a combo as it was when the line was written. */
export interface ComboRecipeEntry {
  component_product_id: number
  /** Minimum units of the component in one combo. */
  quantity: number
}
