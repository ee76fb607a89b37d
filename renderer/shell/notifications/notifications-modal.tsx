/*
 * Shows the alerts in a side drawer, with a choice of view, category chips and day groups. The
 * open flag, view and category live in the shared store, and the alerts in the query cache. A list
 * passes first through the history limit, then the category filter, then the grouping by day.
 * Marking as read changes nothing here directly: the mutation refreshes the queries, and the new
 * lists redraw the drawer.
 */
import { BellOff, CheckCheck } from "lucide-react"
import { useNavigate } from "react-router"
import { Loaded } from "../forms/loaded.tsx"
import { Button } from "../kit/button.tsx"
import { SegmentedControl } from "../kit/fields/segmented-control.tsx"
import { Dialog, DialogTitle } from "../kit/layers/dialog.tsx"
import { SheetContent } from "../kit/layers/sheet.tsx"
import { ReportEmptyState } from "../kit/lists/report-rows.tsx"
import { Skeleton } from "../kit/skeleton.tsx"
import { useProfile } from "../profile/profile.ts"
import {
  type AppAlert,
  CATEGORY_LABEL,
  CATEGORY_ORDER,
  categoryOf,
  countByCategory,
  otherBranchOf,
  targetOf,
} from "./alert-presentation.ts"
import { useMarkAllAsRead, useMarkAsRead, useNotifications } from "./alert-queries.ts"
import { groupByDay, isInHistory, READ_RETENTION_DAYS } from "./alert-times.ts"
import { NotificationRow } from "./notification-row.tsx"
import { useNotificationsModalStore } from "./notifications-store.ts"

export function NotificationsModal() {
  const { isOpen, close } = useNotificationsModalStore()
  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <SheetContent className="notifications" closeLabel="Cerrar">
        <Notifications />
      </SheetContent>
    </Dialog>
  )
}

/**
 * Joins the two queries with the stored view and category. Header and chips stay on screen while
 * the list loads or fails, since only the list is wrapped in Loaded.
 */
function Notifications() {
  const { view, setView, category } = useNotificationsModalStore()
  // Both lists are requested whatever the view, because the header and the "Sin leer" label need
  // the unread count even while "Todas" is shown.
  const unread = useNotifications(true)
  const all = useNotifications(false)
  const markAll = useMarkAllAsRead()

  const list = view === "unread" ? unread : all
  // Wrapped in an arrow on purpose: filter also passes the index, which isInHistory would take for
  // its "now".
  const source = list.data?.alerts.filter((alert) => isInHistory(alert)) ?? []
  // Kept apart from source, which the chips count: if they counted the filtered list, choosing one
  // category would bring the others to zero.
  const visible = source.filter((alert) => category === "any" || categoryOf(alert) === category)
  const unreadCount = unread.data?.unread_count ?? 0

  return (
    <>
      <header>
        <div className="flex items-start justify-between gap-3 pr-8">
          <div>
            <DialogTitle>Notificaciones</DialogTitle>
            <p aria-live="polite">
              {unreadCount > 0 ? (
                <>
                  <b>{unreadCount}</b> sin leer
                </>
              ) : (
                unread.data && "Todo leído"
              )}
            </p>
          </div>
          <Button
            variant="ghost"
            size="sm"
            disabled={unreadCount === 0}
            busy={markAll.isPending}
            onClick={() => markAll.mutate()}
          >
            <CheckCheck aria-hidden />
            Marcar todo como leído
          </Button>
        </div>
        <SegmentedControl
          ariaLabel="Qué notificaciones ver"
          value={view}
          onChange={setView}
          options={[
            { value: "unread", label: unreadCount > 0 ? `Sin leer · ${unreadCount}` : "Sin leer" },
            { value: "all", label: "Todas" },
          ]}
        />
        <CategoryChips alerts={source} />
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <Loaded
          query={{
            data: list.data,
            error: list.error,
            // Retries both queries, not just the one in view, since the header depends on the
            // unread one in either view.
            refetch: () => Promise.all([unread.refetch(), all.refetch()]),
          }}
          text="No se pudieron cargar las notificaciones."
          failed={(notice) => <div className="p-5">{notice}</div>}
          waiting={<ListSkeleton />}
        >
          {() =>
            visible.length === 0 ? (
              <EmptyState isCaughtUp={view === "unread" && category === "any"} />
            ) : (
              <>
                <DayGroups alerts={visible} />
                {view === "all" && (
                  <footer>Las notificaciones leídas se guardan {READ_RETENTION_DAYS} días.</footer>
                )}
              </>
            )
          }
        </Loaded>
      </div>
    </>
  )
}

