/*
 * Shows when an entry was made, adding its author when known.
 */
import { formatDateTime } from "../ticket-dates.ts"

export const WhenAndWho = ({ createdAt, createdBy }: { createdAt: string; createdBy?: string | null }) => (
  <small>
    {formatDateTime(createdAt)}
    {createdBy && ` · ${createdBy}`}
  </small>
)
