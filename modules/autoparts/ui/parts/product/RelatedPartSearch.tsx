/*
 * Offers a search box that suggests parts while one types and hands the picked one to the caller.
 * The text lives here; useSuggestions turns it into rows through `find` and supplies the handlers
 * for the box and the list. A pick goes to the caller first and then clears the text, ready for
 * the next part.
 */
import { useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { currency } from '../../../../../common/money'
import { rendererApi } from '../../../../../ui/shell/client'
import { Suggestions } from '../../../../../ui/shell/kit/choices/Suggestions'
import { SearchInput } from '../../../../../ui/shell/kit/fields/SearchInput'
import type { FoundPart } from '../../../main/records'
import { useSuggestions } from '../../list/use-suggestions'

/** By what a part is told from others of its name. */
export const marksOf = (...marks: unknown[]): string => marks.map(textOf).filter(Boolean).join(' • ')

/** Finds another part than the one that is edited. */
export function RelatedPartSearch({ without, onPick }: { without: number; onPick(part: FoundPart): void }) {
  const [text, setText] = useState('')
  const { rows, field, list } = useSuggestions<FoundPart>({
    text,
    async find(query) {
      const found = (await rendererApi.invoke('autoparts:products:search', { query, limit: 40 })) as FoundPart[]
      // Filtered after the limit, so with the edited part among the 40 found, 39 remain.
      return found.filter(({ id }) => id !== without)
    },
    onPick(part) {
      onPick(part)
      setText('')
    },
  })

  return (
    <div className="component-search">
      <SearchInput
        label="Pesquisar produto por nome, OEM ou código"
        placeholder="Pesquisar produto por nome, OEM ou código"
        {...field}
        value={text}
        onChange={setText}
        onKeyDown={event => {
          // Stands in for the handler spread from `field`, so it must pass on what it doesn't use
          // itself. Escape in an empty box is passed on too, and may then reach what surrounds the
          // search.
          if (event.key !== 'Escape' || !text) return field.onKeyDown(event)
          // Only the search ends, not the editor around it.
          setText('')
          event.preventDefault()
          // Without this the same key press would go on to the handlers of the elements around the
          // box.
          event.stopPropagation()
        }}
      />
      {!!rows?.length && (
        <div className="popup">
          <Suggestions<FoundPart> {...list} label="Peças encontradas" rows={rows} rowKey={({ id }) => id}>
            {part => (
              <>
                <span className="two">
                  {part.name}
                  <small>{marksOf(part.brand, part.part_number, part.oem_code || part.barcode)}</small>
                </span>
                <small className="quiet amount">
                  {currency(part.price)} • estoque {part.stock.toLocaleString('pt-BR')}
                </small>
              </>
            )}
          </Suggestions>
        </div>
      )}
    </div>
  )
}
