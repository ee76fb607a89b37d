/*
 * Holds the back office until a profile is there, then draws the menu, the work area and the
 * footer around the page of the route. What must outlast a change of page hangs on `Dashboard`:
 * the updater's events, realtime events and clicks on notifications. Realtime events go to the
 * handler from `useAgentOrderArrivals`, whose `notice` fills the toast.
 */
import { Signpost } from "lucide-react"
import { useEffect, useRef } from "react"
import { Outlet, useLocation, useNavigate } from "react-router"
import { joinClasses } from "../kit/join-classes.ts"
import { TitleBar } from "../kit/sections/title-bar.tsx"
import { useLanding } from "../navigation/landing.ts"
import { leavesOf } from "../navigation/nav-rules.ts"
import { Sidebar } from "../navigation/sidebar.tsx"
import { useNavigation } from "../navigation/use-navigation.ts"
import { NotificationsModal } from "../notifications/notifications-modal.tsx"
import { useNotificationsModalStore } from "../notifications/notifications-store.ts"
import { useIsLenderMode, useLoadProfile, useProfile } from "../profile/profile.ts"
import { useDashboardRealtime } from "../realtime/use-realtime.ts"
import { FullWindowMessage } from "../routing/full-window-message.tsx"
import { AgentOrderArrivalToast } from "../sales-agent/agent-order-arrival-toast.tsx"
import { useAgentOrderArrivals } from "../sales-agent/agent-order-arrivals.ts"
import { OPEN_NOTIFICATIONS_ROUTE } from "../sales-agent/agent-order-notice.ts"
import { usePrefetchPOSData } from "../till-data/till-queries.ts"
import { UpdaterFooterBar } from "../updater/updater-footer-bar.tsx"
import { useUpdaterEvents } from "../updater/use-updater-events.ts"
import { isFullBleedRoute } from "./full-bleed.ts"
import { Hosts } from "./hosts.tsx"
import { ProfileError } from "./profile-error.tsx"
import { StatusFooter } from "./status-footer.tsx"
import { WaitingMessage } from "./waiting-message.tsx"

/** The frame around every back-office page. It stays while the pages inside it change. */
export function Dashboard() {
  const { isFetched, problem, refetch } = useLoadProfile()
  const hasProfile = useProfile(({ userProfile }) => userProfile !== null)
  const navigation = useNavigation()
  const isLender = useIsLenderMode()
  const updaterView = useUpdaterEvents()

  const hasHome = useLanding(navigation)
  usePrefetchPOSData(isFetched && !isLender)
  useNotificationClicks()
  const { handleAgentOrderEvent, notice } = useAgentOrderArrivals()
  useDashboardRealtime(handleAgentOrderEvent)

  // Every hook stands above this return, since React needs the same hooks at each render. The
  // profile is asked for before the problem: once there is one, a later failed read leaves the
  // page on screen.
  if (!hasProfile) {
    if (problem) return <ProfileError text={problem} onRetry={refetch} />
    return <WaitingMessage>Cargando perfil...</WaitingMessage>
  }
  return (
    <div className="flex h-screen flex-col">
      <TitleBar />
      <div className="frame">
        <Sidebar navigation={navigation} />
        <div className="work">
          <WorkArea hasHome={hasHome} hasPages={leavesOf(navigation.sections).length > 0} />
          {updaterView === "hidden" ? <StatusFooter /> : <UpdaterFooterBar view={updaterView} />}
        </div>
      </div>
      <AgentOrderArrivalToast {...notice} />
      <NotificationsModal />
      <Hosts />
    </div>
  )
}

function WorkArea({ hasHome, hasPages }: { hasHome: boolean; hasPages: boolean }) {
  const { pathname } = useLocation()
  const area = useRef<HTMLElement>(null)
  const isFullBleed = isFullBleedRoute(pathname)

  // A new page begins at its top.
  useEffect(() => {
    // `main` stays mounted while the pages in it change, so it would keep the last page's scroll
    // position. Only the path counts: a change in the query string alone does not scroll.
    area.current?.scrollTo(0, 0)
  }, [pathname])

  // Only "/dashboard" itself needs a home: "/dashboard/wallets" is drawn without one. At
  // "/dashboard" with no home, `NoPages` shows if the menu has no pages either; if it has some,
  // the sheet stays empty.
  return (
    <main ref={area} className={joinClasses(isFullBleed && "full-bleed")}>
      {isFullBleed ? (
        <Outlet />
      ) : (
        <div className="sheet">
          {hasHome || pathname !== "/dashboard" ? <Outlet /> : !hasPages && <NoPages />}
        </div>
      )}
    </main>
  )
}

const NoPages = () => (
  <FullWindowMessage icon={Signpost} title="Aún no tienes páginas para ver aquí">
    Tu rol no incluye páginas de administración. Si necesitas alguna, pídela a quien administra el negocio.
  </FullWindowMessage>
)

/** A click on a notification of the operating system leads to its page, or opens the drawer over the present one. */
const useNotificationClicks = () => {
  // Without `window.api` nothing is listened to. Otherwise, what `onNavigate` returns becomes the
  // effect's cleanup, run before listening again and on unmounting. The store is reached through
  // `getState()` at the click, so opening the drawer does not draw the frame again.
  const navigate = useNavigate()
  useEffect(
    () =>
      window.api?.notifications.onNavigate((route) =>
        route === OPEN_NOTIFICATIONS_ROUTE ? useNotificationsModalStore.getState().open() : navigate(route),
      ),
    [navigate],
  )
}
