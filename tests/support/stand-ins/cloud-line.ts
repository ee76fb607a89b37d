/*
 * Points the process at a cloud service, switches the app to cloud mode and runs changes through
 * the shell's own code. What that code posts to its window is decoded and passed to each listener.
 */
import type { Told } from "../../../bridge/window-script.ts"
import { decode } from "../../../bridge/wire.ts"
import type { CloudChange } from "../../../common/machine/cloud-change.ts"
import { setAppMode } from "../../../main/service-access/machine/machine-settings.ts"
import { changeInCloud, stopChange } from "../../../main/shell/network/cloud-changes.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"

/** The back end's own road to the cloud service at `url`, for the shell's logic without a window. */
export function cloudLine(url: string) {
  process.env.TENDALIX_CLOUD_API_URL = url
  setAppMode("cloud")
  const listeners = new Set<(...values: never[]) => void>()
  const post = async (text: string) => {
    const { values } = decode(text) as Told
    for (const listener of listeners) listener(...(values as never[]))
  }
  // Only `post` exists on this window, so shell code that used another member of it would find
  // undefined.
  const window = { post } as unknown as AppWindow
  return {
    change: (change: CloudChange) => changeInCloud(change, window),
    stop: stopChange,
    onPiece: (listener: (...values: never[]) => void) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
