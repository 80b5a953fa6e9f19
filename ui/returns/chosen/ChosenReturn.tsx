/*
 * Lays out one stored return as a receipt: who and when, the reason, the lines, then the cost and
 * the money facts. `linesOf` prefers the items of `financial` and falls back on the returned
 * goods, which show a quantity but no amount. The cancel key needs both an `onCancel` from the
 * caller and a return that is not cancelled yet; a cancelled one carries a tag with its reason
 * instead. Amounts in cents are divided by 100 before they are formatted, whereas
 * `total_loss_cost` goes in as it is.
 */
import { Ban, X } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatDayAndTime } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { whereText } from '../list/columns'
import { isCancelled, moneyFacts, partyText, type StoredReturn } from '../list/returns'
import { reasonText } from '../reasons'

/** One return as its receipt: what came back, where it went, and what became of the money. */
export function ChosenReturn({
  of: entry,
  onCancel,
  onClose,
}: {
  of: StoredReturn
  /** Missing for somebody who may not. */
  onCancel: (() => void) | undefined
  onClose(): void
}) {
  const { financial } = entry
  // Undefined without `financial` or without an order on it. The filter in the head then drops the
  // entry together with its separator: with no operator name, sale 12 and no order, the line reads
  // `Operador • Venda 12`.
  const order = financial?.technicalOrder
  return (
    <section className="aside" aria-label="Devolução escolhida">
      <Head
        above={[entry.return_number, formatDayAndTime(entry.created_at)].join(' • ')}
        title={partyText(entry)}
        below={[
          textOf(entry.operator_name) || 'Operador',
          textOf(entry.sale_number) && `Venda ${entry.sale_number}`,
          order && `OS ${order.order_number}`,
        ]
          .filter(Boolean)
          .join(' • ')}
      >
        <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
      </Head>
      {reasonText(entry) && <p className="quiet return-notes">{reasonText(entry)}</p>}
      <div className="roll">
        <ol>
          {linesOf(entry).map(line => (
            <li key={line.key} className="line">
              <b>{formatQuantity3(line.quantity)}</b>
              <span>{line.name}</span>
              <b>{line.amount}</b>
            </li>
          ))}
        </ol>
      </div>
      <dl className="return-money">
        {isCancelled(entry) && (
          <Tag type="error">
            Cancelada{textOf(entry.cancellation_reason) && `: ${textOf(entry.cancellation_reason)}`}
          </Tag>
        )}
        <div>
          <dt>{whereText(entry)}</dt>
          <dd>Custo {moneyText(entry.total_loss_cost)}</dd>
        </div>
        {financial &&
          moneyFacts(financial).map(({ name, cents }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{moneyText(cents / 100)}</dd>
            </div>
          ))}
      </dl>
      {onCancel && !isCancelled(entry) && (
        <Keys
          label="Esta devolução"
          keys={[{ id: 'cancel', label: 'Cancelar devolução', icon: Ban }]}
          onPress={onCancel}
        />
      )}
    </section>
  )
}

/**
 * Both sources are brought to this shape, so the list is drawn in one way. The `key` tells them
 * apart, as in `sale:7` and `item:7`. `amount` is finished text: 2590 cents are formatted as 25.9,
 * and goods without money get the empty text. A `financial` whose item list is empty counts as
 * having none, since its length 0 is falsy.
 */
type ReceiptLine = { key: string; name: string; quantity: number; amount: string }

/** What was paid back stands there with its money; of mere goods there is only how many. */
const linesOf = ({ financial, items }: StoredReturn): ReceiptLine[] =>
  financial?.items.length
    ? financial.items.map(({ sale_item_id, name, quantity, amount_cents }) => ({
        key: `sale:${sale_item_id}`,
        name,
        quantity,
        amount: moneyText(amount_cents / 100),
      }))
    : items.map(({ id, product_name, variant_name, quantity }) => ({
        key: `item:${id}`,
        name: [product_name, textOf(variant_name)].filter(Boolean).join(' • '),
        quantity,
        amount: '',
      }))
