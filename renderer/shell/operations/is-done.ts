import { ALREADY_PROCESSED, DUPLICATE_OPERATION } from "../../../common/refusal-codes.ts"
import { ApiError, codeOf, failureText } from "../http/api-error.ts"

/** A refusal as a repeat means that an earlier try did the work. Some servers say so only in words. */
export const isDone = ({ success, code, message }: { success: boolean; code?: string; message?: string }) =>
  success || code === DUPLICATE_OPERATION || message === ALREADY_PROCESSED

/** The answer to a request that carries an operation key; nothing when an earlier try did its work. */
export async function answerUnlessDone<Answer>(request: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await request
  } catch (failure) {
    if (isDone({ success: false, code: codeOf(failure), message: failureText(failure, "") })) return
    throw failure
  }
}

/** Nobody knows whether the work was done: the server, or something on the way to it, broke off. */
export const isUnanswered = (failure: unknown) => failure instanceof ApiError && failure.status >= 500
