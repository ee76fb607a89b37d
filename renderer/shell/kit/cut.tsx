import { joinClasses } from "./join-classes.ts"

/** A text that its place may cut short: the whole of it shows under the pointer. */
export const Cut = ({
  as: Tag = "span",
  text,
  className,
}: {
  as?: "span" | "p" | "div" | "b" | "strong" | "small" | "dd" | "h2" | "h3" | "code"
  text: string
  className?: string
}) => (
  <Tag className={joinClasses("cut", className)} title={text}>
    {text}
  </Tag>
)
