/*
 * Drives the tracker with bare requests and checks whom it counts. The map of addresses lasts
 * through the whole test, so the zero counts must come before the visits that are counted.
 */
import { mkdtempSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import type { Request, Response } from "express"
import { expect, test, vi } from "vitest"
import { setAppMode } from "../machine/machine-settings.ts"
import { clientTrackerMiddleware, getConnectedClientsCount } from "./client-tracker.ts"

vi.stubEnv("TENDALIX_DATA_FOLDER", mkdtempSync(join(tmpdir(), "tendalix-tracker-")))

test("counts each till of the network that asked a server recently", () => {
  const next = vi.fn()
  const visit = (ip: string | undefined, path = "/sales") =>
    clientTrackerMiddleware({ ip, path } as Request, {} as Response, next)

  setAppMode("client")
  visit("192.0.2.10")
  expect(getConnectedClientsCount()).toBe(0)

  setAppMode("server")
  for (const ip of ["127.0.0.1", "::1", "::ffff:127.0.0.1", undefined]) visit(ip)
  visit("192.0.2.30", "/health")
  expect(getConnectedClientsCount()).toBe(0)

  // The first two are one till in two notations, so three visits make two clients.
  for (const ip of ["192.0.2.10", "::ffff:192.0.2.10", "192.0.2.11"]) visit(ip)
  expect(getConnectedClientsCount()).toBe(2)
  // Three minutes on, both lie outside the two-minute window.
  expect(getConnectedClientsCount(Date.now() + 3 * 60_000)).toBe(0)
  // 1 + 4 + 1 + 3 visits: uncounted ones pass on too.
  expect(next).toHaveBeenCalledTimes(9)
})
