import { Tabs as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"

/** `Tabs` holds the chosen value, `TabStrip` the tabs in their line, each `TabPanel` what its tab shows. */
export const Tabs = Radix.Root
export const TabPanel = Radix.Content
export const Tab = Radix.Trigger

export function TabStrip({ className, ...props }: ComponentProps<typeof Radix.List>) {
  return <Radix.List className={joinClasses("tab-strip", className)} {...props} />
}
