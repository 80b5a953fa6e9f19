import { X } from 'lucide-react'
import { lineTotal } from '../../../common/pricing/totals'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { numberText } from '../../shell/kit/fields/number-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { amountOf } from './view'
import type { Wanted } from './wanted'

/** What will be on the list, each with its quantity at hand. */
export function WantedRoll({ goods, onChange }: { goods: readonly Wanted[]; onChange(goods: Wanted[]): void }) {
  if (!goods.length)
    return (
      <div className="roll">
        <EmptyState title="Nenhum produto escolhido" text="Leia o código de barras, ou pesquise ao lado." />
      </div>
    )
  return (
    <div className="roll">
      <ol>
        {goods.map(one => (
          <li key={one.key}>
            <p className="line">
              <b>{numberText(one.quantity, 6)}</b>
              <span className="two">
                {one.name}
                <small>
                  {one.sharesStock
                    ? `Estoque compartilhado: compre e receba na unidade-base ${one.unit}.`
                    : `Estoque ${amountOf(one.stock, one)}`}
                </small>
              </span>
              <b>{moneyText(lineTotal(one.cost, one.quantity))}</b>
            </p>
            <div className="edit">
              <NumberInput
                ariaLabel={`Quantidade de ${one.name} (${one.unit})`}
                step={1}
                decimals={6}
                value={one.quantity}
                onValueChange={quantity => onChange(goods.map(other => (other === one ? { ...one, quantity } : other)))}
              />
              <IconButton
                icon={X}
                label={`Remover ${one.name}`}
                onClick={() => onChange(goods.filter(other => other !== one))}
              />
            </div>
          </li>
        ))}
      </ol>
    </div>
  )
}
