import { Cut } from "../cut.tsx"

/** A cell's main line over its small print. */
export const TwoLines = ({ main, under, className }: { main: string; under: string; className?: string }) => (
  <div className="flex h-14 min-w-0 flex-col justify-center">
    <Cut as="div" className={className} text={main} />
    <Cut as="div" className="quiet text-xs" text={under} />
  </div>
)
