/*
 * Holds whether the drawer is open and what it shows, outside any component, so that the bell can
 * open what the modal draws.
 */
import { create } from "zustand"
import type { AlertCategory } from "./alert-presentation.ts"

export type NotificationsView = "unread" | "all"

/** The drawer keeps its view and filter while it is closed. */
interface NotificationsModalStore {
  isOpen: boolean
  view: NotificationsView
  category: AlertCategory | "any"
  open(): void
  close(): void
  setView(view: NotificationsView): void
  setCategory(category: AlertCategory | "any"): void
}

export const useNotificationsModalStore = create<NotificationsModalStore>((set) => ({
  isOpen: false,
  view: "unread",
  category: "any",
  open: () => set({ isOpen: true }),
  close: () => set({ isOpen: false }),
  // Changing the view drops the category, since the one chosen may have no alerts in the other
  // list. open and close touch neither.
  setView: (view) => set({ view, category: "any" }),
  setCategory: (category) => set({ category }),
}))
