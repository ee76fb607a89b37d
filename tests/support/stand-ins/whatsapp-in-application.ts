import { registerHooks } from "node:module"
import type { ClientOptions } from "../../../main/integrations/whatsapp/client.ts"
import * as scripted from "./whatsapp-client.ts"

// Loaded before the real application, it puts the scripted client in the place of the library:
//
//   useApplication({ env: { NODE_OPTIONS: `--import ${path of this file}` } })

registerHooks({
  resolve(specifier, context, next) {
    const found = next(specifier, context)
    const isClient = found.url.endsWith("/main/integrations/whatsapp/client.ts")
    return isClient ? { ...found, url: import.meta.url } : found
  },
})

/** The phone accepts each connection at once. */
export async function prepareClient(folder: string) {
  const connect = await scripted.prepareClient(folder)
  return (options: ClientOptions) => {
    const connection = connect(options)
    setImmediate(() => connection.tell({ kind: "open" }))
    return connection
  }
}
