import { type ReactNode, useState } from "react"
import { joinClasses } from "./join-classes.ts"

/** A product's picture, or `fallback` where there is none or it cannot be loaded. */
export function ProductImage({
  url,
  alt,
  className,
  fallback,
}: {
  url?: string | null
  alt: string
  className?: string
  fallback?: ReactNode
}) {
  const [broken, setBroken] = useState<string>()
  if (!url || url === broken) return fallback
  return (
    <img
      src={url}
      alt={alt}
      loading="lazy"
      decoding="async"
      className={joinClasses("object-cover", className)}
      onError={() => setBroken(url)}
    />
  )
}

export type ProductKind = "base" | "presentation" | "combo"

/** The same two letters always give the same colour, so that people find a product by it. */
export function productHue(name: string): number {
  const [first = 0, second = 0] = [...name.toUpperCase()].map((letter) => letter.codePointAt(0)!)
  return (first * 47 + second * 13) % 360
}

const lettersOf = (name: string, count: number) => [...name.trim()].slice(0, count).join("")

const SHAPES: Record<ProductKind, { shape: ReactNode; labelTop: number }> = {
  base: {
    labelTop: 31,
    shape: (
      <>
        <path d="M17 12h30l5 9H12z" fill="var(--b)" />
        <rect x="12" y="21" width="40" height="33" rx="3" fill="var(--a)" />
        <path d="M29 12h6l1 14h-8z" fill="var(--c)" opacity=".18" />
      </>
    ),
  },
  presentation: {
    labelTop: 31,
    shape: (
      <>
        <rect x="13" y="9" width="11" height="20" rx="3" fill="var(--b)" />
        <rect x="26.5" y="9" width="11" height="20" rx="3" fill="var(--b)" />
        <rect x="40" y="9" width="11" height="20" rx="3" fill="var(--b)" />
        <rect x="9" y="21" width="46" height="33" rx="3" fill="var(--a)" />
      </>
    ),
  },
  combo: {
    labelTop: 34,
    shape: (
      <>
        <path d="M17 25a15 15 0 0 1 30 0" fill="none" stroke="var(--b)" strokeWidth="4" />
        <path d="M11 27h42l-4 24a4 4 0 0 1-4 3H19a4 4 0 0 1-4-3z" fill="var(--a)" />
        <rect x="8" y="23" width="48" height="7" rx="3" fill="var(--b)" />
      </>
    ),
  },
}

/** The package that stands for a product without a photo: box, crate or basket, with the name's first letters. */
export function ProductDrawing({
  name,
  kind = "base",
  width = 72,
}: {
  name: string
  kind?: ProductKind
  width?: number
}) {
  const { shape, labelTop } = SHAPES[kind]
  return (
    <svg
      className="pk"
      style={{ "--h": productHue(name) }}
      viewBox="4 6 56 52"
      width={width}
      aria-hidden="true"
    >
      <ellipse cx="32" cy="54.5" rx="25" ry="2.5" fill="var(--b)" opacity=".35" />
      {shape}
      <rect x="17" y={labelTop} width="30" height="16" rx="2" fill="var(--d)" />
      <text x="32" y={labelTop + 12.5} textAnchor="middle">
        {lettersOf(name, 3)}
      </text>
    </svg>
  )
}

/** The same in the size of a table row. */
export const ProductThumb = ({ name }: { name: string }) => (
  <i className="thumb pk" style={{ "--h": productHue(name) }} aria-hidden>
    {lettersOf(name, 2)}
  </i>
)
