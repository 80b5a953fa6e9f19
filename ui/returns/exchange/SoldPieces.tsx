/*
 * Lists the lines of the loaded sale with a checkbox each, and opens the quantity and stock fields
 * under a ticked one. Nothing is kept here: every row reads its choice through `lineOf` and writes
 * it back through `choose`, so the request built in the exchange state follows each change.
 */
import type { ExchangeableLine } from '../../../main/returns/exchange/types'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { formatCents, formatQuantity3 } from '../../shell/words/formats'
import type { Exchange } from './use-exchange'

/**
 * The variant is added only where the description does not contain it yet: "Camiseta" with "Azul
 * M" gives "Camiseta • Azul M", while "Camiseta Azul M" stays as it is. A missing variant is
 * filtered out, so no separator is left hanging.
 */
const nameOfLine = ({ description, variant_name }: ExchangeableLine): string =>
  [description, variant_name && !description.includes(variant_name) && variant_name].filter(Boolean).join(' • ')

/** The receipt of the sale: what comes back is ticked. */
export function SoldPieces({ state }: { state: Exchange }) {
  // Needs a loaded sale: `state.sale!` is read without a check, so render this only once `sale` is
  // set.
  return (
    <section className="sold-pieces">
      <h3>Peças devolvidas</h3>
      <small className="quiet">Marque a peça do cupom e confira o destino dela.</small>
      <ul>
        {state.sale!.items.map(item => (
          <Line key={item.id} item={item} state={state} />
        ))}
      </ul>
    </section>
  )
}

function Line({ item, state: { lineOf, choose, busy } }: { item: ExchangeableLine; state: Exchange }) {
  // `quantity` is what the line sold and `remaining` what can still be exchanged. With nothing
  // remaining the checkbox is disabled.
  const { remaining, quantity, lineCents } = item
  // Renamed to `back` to keep it apart from the quantity sold. Unticking changes `selected` alone,
  // so ticking again brings back the quantity and destination entered before.
  const { selected, quantity: back, restock } = lineOf(item)
  const name = nameOfLine(item)
  return (
    <li data-chosen={selected || undefined}>
      <label className="check">
        <input
          type="checkbox"
          checked={selected}
          disabled={!(remaining > 0) || !!busy}
          onChange={event => choose(item, { selected: event.target.checked })}
        />
        <span className="two">
          {name}
          <small className="quiet">
            {formatQuantity3(remaining)} de {formatQuantity3(quantity)} disponível(is) para troca • valor da linha{' '}
            {formatCents(lineCents)}
          </small>
        </span>
      </label>
      {selected && (
        <div className="of-piece">
          <Field label="Quantidade">
            <NumberInput
              ariaLabel={`Quantidade devolvida de ${name}`}
              step={1}
              min={1}
              max={remaining}
              decimals={0}
              disabled={!!busy}
              value={back}
              onValueChange={quantity => choose(item, { quantity })}
            />
          </Field>
          <Field label="Volta para o estoque?">
            <select
              className="input"
              disabled={!!busy}
              value={restock ? 'yes' : 'no'}
              onChange={event => choose(item, { restock: event.target.value === 'yes' })}
            >
              <option value="yes">Sim, pode vender novamente</option>
              <option value="no">Não, separar para análise</option>
            </select>
          </Field>
        </div>
      )}
    </li>
  )
}
