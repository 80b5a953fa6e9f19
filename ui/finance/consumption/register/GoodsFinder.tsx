/*
 * Turns two ways of naming a good into one callback: a code entered through useTypedGoods, and a
 * press on a row of the searched list. Both routes run the product through usableGoods, so onPick
 * receives the same kind of Usable either way. The typed text belongs to useTypedGoods and is
 * spread into the search field, while a trimmed, delayed copy of it drives the list request. Rows
 * are disabled while a request is busy and when their stock is zero or less.
 */
import { useId } from 'react'
import { useTypedGoods } from '../../../sales/actions/goods/use-typed-goods'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { List } from '../../../shell/kit/lists/List'
import { useRequest } from '../../../shell/request'
import { useDebouncedValue } from '../../../shell/use-debounced-value'
import { formatQuantity3 } from '../../../shell/words/formats'
import { type Usable, usableGoods } from './goods'

/** The catalog: a press, or a code with Enter, puts one more into the list. */
export function GoodsFinder({ onPick }: { onPick(found: Usable): void }) {
  // A code carried by one of the offered goods wins over variantId, which falls back to 0, the
  // product as a whole. If neither matches, as for a size that usableGoods leaves out, nothing is
  // picked.
  const { goods, ...typed } = useTypedGoods(({ product, variantId = 0 }, code) => {
    const all = usableGoods(product)
    const named = all.find(({ codes }) => codes.includes(code)) ?? all.find(usable => usable.variantId === variantId)
    if (named) onPick(named)
  })
  const listId = useId()
  // The list follows 220 ms behind the typing, so a quick run of keys doesn't send a request for
  // each letter.
  const search = useDebouncedValue(typed.value.trim(), 220)
  const found = useRequest('pos:products-page', { search, page: 1, pageSize: 20, sort: 'alphabetical' })
  return (
    <section className="goods-search" ref={goods} aria-label="Adicionar produtos">
      <SearchInput
        {...typed}
        label="Adicionar produtos"
        autoFocus
        aria-expanded
        aria-controls={listId}
        placeholder="Nome, código ou código de barras..."
      />
      <div id={listId} aria-busy={found.busy || undefined}>
        <List of={{ ...found, data: found.data?.rows.flatMap(usableGoods) }} empty="Nenhum produto encontrado.">
          {usable => (
            <button
              key={usable.key}
              type="button"
              disabled={found.busy || usable.stock <= 0}
              onClick={() => onPick(usable)}
            >
              <span className="two">
                {usable.name}
                {usable.variantName && <small>Variação: {usable.variantName}</small>}
              </span>
              <small className="quiet">
                Estoque {formatQuantity3(usable.stock)} {usable.unit}
              </small>
            </button>
          )}
        </List>
      </div>
    </section>
  )
}
