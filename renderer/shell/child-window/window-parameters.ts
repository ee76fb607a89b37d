import { useSearchParams } from "react-router"

/** What the back end wrote into the address of this window when it opened it. */
export const useWindowParameters = () => {
  const [query] = useSearchParams()
  return {
    /** None where the identifier is missing, 0 or no number. */
    id: (name: string) => Number(query.get(name)) || undefined,
    text: (name: string) => query.get(name) ?? "",
    flag: (name: string) => query.get(name) === "1",
  }
}
