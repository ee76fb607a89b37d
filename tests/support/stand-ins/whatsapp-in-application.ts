import { existsSync } from "node:fs"
import { registerHooks } from "node:module"
import { join } from "node:path"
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

/**
 * A phone that is linked opens each connection at once. A new one is shown a code, and has scanned it when the test
 * puts a file "scanned" beside the credentials.
 */
export async function prepareClient(folder: string) {
  const isLinked = existsSync(join(folder, "creds.json"))
  const connect = await scripted.prepareClient(folder)
  return (options: ClientOptions) => {
    const connection = connect(options)
    const open = () => connection.tell({ kind: "open" })
    if (isLinked) setImmediate(open)
    else {
      connection.tell({ kind: "code", code: "2@codigo" })
      const phone = setInterval(() => {
        if (!existsSync(join(folder, "scanned"))) return
        clearInterval(phone)
        open()
      }, 20).unref()
    }
    return connection
  }
}
