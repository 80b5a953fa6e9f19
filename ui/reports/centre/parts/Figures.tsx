/** A figure, what it says, and the way to what is behind it. */
export type FigureLine = [name: string, figure: string, hint?: string, onPress?: () => void]

/** Figures under one another. A press shows what one is made of. */
export const Figures = ({ lines }: { lines: readonly FigureLine[] }) => (
  <div className="bill">
    {lines.map(([name, figure, hint, onPress]) => {
      const line = (
        <>
          <span className="two">
            {name}
            {hint && <small>{hint}</small>}
          </span>
          <b>{figure}</b>
        </>
      )
      return onPress ? (
        <button key={name} type="button" onClick={onPress}>
          {line}
        </button>
      ) : (
        <div key={name}>{line}</div>
      )
    })}
  </div>
)
