import tailwindcss from "@tailwindcss/vite"
import react from "@vitejs/plugin-react"
import { defineConfig } from "vite"

/** The screens of every window. `dist/renderer` is what an installed application serves to them. */
export default defineConfig({
  root: "renderer",
  plugins: [react(), tailwindcss()],
  worker: { format: "es" },
  build: {
    outDir: "../dist/renderer",
    emptyOutDir: true,
    target: "esnext",
    rolldownOptions: {
      output: {
        codeSplitting: {
          // Left to itself, the bundler makes hundreds of files of a kilobyte or two, and a window waits for each.
          groups: [
            { name: "start", tags: ["$initial"], priority: 4 },
            { name: "common", minShareCount: 6, maxModuleSize: 60_000, priority: 3 },
            // A day begins with these two: all that each still lacks comes as one file.
            { name: "point-of-sale", test: /\/pos\/point-of-sale\.tsx$/, priority: 2 },
            { name: "home", test: /\/(frame\/dashboard|home\/home)\.tsx$/, priority: 1 },
          ],
        },
      },
    },
  },
})
