import { formatInMachineZone } from "../../../common/formats/date-time.ts"

export const LastLogin = ({ at }: { at: string | null }) =>
  at ? formatInMachineZone(at, "D MMM YYYY, h:mm a") : <span className="quiet">Nunca</span>
