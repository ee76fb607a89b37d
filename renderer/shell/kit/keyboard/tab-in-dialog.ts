/**
 * A control that is switched off, or gone, by the time a message box closes above it gets no focus back. From nowhere,
 * Tab would lead through the page behind its dialog.
 */
export const keepTabInDialog = () =>
  window.addEventListener(
    "keydown",
    ({ key }) => {
      if (key !== "Tab" || document.activeElement !== document.body) return
      const open = document.querySelectorAll<HTMLElement>(":is(.dialog, .drawer)[data-state=open]")
      // The key then goes on from there.
      ;[...open].at(-1)?.focus()
    },
    { capture: true },
  )
