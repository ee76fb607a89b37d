import { registerAuthenticationController } from "../access/auth.channels.ts"
import { registerCompanyController } from "../access/company.channels.ts"
import { registerCustomerController } from "../access/customers.channels.ts"
import { registerLocalAuthController } from "../access/local-auth.channels.ts"
import { registerInventoryController, registerPackagingController } from "../catalogue/catalogue.channels.ts"
import { registerPrinterController } from "../printing/printer.channels.ts"
import { registerSaleController } from "../sales/sales.channels.ts"
import { registerAppController } from "./app.channels.ts"
import { registerComandasWindowController } from "./comandas.channels.ts"
import { registerConfigController, registerRuntimeModeIpc } from "./config.channels.ts"
import { registerDeepLinkController } from "./deep-links.ts"
import { registerDetachedWindowControllers } from "./detached-windows.channels.ts"
import { registerDialogController } from "./dialog.channels.ts"
import { entryShell } from "./entry-shell.ts"
import { registerThemeController, registerUserPrefsController } from "./machine-settings.channels.ts"
import { registerSystemNotificationController } from "./notifications.channels.ts"

/** Every channel of the bridge gets its handler here, before the first window opens. */
export function registerAllControllers(): void {
  registerAuthenticationController(entryShell)
  registerDeepLinkController()
  registerDialogController()
  registerSystemNotificationController()
  registerSaleController()
  registerComandasWindowController()
  registerAppController()
  registerLocalAuthController()
  registerCustomerController()
  registerInventoryController()
  registerPackagingController()
  registerCompanyController()
  registerConfigController()
  registerPrinterController()
  registerRuntimeModeIpc()
  registerThemeController()
  registerUserPrefsController()
  registerDetachedWindowControllers()
}
