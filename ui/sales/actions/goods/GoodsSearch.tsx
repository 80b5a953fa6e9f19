/*
 * Shows a search field with a live list of offers under it and hands the chosen one to the caller
 * through onPick. Two paths lead there: a click passes the offer as listed, while Enter or a scan
 * runs a lookup of its own inside useTypedGoods and does not wait for the list.
 */
import { useId } from 'react'
import { textOf } from '../../../../common/fields'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { List } from '../../../shell/kit/lists/List'
import { useRequest } from '../../../shell/request'
import { useDebouncedValue } from '../../../shell/use-debounced-value'
import { type Offer, offersOf } from './lines'
import { catalogRequest, useTypedGoods } from './use-typed-goods'

/** The catalog beside the sale: a press, or a code with Enter, puts one more into it. */
export function GoodsSearch({
  most,
  stockLabel,
  autoFocus,
  onPick,
}: {
  most: number
  stockLabel: string
  autoFocus?: boolean
  onPick(offer: Offer): void
}) {
  const { goods, ...typed } = useTypedGoods(onPick)
  const listId = useId()
  // The list follows the text only after a pause of 180 ms, so quick typing does not ask for a
  // page per letter. The text is trimmed as it is for Enter.
  const found = useRequest('db:page', catalogRequest(useDebouncedValue(typed.value.trim(), 180)))
  // One product can turn into several offers, so the cut comes after flattening: 30 products with
  // 3 sizes each make 90 offers, of which `most` = 30 are shown. Without data this stays
  // undefined.
  const offers = found.data?.rows.flatMap(offersOf).slice(0, most)

  return (
    <section className="goods-search" ref={goods}>
      <SearchInput
        {...typed}
        autoFocus={autoFocus}
        aria-expanded
        aria-controls={listId}
        placeholder="Pesquisar por nome, barras ou SKU"
      />
      <div id={listId} aria-busy={found.busy || undefined}>
        <List of={{ ...found, data: offers }} empty="Nenhum produto encontrado.">
          {offer => (
            <button key={offer.key} type="button" onClick={() => onPick(offer)}>
              <span className="two">
                {offer.name}
                <small>
                  {offer.codes[0] || textOf(offer.product.category) || 'Sem código'} • {stockLabel}{' '}
                  {numberText(offer.stock)}
                </small>
              </span>
              <b className="amount">{moneyText(offer.unitPrice)}</b>
            </button>
          )}
        </List>
      </div>
    </section>
  )
}
