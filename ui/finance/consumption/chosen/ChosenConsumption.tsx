import { Undo2, X } from 'lucide-react'
import type { Consumption } from '../../../../common/finance/consumption'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Keys } from '../../../shell/kit/buttons/Keys'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../shell/words/dates'
import { formatQuantity3 } from '../../../shell/words/formats'
import { itemName, itemQuantity, kindText } from '../words'

/** One record: what was used up, what the stock became, and who allowed it. */
export function ChosenConsumption({
  of: record,
  onCancel,
  onClose,
}: {
  of: Consumption
  onCancel(): void
  onClose(): void
}) {
  const active = record.status === 'active'
  return (
    <section className="aside" aria-label="Consumo escolhido">
      <Head
        above={`${kindText(record)} • ${record.reference}`}
        title={record.subject_name}
        below={formatDateTimeShort(record.consumption_at)}
      >
        <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
      </Head>
      <div className="roll">
        <ol>
          {record.items.map(item => (
            <li key={item.id} className="line used">
              <span className="two">
                {itemName(item)}
                <small>
                  {itemQuantity(item)} • estoque {formatQuantity3(item.stock_before)} →{' '}
                  {formatQuantity3(item.stock_after)}
                </small>
              </span>
              <b>{moneyText(item.unit_cost * item.quantity)}</b>
            </li>
          ))}
        </ol>
      </div>
      <p className="sums quiet">
        <span>
          Autorizado por {record.created_by_name}
          {record.notes && ` • ${record.notes}`}
        </span>
        <b>{moneyText(record.total_cost)}</b>
      </p>
      {active ? (
        <Keys
          label="Este consumo"
          keys={[{ id: 'cancel', label: 'Cancelar e devolver estoque', icon: Undo2, shortcut: 'Delete' }]}
          onPress={onCancel}
        />
      ) : (
        <Notice type="warning">
          Cancelado em {formatDateTimeShort(record.cancelled_at)}
          {record.cancelled_by_name && ` por ${record.cancelled_by_name}`}. O estoque foi devolvido.
        </Notice>
      )}
    </section>
  )
}
