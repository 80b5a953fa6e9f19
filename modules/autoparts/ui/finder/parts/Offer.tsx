/*
 * Puts one suggestion in the place of its children, with its relation, codes, price and stock. The
 * suggestions live in the finder's state: offers.ts fills them after a sale, and the buttons here
 * reorder or empty them through suggest. Adding the part goes through sellPart, which in turn
 * looks for new suggestions.
 */
import { ChevronRight, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { textOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { shownPrice } from '../../../../../ui/pos/screen/ProductCard'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { useToast } from '../../../../../ui/shell/kit/notices/notify'
import type { CounterPart } from '../../../main/counter/search'
import { suggest, useFinder, useFinderOpen } from '../finder'
import { codesOf, Place } from './PartCard'
import { relationNames } from './relations'
import { sellPart } from './sell-part'

/** What goes with the part just sold, beside the search. Whatever the till has to say meanwhile comes first. */
export function Offer({ children }: { children: ReactNode }) {
  const suggestions = useFinder(state => state.suggestions)
  const toast = useToast()
  const open = useFinderOpen()
  // The list turns like a ring: "next" stores the others with the first behind them, so A, B, C
  // becomes B, C, A and is back at A after three presses.
  const [first, ...others] = suggestions
  if (!first || !open || (toast && toast.type !== 'success')) return children
  // The cast holds because offers.ts takes these products from autoparts:search, the request that
  // fills the part lists too.
  const part = first.product as CounterPart
  return (
    <div className="finder-offer notice info" role="status">
      <p>
        {relationNames[first.relation]}: <b>{textOf(part.name)}</b>
        <br />
        {[codesOf(part), shownPrice(part)].filter(Boolean).join(' • ')} • <Place part={part} />
      </p>
      <Button look="ghost" onMouseDown={pressFromSearch} onClick={() => sellPart(part)}>
        Adicionar
      </Button>
      {others.length > 0 && (
        <IconButton
          icon={ChevronRight}
          label="Próxima sugestão"
          onMouseDown={pressFromSearch}
          onClick={() => suggest([...others, first])}
        />
      )}
      <IconButton icon={X} label="Fechar sugestões" onMouseDown={pressFromSearch} onClick={() => suggest([])} />
    </div>
  )
}
