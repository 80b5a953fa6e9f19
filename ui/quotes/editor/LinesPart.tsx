import { Plus, X } from 'lucide-react'
import { type KeyboardEvent, memo, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { quoteLineAmounts } from '../../../common/selling/quote-amounts'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText, parseMoneyInput } from '../../shell/kit/fields/money-text'
import { cleanNumberText, numberText, readNumber } from '../../shell/kit/fields/number-text'
import { useTypedText } from '../../shell/kit/fields/use-typed-text'
import { useScans } from '../../shell/scanner/use-scans'
import type { QuoteDraft, QuoteLine } from '../../shell/words/sale/quotes'
import { Finder, type FinderHandle } from './Finder'
import { freeLine, lineOfOffer, offersOf } from './offers'
import type { Edit } from './use-editing'

async function findOffers(search: string) {
  if (!search) return []
  const { rows } = await rendererApi.invoke('pos:products-page', {
    page: 1,
    pageSize: 12,
    search,
    category: '',
    categories: [],
  })
  return rows.flatMap(offersOf)
}

/** What is offered. A product, its quantity, its price, and the next one: each is an Enter. */
export function LinesPart({
  draft,
  edit,
  finder,
}: {
  draft: QuoteDraft
  edit(change: Edit): void
  finder: RefObject<FinderHandle | null>
}) {
  const table = useRef<HTMLTableElement>(null)
  const section = useScans(code => finder.current?.find(code))
  const [sought, seek] = useState<{ line: string; field: string }>()
  // The line is there once it is drawn.
  useLayoutEffect(() => {
    if (!sought) return
    const found = cellOf(table.current, sought.line, sought.field)
    found?.focus()
    found?.select()
  }, [sought])

  function add(line: QuoteLine, field = '') {
    edit(({ items }) => ({ items: [...items, line] }))
    if (field) seek({ line: line.id, field })
  }
  const addFree = (description?: string) => add(freeLine(description), description ? 'unitPrice' : 'description')
  const change = useRef((id: string, fields: Partial<QuoteLine>) =>
    edit(({ items }) => ({ items: items.map(line => (line.id === id ? { ...line, ...fields } : line)) })),
  ).current
  const remove = useRef((id: string) => {
    edit(({ items }) => ({ items: items.filter(line => line.id !== id) }))
    finder.current?.focus()
  }).current

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { name } = event.target as HTMLInputElement
    const row = (event.target as Element).closest<HTMLElement>('[data-line]')
    const step = { ArrowDown: 'nextElementSibling', ArrowUp: 'previousElementSibling' }[event.key]
    if (event.key === 'Insert') addFree()
    else if (!row || !name) return
    else if (step) {
      const other = row[step as 'nextElementSibling']
      if (other instanceof HTMLElement) cellOf(table.current, other.dataset.line!, name)?.focus()
    } else if (event.key === 'Enter' && !event.ctrlKey) {
      const next = { description: 'quantity', notes: 'quantity', quantity: 'unitPrice', unit: 'unitPrice' }[name]
      if (next) cellOf(table.current, row.dataset.line!, next)?.focus()
      else finder.current?.focus()
    } else if (event.key === 'Escape') finder.current?.focus()
    else return
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the cells inside.
    <section ref={section} onKeyDown={onKeyDown}>
      <div className="tools">
        <Finder
          ref={finder}
          label="Adicionar produto"
          adds
          placeholder="Digite nome, código ou barras para adicionar..."
          autoFocus={!!draft.id}
          search={findOffers}
          rowKey={offer => offer.key}
          nothing="Nenhum produto encontrado. Use “Item livre” para personalizar."
          onPick={(offer, typing) => {
            add(lineOfOffer(offer), typing ? '' : 'quantity')
            return undefined
          }}
          onNothing={text => text && addFree(text)}
        >
          {offer => (
            <>
              <span className="two">
                {offer.name}
                <small>
                  {offer.sku || offer.barcode || `Cód. ${offer.productId}`} • estoque {offer.stock}
                </small>
              </span>
              <b className="amount">
                {moneyText(offer.price)}
                {offer.unit !== 'UN' && <small>/{offer.unit.toLowerCase()}</small>}
              </b>
            </>
          )}
        </Finder>
        <Button icon={Plus} shortcut="Insert" onClick={() => addFree()}>
          Item livre
        </Button>
      </div>
      <table className="table cells quote-lines" ref={table}>
        <thead>
          <tr>
            <th>Item</th>
            <th className="n">Qtd.</th>
            <th>Unidade</th>
            <th className="n" data-extra>
              Preço de referência
            </th>
            <th className="n">Valor unitário</th>
            <th className="n">TOTAL</th>
            <td />
          </tr>
        </thead>
        <tbody>
          {draft.items.map((line, at) => (
            <Row key={line.id} line={line} position={at + 1} change={change} remove={remove} />
          ))}
          {!draft.items.length && (
            <tr className="nothing">
              <td colSpan={7} className="quiet">
                Nenhum item na proposta. Pesquise um produto ou adicione um item personalizado.
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </section>
  )
}

const cellOf = (table: HTMLElement | null, line: string, field: string) =>
  table?.querySelector<HTMLInputElement>(`[data-line="${CSS.escape(line)}"] [name="${field}"]`)

const Row = memo(function Row({
  line,
  position,
  change,
  remove,
}: {
  line: QuoteLine
  position: number
  change(id: string, fields: Partial<QuoteLine>): void
  remove(id: string): void
}) {
  const { id, description, notes, quantity, unit, listPrice, unitPrice } = line
  const set = (fields: Partial<QuoteLine>) => change(id, fields)
  const name = description || `item ${position}`
  return (
    <tr data-line={id}>
      <td>
        <input
          name="description"
          aria-label={`Descrição do item ${position}`}
          placeholder="Descrição do produto ou serviço"
          autoComplete="off"
          value={description}
          onChange={event => set({ description: event.target.value })}
        />
        <input
          name="notes"
          className="caption quiet"
          aria-label={`Detalhe de ${name}`}
          placeholder="Detalhe, prazo ou condição deste item (opcional)"
          autoComplete="off"
          value={notes}
          onChange={event => set({ notes: event.target.value })}
        />
      </td>
      <td className="n">
        <Figure
          name="quantity"
          label={`Quantidade de ${name}`}
          value={quantity}
          written={numberText(quantity)}
          read={text => readNumber(text, { min: 0.001 })}
          onChange={quantity => set({ quantity })}
        />
      </td>
      <td>
        <input
          name="unit"
          aria-label={`Unidade de ${name}`}
          autoComplete="off"
          value={unit}
          onChange={event => set({ unit: event.target.value.toUpperCase() })}
        />
      </td>
      <td className="n quiet" data-extra>
        {listPrice > 0 ? moneyText(listPrice) : '—'}
      </td>
      <td className="n">
        <Figure
          name="unitPrice"
          label={`Valor unitário de ${name}`}
          value={unitPrice}
          written={moneyText(unitPrice)}
          read={text => parseMoneyInput(text)}
          onChange={unitPrice => set({ unitPrice })}
        />
      </td>
      <td className="n">
        <b>{moneyText(quoteLineAmounts(line).lineTotal)}</b>
      </td>
      <td>
        <IconButton icon={X} label="Remover item" onClick={() => remove(id)} />
      </td>
    </tr>
  )
})

/** A figure in its cell. Emptied, it goes back to what stood there; so it does after a code that was read into it. */
function Figure({
  name,
  label,
  value,
  written,
  read,
  onChange,
}: {
  name: string
  label: string
  value: number
  written: string
  read(text: string): number | null
  onChange(value: number): void
}) {
  const { text, typed } = useTypedText<number>({
    value,
    readOnly: false,
    plain: () => (value ? String(value).replace('.', ',') : ''),
    clean: cleanNumberText,
    read: text => read(text) ?? undefined,
    onValue: onChange,
    handlers: {},
  })
  return (
    <input
      {...typed}
      name={name}
      aria-label={label}
      type="text"
      inputMode="decimal"
      autoComplete="off"
      value={text ?? written}
    />
  )
}
