/*
 * Lays out the specimens of the kit on one page, in three columns, under a header with a switch
 * between the light and dark modes. The page keeps no state except the colour mode, which it takes
 * from a shared hook.
 */
import { useColorMode } from "../shell/colour-mode.ts"
import { Button } from "../shell/kit/button.tsx"
import { ReportHeader } from "../shell/kit/sections/report-header.tsx"
import { Charts } from "./charts.tsx"
import { Choices } from "./choices.tsx"
import { Fields } from "./fields.tsx"
import { Layers } from "./layers.tsx"
import { Marks } from "./marks.tsx"
import { Numbers } from "./numbers.tsx"
import { Tables } from "./tables.tsx"

export function KitGallery() {
  const { colorMode, setColorMode } = useColorMode()
  // The button names the mode it leads to, not the present one. The columns have min-w-0 because a
  // grid item otherwise refuses to become narrower than its content, and a wide table would push
  // the others aside.
  return (
    <main className="grid gap-6 p-6">
      <ReportHeader
        title="Kit"
        subtitle="Cada control en todos sus estados"
        actions={
          <Button variant="outline" onClick={() => setColorMode(colorMode === "dark" ? "white" : "dark")}>
            {colorMode === "dark" ? "Modo claro" : "Modo oscuro"}
          </Button>
        }
      />
      <div className="grid grid-cols-3 items-start gap-5">
        <div className="grid min-w-0 gap-5">
          <Fields />
          <Choices />
        </div>
        <div className="grid min-w-0 gap-5">
          <Marks />
          <Numbers />
          <Layers />
        </div>
        <div className="grid min-w-0 gap-5">
          <Tables />
          <Charts />
        </div>
      </div>
    </main>
  )
}
