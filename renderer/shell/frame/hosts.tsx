import { lazy, Suspense } from "react"
import { hosts } from "../routing/screens.ts"

const HOSTS = hosts.map((load) => lazy(async () => ({ default: await load() })))

/** What the areas keep beside every page. Each shows when it is ready: the frame waits for none. */
export const Hosts = () =>
  HOSTS.map((Host, index) => (
    <Suspense key={index}>
      <Host />
    </Suspense>
  ))
