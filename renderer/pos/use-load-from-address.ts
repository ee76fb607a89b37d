import { useEffect, useRef } from "react"
import { useWindowParameters } from "../shell/child-window/window-parameters.ts"

/** Loads what a parameter of the window's address names, once; after a load that answers false, another address may try. */
export function useLoadFromAddress(parameter: string, load: (id: number) => Promise<boolean>) {
  const id = useWindowParameters().id(parameter)
  const isStarted = useRef(false)
  useEffect(() => {
    if (isStarted.current || !id || !Number.isSafeInteger(id) || id < 0) return
    isStarted.current = true
    load(id).then((isLoaded) => {
      isStarted.current = isLoaded
    })
  }, [id])
}
