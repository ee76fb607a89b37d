import { startBrowser } from "../platform/browser.ts"
import { servePages } from "./shell/page-server.ts"

// The browser takes as long to start as the rest of the back end takes to load: both go on at once.
startBrowser(await servePages())
const { start } = await import("./shell/start.ts")
start()
