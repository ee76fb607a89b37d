import tailwindcss from "@tailwindcss/vite"
import react from "@vitejs/plugin-react"
import { defineConfig, type Plugin } from "vite"

/** What a cashier waits for, by address. */
const AWAITED_SCREENS = {
  "/pos": ["/pos/point-of-sale.tsx"],
  "/pos-restaurant": ["/restaurant-point-of-sale.tsx"],
}

/** Has their code fetched beside the shell's, which would only ask for it once it runs. */
const fetchAwaitedScreens: Plugin = {
  name: "fetch-awaited-screens",
  apply: "build",
  transformIndexHtml: {
    order: "post",
    handler(page, { bundle = {} }) {
      const files = Object.values(bundle).filter((file) => file.type === "chunk")
      const filesOf = (screens: string[]) =>
        files
          .filter(({ moduleIds }) => moduleIds.some((id) => screens.some((path) => id.endsWith(path))))
          .flatMap(({ fileName, imports }) => [`/${fileName}`, ...imports.map((name) => `/${name}`)])
      const table = Object.entries(AWAITED_SCREENS).map(([path, screens]) => [path, filesOf(screens)])
      const script = `<script>
      for (const href of ${JSON.stringify(Object.fromEntries(table))}[document.documentElement.dataset.screen] ?? []) {
        const link = { rel: "modulepreload", href, crossOrigin: "" }
        document.head.append(Object.assign(document.createElement("link"), link))
      }
    </script>
    `
      return page.replace('<script type="module"', (shell) => script + shell)
    },
  },
}

/** The screens of every window. `dist/renderer` is what an installed application serves to them. */
export default defineConfig({
  root: "renderer",
  // The settings that a build fixes for its windows.
  envPrefix: "TENDALIX_CATALOG_URL",
  plugins: [react(), tailwindcss(), fetchAwaitedScreens],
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
