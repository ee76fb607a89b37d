import resource from "./pos-settings.yaml?raw"

/** "configurable": picking a product opens the configurator. Anything else adds it to the cart at once. */
export const parsePOSSettings = (text: string) => ({
  product_selection_mode: /product_selection_mode:\s*["']?(\w+)/.exec(text)?.[1] ?? "direct",
})

const settings = parsePOSSettings(resource)

/** The resource is built into the screens, so the first pick already follows it. */
export const usePOSSettings = () => ({ settings })
