import { DEFAULT_SCAN_CONFIG } from "../shell/catalogue/scan-buffer.ts"
import { useBarcodeScanner } from "../shell/catalogue/use-barcode-scanner.ts"
import { useAlerts } from "../shell/kit/alerts.tsx"

/** As long as the shortest printed bar code, and longer than what is typed in a hurry. */
const config = { ...DEFAULT_SCAN_CONFIG, minLength: 8 }

/** Where Enter confirms, the Enter that ends a scan would pay the bar code as an amount, or sell it as a quantity. */
export function useStrayScanGuard() {
  const { toast } = useAlerts()
  useBarcodeScanner({
    config,
    isAllowedTarget: (focused) =>
      Boolean(focused?.matches(".configurator *, .checkout, .checkout *, .after")),
    onScan: () =>
      toast.fire({ icon: "warning", title: "Código ignorado: termina primero lo que tienes abierto." }),
  })
}
