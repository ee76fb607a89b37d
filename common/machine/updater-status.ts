/** How far the application's own update has come. */
export type UpdaterStatus =
  | { status: "checking" }
  | { status: "available"; version: string }
  | { status: "not-available" }
  | { status: "downloading"; percent: number; transferred: number; total: number; bytesPerSecond: number }
  | { status: "downloaded"; version: string }
  | { status: "error"; message: string }
