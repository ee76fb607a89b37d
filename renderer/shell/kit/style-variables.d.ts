import "react"

declare module "react" {
  /** Style variables such as `--h` may stand among an element's styles. */
  interface CSSProperties {
    [variable: `--${string}`]: string | number | undefined
  }
}
