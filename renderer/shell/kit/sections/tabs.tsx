import { Tabs as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { moveAtOnce } from "../move-at-once.ts"
import { SteadyWords } from "../steady-words.tsx"

/** `Tabs` holds the chosen value, `TabStrip` the tabs in their line, each `TabPanel` what its tab shows. */
export const Tabs = Radix.Root
export const TabPanel = Radix.Content

/** The library focuses a pressed tab by itself, which would draw the ring of the keyboard around it. */
export const Tab = ({ children, ...props }: ComponentProps<typeof Radix.Trigger>) => (
  <Radix.Trigger onMouseDown={({ currentTarget }) => currentTarget.focus({ focusVisible: false })} {...props}>
    <SteadyWords>{children}</SteadyWords>
  </Radix.Trigger>
)

export function TabStrip({ className, ...props }: ComponentProps<typeof Radix.List>) {
  return (
    <Radix.List className={joinClasses("tab-strip", className)} onKeyDownCapture={moveAtOnce} {...props} />
  )
}
