/** One corner of the family's picture: four tiles show four things. */
export const Tile = ({ picture, at }: { picture: string; at: number }) => (
  <i
    className="store-tile"
    style={{
      backgroundImage: `url("${picture}")`,
      backgroundPosition: `${at % 2 ? 'right' : 'left'} ${at > 1 ? 'bottom' : 'top'}`,
    }}
  />
)
