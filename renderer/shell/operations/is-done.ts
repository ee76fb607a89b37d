import { DUPLICATE_OPERATION, REPEAT_REFUSED } from "../../../common/refusal-codes.ts"

/** A refusal as a repeat means that an earlier try did the work. Some servers say so only in words. */
export const isDone = ({ success, code, message }: { success: boolean; code?: string; message?: string }) =>
  success || code === DUPLICATE_OPERATION || message === REPEAT_REFUSED
