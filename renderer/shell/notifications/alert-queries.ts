/*
 * Reads alerts and their unread count from the back end and marks them as read. Both reads sit
 * under keys that begin with "notifications", and each mutation passes that shared beginning to
 * refresh once it succeeds, so the bell and both lists follow a change together. A failed mutation
 * leaves the cache as it was and shows a toast.
 */
import { useMutation, useQuery } from "@tanstack/react-query"
import { toastFailure } from "../forms/alert-failure.ts"
import { api, payloadOf } from "../http/api.ts"
import { toast } from "../kit/layers/alerts.tsx"
import { refresh } from "../operations/refresh.ts"
import type { AppAlert } from "./alert-presentation.ts"

/**
 * One minute. The count alone is polled; the lists have no interval of their own.
 */
const REFETCH_INTERVAL_MS = 60_000

export const NOTIFICATIONS_QUERY_KEYS = {
  all: ["notifications"],
  // The flag is part of the key, so the unread list and the full list are cached apart and
  // switching views does not overwrite either.
  list: (unreadOnly: boolean) => ["notifications", "list", { unreadOnly }] as const,
  unreadCount: ["notifications", "unread-count"],
} as const

const getAppAlerts = (unreadOnly: boolean) =>
  payloadOf(
    api.get<{ alerts: AppAlert[]; unread_count: number }>("/app-alerts", {
      params: { unread_only: unreadOnly },
    }),
  )
const getUnreadCount = () =>
  payloadOf(api.get<{ count: number }>("/app-alerts/unread-count", { isRepeated: true }))
const markAlertRead = (id: number) => api.put(`/app-alerts/${id}/read`)
const markAllAlertsRead = () => payloadOf(api.put<{ marked_count: number }>("/app-alerts/read-all"))

export const useUnreadCount = () =>
  useQuery({
    queryKey: NOTIFICATIONS_QUERY_KEYS.unreadCount,
    queryFn: getUnreadCount,
    refetchInterval: REFETCH_INTERVAL_MS,
  })

/** Read anew at each opening of the drawer: the bell may have rung since. */
export const useNotifications = (unreadOnly: boolean) =>
  useQuery({
    queryKey: NOTIFICATIONS_QUERY_KEYS.list(unreadOnly),
    queryFn: () => getAppAlerts(unreadOnly),
    staleTime: 0,
  })

export const useMarkAsRead = () =>
  useMutation({
    mutationFn: markAlertRead,
    // The void drops the result: TanStack Query awaits a promise returned from onSuccess, and the
    // row would stay busy until the refresh had ended.
    onSuccess: () => void refresh(NOTIFICATIONS_QUERY_KEYS.all),
    onError: (failure) => toastFailure(failure, "No se pudo marcar como leída"),
  })

export const useMarkAllAsRead = () =>
  useMutation({
    mutationFn: markAllAlertsRead,
    // The number in the toast is the one the server reports, which may differ from the count on
    // screen.
    onSuccess: ({ marked_count }) => {
      refresh(NOTIFICATIONS_QUERY_KEYS.all)
      toast.fire({ icon: "success", title: `${marked_count} notificación(es) marcadas como leídas` })
    },
    onError: (failure) => toastFailure(failure, "No se pudieron marcar todas como leídas"),
  })
