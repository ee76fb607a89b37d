/*
 * Starts the renderer by loading the global styles and calling `bootstrap`.
 */
import { bootstrap } from "./shell/bootstrap.tsx"
import "./styles.css"

bootstrap()
