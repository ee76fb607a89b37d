/*
 * Gives the windows' requests their handlers by calling the register functions of the
 * application's areas: sign-in, sales, catalogue, treasury, printing, integrations and the shell's
 * own windows and settings. It keeps no state and answers no request itself; that is left to the
 * modules it imports. Two of the controllers get functions from the shell's mode modules as
 * arguments, which makes this the place where those areas are joined. The updater and the boot
 * screen are not in the list: registerUpdater and runBoot bring their channels, as the contract
 * test shows.
 */
import { registerCompanyController } from "../access/business/company.channels.ts"
import { registerCustomerController } from "../access/customers/customers.channels.ts"
import { registerLocalAuthController } from "../access/sign-in/local-auth.channels.ts"
import { registerEmployeeController } from "../access/staff/employees.channels.ts"
import {
  registerInventoryController,
  registerPackagingController,
} from "../catalogue/products/catalogue.channels.ts"
import { registerPOSDataController } from "../catalogue/till-data/pos-data.channels.ts"
import { registerAIChatController } from "../integrations/assistant-webhook/assistant-webhook.ts"
import { registerBackupController } from "../integrations/backup/backup.channels.ts"
import { registerCloudMigrationController } from "../integrations/cloud-move/cloud-move.channels.ts"
import { registerImportDataController } from "../integrations/legacy-import/legacy-import.channels.ts"
import { registerWhatsappController } from "../integrations/whatsapp/whatsapp.channels.ts"
import { registerPrinterController } from "../printing/printer.channels.ts"
import { registerAccountController } from "../treasury/banks/bank-accounts.channels.ts"
import { registerExpensesController } from "../treasury/expenses/expenses.channels.ts"
import { registerAppController } from "./app.channels.ts"
import { registerDeepLinkController } from "./deep-links.ts"
import { registerDialogController } from "./dialog.channels.ts"
import { registerThemeController, registerUserPrefsController } from "./machine-settings.channels.ts"
import { registerAuthenticationController } from "./modes/auth.channels.ts"
import {
  getWindowsApiUrl,
  registerConfigController,
  registerRuntimeModeIpc,
} from "./modes/config.channels.ts"
import { signOut } from "./modes/entry-flow.ts"
import { enterCloudSession } from "./modes/mode-switches.ts"
import { registerSystemNotificationController } from "./notifications.channels.ts"
import { registerPurchaseController } from "./purchases.channels.ts"
import { registerReportController } from "./reports.channels.ts"
import { registerSaleController } from "./sales.channels.ts"
import { registerComandasWindowController } from "./windows/comandas.channels.ts"
import { registerDeliveryController } from "./windows/delivery-windows.channels.ts"
import { registerDetachedWindowControllers } from "./windows/detached-windows.channels.ts"

/** Every channel of the bridge gets its handler here, before the first window opens. */
export function registerAllControllers(): void {
  // The contract test counts on handle throwing when a channel is already taken, so this whole
  // list is meant to run once in a process.
  registerAuthenticationController()
  // Answers windows that ask for a waiting link. The URL scheme itself is registered apart, by
  // registerProtocolClient.
  registerDeepLinkController()
  registerDialogController()
  registerSystemNotificationController()
  registerSaleController()
  registerPurchaseController()
  registerDeliveryController()
  registerComandasWindowController()
  registerAppController()
  registerLocalAuthController()
  registerCustomerController()
  registerInventoryController()
  registerPackagingController()
  registerPOSDataController()
  registerAccountController()
  registerExpensesController()
  registerEmployeeController()
  registerCompanyController()
  registerReportController()
  registerConfigController()
  // Passed, not called: registering the move does not enter a cloud session.
  registerCloudMigrationController(enterCloudSession)
  registerImportDataController()
  // Both functions are handed over uncalled, so registering neither reads the address nor signs
  // anybody out.
  registerBackupController({ getApiUrl: getWindowsApiUrl, signOut })
  registerAIChatController()
  registerWhatsappController()
  registerPrinterController()
  registerRuntimeModeIpc()
  registerThemeController()
  registerUserPrefsController()
  registerDetachedWindowControllers()
}
