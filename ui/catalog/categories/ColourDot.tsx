/**
 * A decorative dot hidden from screen readers; a missing colour becomes #2563eb.
 */
export const ColourDot = ({ colour }: { colour: string | null }) => (
  <svg className="colour-dot" viewBox="0 0 10 10" aria-hidden="true">
    <circle cx="5" cy="5" r="5" fill={colour || '#2563eb'} />
  </svg>
)
