import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query"
import { api, payloadOf } from "../http/api.ts"
import { useAlerts } from "../kit/layers/alerts.tsx"
import type { AppAlert } from "./alert-presentation.ts"

const REFETCH_INTERVAL_MS = 60_000

export const NOTIFICATIONS_QUERY_KEYS = {
  all: ["notifications"],
  list: (unreadOnly: boolean) => ["notifications", "list", { unreadOnly }] as const,
  unreadCount: ["notifications", "unread-count"],
} as const

const getAppAlerts = (unreadOnly: boolean) =>
  payloadOf(
    api.get<{ alerts: AppAlert[]; unread_count: number }>("/app-alerts", {
      params: { unread_only: unreadOnly },
    }),
  )
const getUnreadCount = () => payloadOf(api.get<{ count: number }>("/app-alerts/unread-count"))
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

function useMarkingOutcome(fallback: string) {
  const queryClient = useQueryClient()
  const { toast } = useAlerts()
  return {
    onSuccess: () => void queryClient.invalidateQueries({ queryKey: NOTIFICATIONS_QUERY_KEYS.all }),
    onError: (error: Error) => toast.fire({ icon: "error", title: error.message || fallback }),
  }
}

export const useMarkAsRead = () =>
  useMutation({ mutationFn: markAlertRead, ...useMarkingOutcome("No se pudo marcar como leída") })

export function useMarkAllAsRead() {
  const { onSuccess, onError } = useMarkingOutcome("No se pudieron marcar todas como leídas")
  const { toast } = useAlerts()
  return useMutation({
    mutationFn: markAllAlertsRead,
    onError,
    onSuccess: ({ marked_count }) => {
      onSuccess()
      toast.fire({ icon: "success", title: `${marked_count} notificación(es) marcadas como leídas` })
    },
  })
}
