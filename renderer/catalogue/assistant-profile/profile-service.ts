/*
 * Reads, suggests and saves the assistant profile of one product over HTTP, with the paths built
 * from the product's id.
 */
import type {
  AssistantProfile,
  AssistantProfilePayload,
} from "../../../common/catalogue/assistant-profile.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { readSuggestion } from "./profile-form.ts"

const pathOf = (productId: number) => `/inventory/${productId}/assistant-profile`

/** Nothing for a product that has none yet. */
export const getAssistantProfile = (productId: number) =>
  payloadOf(api.get<AssistantProfile | null>(pathOf(productId)))

/**
 * The reply stays unknown until readSuggestion has checked it, so a malformed one becomes an empty
 * suggestion, while a failed request still rejects.
 */
export const suggestAssistantProfile = async (productId: number) =>
  readSuggestion(await payloadOf(api.post<unknown>(`${pathOf(productId)}/suggest`, {})))

export const updateAssistantProfile = (productId: number, payload: AssistantProfilePayload) =>
  payloadOf(api.put<AssistantProfile>(pathOf(productId), payload))
