/*
 * Shows the chosen lines in pages of 25, with an editor under the open one. There is no page
 * state: the page follows from the key of the open line, so turning a page means opening a line on
 * it. A choice goes up through onCurrent and comes back as current.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { formatMoneyPrecise, formatQuantityPlain } from '../../shell/words/formats'
import { ArrivedEditor } from './ArrivedEditor'
import { type ArrivedLine, costOf, quantityOf } from './draft'

/** Of a long delivery as many at a time. */
const pageSize = 25

/** What arrived like a roll of paper: the newest is the lowest, and one line is open to be changed. */
export function ArrivedRoll({
  lines,
  current,
  onCurrent,
  onChange,
  onRemove,
}: {
  lines: readonly ArrivedLine[]
  /** The key of the open line. */
  current: string | undefined
  onCurrent(key: string): void
  onChange(line: ArrivedLine): void
  onRemove(key: string): void
}) {
  // The hooks stand before the early return for an empty delivery, since React needs them in the
  // same order on each render.
  const roll = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a line that was chosen comes into view.
  useLayoutEffect(() => {
    // Only the open line carries aria-current; "nearest" leaves the roll still when that line is
    // already in view.
    roll.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [current, lines.length])

  if (!lines.length)
    return (
      <div className="roll">
        <EmptyState title="Nenhum produto selecionado" text="Pesquise e clique nos produtos para montar a entrada." />
      </div>
    )
  // With the open line at index 30, 30 / 25 rounds down to 1 and the page starts at index 25,
  // counted from 26 on the screen. An unknown key gives -1, which is raised to 0: the first page.
  const first =
    Math.floor(
      Math.max(
        0,
        lines.findIndex(({ key }) => key === current),
      ) / pageSize,
    ) * pageSize
  const shown = lines.slice(first, first + pageSize)
  // Going back opens the last line of the page before, going on the first of the next; an index
  // without a line does nothing.
  const goTo = (at: number) => lines[at] && onCurrent(lines[at].key)
  return (
    <>
      {lines.length > pageSize && (
        <nav className="part-of" aria-label="Itens da entrada">
          <IconButton
            icon={ChevronLeft}
            label="Itens anteriores"
            disabled={first === 0}
            onClick={() => goTo(first - 1)}
          />
          {first + 1}–{first + shown.length} de {lines.length} selecionados
          <IconButton
            icon={ChevronRight}
            label="Próximos itens"
            disabled={first + pageSize >= lines.length}
            onClick={() => goTo(first + pageSize)}
          />
        </nav>
      )}
      <div className="roll" ref={roll}>
        <ol>
          {shown.map(line =>
            line.key === current ? (
              <li key={line.key} aria-current="step">
                <div className="line">
                  <Content line={line} />
                </div>
                <ArrivedEditor line={line} onChange={onChange} onRemove={() => onRemove(line.key)} />
              </li>
            ) : (
              <li key={line.key}>
                <button type="button" className="line" onClick={() => onCurrent(line.key)}>
                  <Content line={line} />
                </button>
              </li>
            ),
          )}
        </ol>
      </div>
    </>
  )
}

/**
 * Stands inside a button when the line is closed, so it must hold nothing that can itself be
 * pressed.
 */
const Content = ({ line }: { line: ArrivedLine }) => (
  <>
    <b>
      {formatQuantityPlain(quantityOf(line))}
      {line.unit !== 'UN' && <small> {line.unit.toLowerCase()}</small>}
    </b>
    <span className="two">
      {line.name}
      <small>
        {line.size && `${line.size} • `}
        {formatMoneyPrecise(line.unitCost)} • {line.code}
      </small>
    </span>
    <b>{moneyText(costOf(line))}</b>
  </>
)
