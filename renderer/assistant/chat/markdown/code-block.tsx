/*
 * Shows code under its language, or "código" if none is given, with a button to copy it.
 */
import { CopyText } from "./copy-text.tsx"

export const CodeBlock = ({ lang = "código", value }: { lang?: string; value: string }) => (
  <figure className="code-block">
    <figcaption>
      <span>{lang}</span>
      <CopyText text={value} />
    </figcaption>
    <pre>
      <code>{value}</code>
    </pre>
  </figure>
)
