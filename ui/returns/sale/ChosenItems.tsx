import type { GoodsDestination } from '../../../common/selling/returns'
import { Button } from '../../shell/kit/buttons/Button'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { formatCents, formatQuantity3 } from '../../shell/words/formats'
import { comesBack, type SoldItem, selectionOf } from './selection'
import type { SaleReturn } from './use-sale-return'

const destinations: readonly [GoodsDestination, string][] = [
  ['restock', 'Voltar ao estoque'],
  ['quarantine', 'Separar para análise'],
  ['loss', 'Perda / sem condições de venda'],
]

/** The receipt of the sale: each line that comes back is ticked, with how many and where they go. */
export function ChosenItems({ state }: { state: SaleReturn }) {
  const { sale, chosen, busy, select } = state
  const { items } = sale!
  return (
    <section className="returned-items">
      <header>
        <small>{chosen} item(ns) selecionado(s). Ajuste as quantidades abaixo.</small>
        <Button look="ghost" disabled={!!busy} onClick={() => select(selectionOf(items))}>
          Selecionar disponíveis
        </Button>
        <Button look="ghost" disabled={!!busy} onClick={() => select(selectionOf(items, false))}>
          Desmarcar todos
        </Button>
      </header>
      <ul>
        {items.map(item => (
          <Item key={item.id} item={item} state={state} />
        ))}
      </ul>
      <small className="quiet">
        O valor devolvido considera o preço e o desconto da venda. Se houver fiado em aberto, a dívida é abatida
        primeiro.
      </small>
    </section>
  )
}

function Item({ item, state: { selection, choose, busy } }: { item: SoldItem; state: SaleReturn }) {
  const { description, remaining, financialOnly } = item
  const id = item.id!
  const { selected, quantity, destination } = selection[id]!
  return (
    <li data-chosen={selected || undefined}>
      <label className="check">
        <input
          type="checkbox"
          checked={selected}
          disabled={!comesBack(item) || !!busy}
          onChange={event => choose(id, { selected: event.target.checked })}
        />
        <span className="two">
          {description}
          {item.returnableId && ' · depósito'}
          <small className="quiet">
            {formatQuantity3(remaining)} de {formatQuantity3(item.quantity)} disponível(is) · valor original{' '}
            {formatCents(item.lineCents)}
          </small>
        </span>
      </label>
      {remaining > 0 && item.refusal && <small className="quiet refused">{item.refusal}</small>}
      {selected && (
        <>
          <NumberInput
            ariaLabel={`Quantidade a devolver de ${description}`}
            step={1}
            max={remaining}
            disabled={!!busy}
            value={quantity}
            onValueChange={quantity => choose(id, { quantity })}
          />
          {financialOnly ? (
            <span className="two">
              Acerto do serviço / item da OS
              <small className="quiet">Somente financeiro, sem movimentar estoque.</small>
            </span>
          ) : (
            <select
              className="input"
              aria-label={`Destino de ${description}`}
              disabled={!!busy}
              value={destination}
              onChange={event => choose(id, { destination: event.target.value as GoodsDestination })}
            >
              {destinations.map(([value, label]) => (
                <option key={value} value={value}>
                  {label}
                </option>
              ))}
            </select>
          )}
        </>
      )}
    </li>
  )
}
