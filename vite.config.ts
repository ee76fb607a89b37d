import tailwindcss from "@tailwindcss/vite"
import react from "@vitejs/plugin-react"
import { defineConfig } from "vite"

/** The screens of every window. `dist/renderer` is what an installed application serves to them. */
export default defineConfig({
  root: "renderer",
  plugins: [react(), tailwindcss()],
  worker: { format: "es" },
  build: { outDir: "../dist/renderer", emptyOutDir: true, target: "esnext" },
})
