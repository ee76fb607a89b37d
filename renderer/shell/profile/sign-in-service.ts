import type { LoginResult, ProfilePayload } from "../../../common/access/profile.ts"
import { api } from "../http/api.ts"

/** Both answer the whole body: their callers read `success` too. */
export const login = async (payload: { username: string; password: string }) =>
  (await api.post<LoginResult>("/auth/user", payload)).data

export const getProfile = async () => (await api.get<ProfilePayload>("/auth/profile")).data