function CategoryChips({ alerts }: { alerts: AppAlert[] }) {
  const { category, setCategory } = useNotificationsModalStore()
  const counts = countByCategory(alerts)
  // The chosen one stays when its last alert is read, or there would be no way back to the others.
  const present = CATEGORY_ORDER.filter((key) => counts[key] > 0 || key === category)
  if (present.length < 2 && category === "any") return null
  // The const assertion keeps "any" a literal; as a plain string the key would not be accepted by
  // setCategory.
  const chips = [
    { key: "any" as const, label: "Todo", count: alerts.length },
    ...present.map((key) => ({ key, label: CATEGORY_LABEL[key], count: counts[key] })),
  ]
  return (
    <fieldset className="chips" aria-label="Filtrar por tipo">
      {chips.map(({ key, label, count }) => (
        <button key={key} type="button" aria-pressed={key === category} onClick={() => setCategory(key)}>
          {label} <b>{count}</b>
        </button>
      ))}
    </fieldset>
  )
}

/**
 * Draws the filtered alerts under their day headings and ties each row to its actions. It expects
 * a list that is not empty; the caller shows EmptyState otherwise.
 */
function DayGroups({ alerts }: { alerts: AppAlert[] }) {
  // Null while the profile has no primary company. otherBranchOf then names no branch, and alerts
  // are treated as belonging here.
  const companyId = useProfile((profile) => profile.companyProfile?.primary?.id ?? null)
  const close = useNotificationsModalStore((store) => store.close)
  // One mutation serves all the rows, so isPending alone cannot tell which is busy; its variables
  // hold the id last sent, and the row compares that with its own.
  const markRead = useMarkAsRead()
  const navigate = useNavigate()

  // Returns a handler only when there is a page to open. The undefined it gives otherwise is what
  // makes the row leave out its opening button.
  const openerOf = (alert: AppAlert) => {
    const target = targetOf(alert, companyId)
    if (!target) return undefined
    return () => {
      // Not awaited: the drawer closes and the page opens at once, even if marking fails. The
      // callbacks were given to useMutation and not to mutate, so they still run if this component
      // goes away meanwhile.
      if (!alert.is_read) markRead.mutate(alert.id)
      close()
      navigate(target)
    }
  }

  return groupByDay(alerts).map((group) => (
    <section key={group.label}>
      <h3>{group.label}</h3>
      <ul>
        {group.alerts.map((alert) => (
          <NotificationRow
            key={alert.id}
            alert={alert}
            branchName={otherBranchOf(alert, companyId)}
            isMarking={markRead.isPending && markRead.variables === alert.id}
            onOpen={openerOf(alert)}
            onMarkRead={() => markRead.mutate(alert.id)}
          />
        ))}
      </ul>
    </section>
  ))
}

/**
 * The "all caught up" text is for the unread view without a category. With a filter on, an empty
 * list says nothing of the other categories, so a plainer text is used.
 */
const EmptyState = ({ isCaughtUp }: { isCaughtUp: boolean }) =>
  isCaughtUp ? (
    <ReportEmptyState
      title="Estás al día"
      hint="Cuando llegue un pedido del agente o venza un gasto, te avisamos aquí al instante."
    />
  ) : (
    <ReportEmptyState icon={BellOff} title="Nada por aquí" hint="No hay notificaciones con este filtro." />
  )

/**
 * Five placeholder rows with the class of the real ones. They never change order, so the index
 * will do as a key.
 */
const ListSkeleton = () =>
  Array.from({ length: 5 }, (_, row) => (
    <div key={row} className="notification">
      <Skeleton className="size-8" />
      <div className="grid flex-1 gap-2">
        <Skeleton className="h-3 w-1/2" />
        <Skeleton className="h-3 w-5/6" />
      </div>
    </div>
  ))
