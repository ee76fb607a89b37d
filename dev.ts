import { spawn } from "node:child_process"
import { createServer } from "vite"
import { serveBlankPage } from "./platform/windows/blank-page.ts"

// Screens reload in place. The back end, and with it every window, starts anew when a file of its own changes.
const pages = await createServer({
  server: { host: "127.0.0.1", port: 5173, hmr: { clientPort: 80 } },
  clearScreen: false,
  plugins: [{ name: "blank-page", configureServer: (server) => void server.middlewares.use(serveBlankPage) }],
})
await pages.listen()
const { port } = new URL(pages.resolvedUrls!.local[0]!)

const backEnd = spawn(process.execPath, ["--watch", "--watch-preserve-output", "main/main.ts"], {
  stdio: "inherit",
  env: { ...process.env, TENDALIX_DEVELOPMENT: "1", TENDALIX_PAGE_PORT: port },
})
for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => backEnd.kill(signal))
backEnd.on("exit", async (code) => {
  await pages.close()
  process.exitCode = code ?? 0
})
