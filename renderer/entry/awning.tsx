const WIDTH = 47

const stripe = (left: number) => `M${left} 0h${WIDTH}v40a${WIDTH / 2} ${WIDTH / 2} 0 0 1-${WIDTH} 0z`

/** The shop's awning that every window on the way in hangs under, as wide as the window is. */
export function Awning() {
  return (
    <svg className="awning" aria-hidden="true">
      <pattern id="awning-stripes" x="50%" width={2 * WIDTH} height="66" patternUnits="userSpaceOnUse">
        <path className="b" d={stripe(0)} />
        <path className="a" d={stripe(WIDTH)} />
      </pattern>
      <rect width="100%" height="66" fill="url(#awning-stripes)" />
    </svg>
  )
}
