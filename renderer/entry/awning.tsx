const STRIPES = 10
const WIDTH = 47

/** The shop's awning that every window on the way in hangs under. */
export function Awning() {
  return (
    <svg className="awning" viewBox={`0 0 ${STRIPES * WIDTH} 66`} aria-hidden="true">
      {Array.from({ length: STRIPES }, (_, stripe) => (
        <path
          key={stripe * WIDTH}
          className={stripe % 2 ? "b" : "a"}
          d={`M${stripe * WIDTH} 0h${WIDTH}v40a${WIDTH / 2} ${WIDTH / 2} 0 0 1-${WIDTH} 0z`}
        />
      ))}
    </svg>
  )
}
