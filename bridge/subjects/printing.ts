/*
 * Describes the requests for choosing, setting up and testing printers, with ordinary printers and
 * thermal ones kept in separate groups.
 */
import type { PrinterInfo, PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { type ActionReply, request, takes } from "../lines.ts"

/**
 * Null is a valid answer in both groups, for no selected name and no thermal configuration, and
 * does not itself mean failure; `success` tells that. Both tests accept a value, so a choice can
 * be tried before it is stored.
 */
export const printingMethods = {
  printer: {
    list: request("printer:list", takes<() => ActionReply & { payload?: PrinterInfo[] }>),
    getSelected: request(
      "printer:get-selected",
      takes<() => ActionReply & { payload: { name: string | null } }>,
    ),
    setSelected: request("printer:set-selected", takes<(name: string | null) => ActionReply>),
    test: request("printer:test", takes<(name?: string | null) => PrintResult>),
  },

  thermalPrinter: {
    getConfig: request(
      "thermal-printer:get-config",
      takes<() => ActionReply & { payload: ThermalPrinterConfig | null }>,
    ),
    setConfig: request("thermal-printer:set-config", takes<(config: ThermalPrinterConfig) => ActionReply>),
    clearConfig: request("thermal-printer:clear-config", takes<() => ActionReply>),
    test: request("thermal-printer:test", takes<(config?: ThermalPrinterConfig) => PrintResult>),
  },
}
