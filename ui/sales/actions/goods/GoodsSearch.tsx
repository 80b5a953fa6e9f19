import { type KeyboardEvent, useId, useState } from 'react'
import { textOf } from '../../../../common/fields'
import { useDebouncedValue } from '../../../pos/screen/use-debounced-value'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { List } from '../../../shell/kit/lists/List'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { type Offer, offersOf } from './lines'

const asked = (search: string) => ({ table: 'products', page: 1, pageSize: 30, search, filters: { active: 1 } })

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
  const [text, setText] = useState('')
  const listId = useId()
  const found = useRequest('db:page', asked(useDebouncedValue(text.trim(), 180)))
  const offers = found.data?.rows.flatMap(offersOf).slice(0, most)

  /** A scanner is faster than the list, and reads the next code before this one was found. */
  async function pickTyped() {
    const code = text.trim()
    if (!code) return
    setText('')
    const backTo = () => setText(now => now || code)
    try {
      const { rows } = await rendererApi.invoke('db:page', asked(code))
      const all = rows.flatMap(offersOf)
      const named = all.filter(offer => offer.codes.includes(code))
      const [only, another] = named.length ? named : all
      if (only && !another) return onPick(only)
      if (!only) notify(`${code}: nada encontrado.`, 'warning')
      backTo()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
      backTo()
    }
  }

  return (
    <section className="goods-search">
      <SearchInput
        role="combobox"
        autoFocus={autoFocus}
        aria-expanded
        aria-controls={listId}
        label="Pesquisar produto"
        placeholder="Pesquisar por nome, barras ou SKU"
        value={text}
        onChange={setText}
        onKeyDown={(event: KeyboardEvent) => {
          const picks = event.key === 'Enter' && !event.ctrlKey
          // Without a text Escape puts the sale away.
          const clears = event.key === 'Escape' && text !== ''
          if (!picks && !clears) return
          event.preventDefault()
          event.stopPropagation()
          if (picks) pickTyped()
          else setText('')
        }}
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
