import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { idOf, numberOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { usePos } from '../../../../../ui/pos/state'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { productQuantityMap } from '../../../../../ui/shell/words/sale/product-list'
import type { CounterPart } from '../../../main/counter/search'
import { useFinderKeys } from '../use-finder-keys'
import { PartCard } from './PartCard'
import { printedBarcode, useTypedPart } from './use-typed-part'

const columns = 3
const lines = 5
export const pageSize = columns * lines

/** As many as stand beside each other: a small window shows fewer. */
function columnsOnScreen(): number {
  const list = document.querySelector('.finder-parts')
  return (list && getComputedStyle(list).gridTemplateColumns.split(' ').length) || columns
}

type GridProps = {
  /** The page that was answered, and what is on it. */
  parts: readonly CounterPart[]
  page: number
  pages: number
  total: number
  /** What was typed to find one of them, and whether these are the answer. */
  text: string
  answered: boolean
  /** What stands there in place of parts. */
  instead: ReactNode
  onPage(page: number): void
  onPick(part: CounterPart): void
  /** Empties the field: a barcode was read there. */
  onClear(): void
}

/** Pages of parts; the arrow keys go through them, and Enter takes the chosen one. */
export function PartGrid({ parts, page, pages, total, text, answered, instead, onPage, onPick, onClear }: GridProps) {
  const cart = usePos(state => state.draft.cart)
  const maySellOut = usePos(state => state.allowNegativeStock)
  const inCart = useMemo(() => productQuantityMap(cart), [cart])
  // Among those of all pages: the next page comes later than the key.
  const [selected, setSelected] = useState(-1)
  const before = (page - 1) * pageSize

  function select(index: number) {
    const to = Math.max(0, Math.min(total - 1, index))
    setSelected(to)
    onPage(Math.floor(to / pageSize) + 1)
  }
  // A small window shows fewer than a page.
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever another one is chosen.
  useEffect(() => {
    document.querySelector('.finder-parts > [aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [selected, page])
  const step = (by: number) => select(selected < 0 ? before : selected + by)
  const turn = (to: number) => {
    onPage(Math.max(1, Math.min(pages, to)))
    setSelected(-1)
  }

  const enterTyped = useTypedPart({ text, answered, parts, total, onPick, onClear, onSeveral: () => select(before) })
  const keys = {
    ArrowRight: () => step(1),
    ArrowLeft: () => step(-1),
    ArrowDown: () => step(columnsOnScreen()),
    ArrowUp: () => step(-columnsOnScreen()),
    PageDown: () => turn(page + 1),
    PageUp: () => turn(page - 1),
    Enter() {
      if (selected < 0) return enterTyped()
      const part = parts[selected - before]
      if (part) onPick(part)
    },
  }
  useFinderKeys(keys, { barcode: printedBarcode, clear: onClear })
  if (instead) return instead

  return (
    <>
      <div className="pager">
        <IconButton
          icon={ChevronLeft}
          label="Página anterior"
          disabled={page <= 1}
          onMouseDown={pressFromSearch}
          onClick={() => turn(page - 1)}
        />
        {page} de {pages}
        <IconButton
          icon={ChevronRight}
          label="Próxima página"
          disabled={page >= pages}
          onMouseDown={pressFromSearch}
          onClick={() => turn(page + 1)}
        />
      </div>
      <div className="finder-parts products" style={{ '--columns': columns, '--rows': lines } as React.CSSProperties}>
        {parts.map((part, index) => (
          <PartCard
            key={part.id}
            part={part}
            inCart={inCart.get(idOf(part.id)) ?? 0}
            selected={before + index === selected}
            soldOut={!maySellOut && numberOf(part.autoparts_available_stock) <= 0}
            onPick={onPick}
          />
        ))}
      </div>
    </>
  )
}
