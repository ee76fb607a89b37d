interface POSSettings {
  /** "configurable": picking a product opens the configurator. "direct": it adds the product to the cart at once. */
  product_selection_mode: "configurable" | "direct"
}

const settings: POSSettings = { product_selection_mode: "configurable" }

export const usePOSSettings = () => ({ settings })
