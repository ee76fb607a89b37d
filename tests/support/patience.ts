/** How long a test waits for any one thing. Enough for a very busy machine; only a failure takes this long. */
export const PATIENCE_MS = 60_000
