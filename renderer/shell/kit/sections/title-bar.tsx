import { Logo } from "../logo.tsx"

const isMacOS = /Macintosh|Mac OS X/.test(navigator.userAgent)

/** The bar across the top of a window on macOS, by which the window is moved. */
export function TitleBar() {
  if (!isMacOS) return null
  return (
    <header className="title-bar">
      <Logo className="size-[18px]" />
      Tendalix
    </header>
  )
}
