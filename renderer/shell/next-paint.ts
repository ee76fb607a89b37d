/** Lets the window draw what was set last, before work that holds it. One that is out of sight draws nothing. */
export const nextPaint = () =>
  new Promise<void>((resolve) =>
    document.hidden ? resolve() : requestAnimationFrame(() => setTimeout(resolve)),
  )
