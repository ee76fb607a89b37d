import { useSearchParams } from "react-router"

/** The tab of a page, kept in its address so that a link can name it. The first is the default. */
export function useAddressTab<const Tab extends string>(tabs: readonly [Tab, ...Tab[]]) {
  const [query, setQuery] = useSearchParams()
  const choose = (tab: string) => setQuery({ ...Object.fromEntries(query), tab }, { replace: true })
  return [tabs.find((tab) => tab === query.get("tab")) ?? tabs[0], choose] as const
}
