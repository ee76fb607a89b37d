/*
 * Replays updater statuses and the person's actions against the real store, then checks which view
 * `resolveUpdaterBar` makes of the state they leave. The store is shared by the whole module, so
 * it is reset before each case.
 */
import { beforeEach, expect, it } from "vitest"
import type { UpdaterStatus } from "../../../common/machine/updater-status.ts"
import { resolveUpdaterBar, useUpdaterStore } from "./updater-store.ts"

const available: UpdaterStatus = { status: "available", version: "1.5.0" }
const downloading: UpdaterStatus = {
  status: "downloading",
  percent: 40,
  transferred: 4,
  total: 10,
  bytesPerSecond: 1,
}
const failed: UpdaterStatus = { status: "error", message: "Sin red" }
/**
 * Taken once for all cases: the reset puts back the initial state, which holds these same
 * functions.
 */
const { startManualCheck, dismiss } = useUpdaterStore.getState()

// `true` replaces the state instead of merging into it.
beforeEach(() => useUpdaterStore.setState(useUpdaterStore.getInitialState(), true))

it.each<[string, (UpdaterStatus | (() => void))[], string]>([
  ["nothing has happened", [], "hidden"],
  ["an automatic check runs", [{ status: "checking" }], "hidden"],
  ["an automatic check finds a version", [available], "hidden"],
  ["an automatic check fails", [failed], "hidden"],
  ["a version is being loaded", [available, downloading], "downloading"],
  ["a version waits", [{ status: "downloaded", version: "1.5.0" }], "downloaded"],
  ["somebody asks", [startManualCheck], "checking"],
  ["there is nothing new for them", [startManualCheck, { status: "not-available" }], "up-to-date"],
  ["there is a version for them", [startManualCheck, available], "available"],
  ["they decline it", [startManualCheck, available, dismiss], "hidden"],
  ["it loads by itself later", [startManualCheck, available, dismiss, downloading], "downloading"],
  ["the download that they asked for fails", [startManualCheck, available, downloading, failed], "error"],
])("the bar when %s", (_when, events, view) => {
  // A function is something the person does, an object a status from the updater. In "they decline
  // it", `dismiss` clears `manual`, so "available" is hidden; a later "downloading" shows all the
  // same.
  for (const event of events) typeof event === "function" ? event() : useUpdaterStore.getState().set(event)
  const { status: phase, manual, dismissed } = useUpdaterStore.getState()
  expect(resolveUpdaterBar({ phase, manual, dismissed })).toBe(view)
})
