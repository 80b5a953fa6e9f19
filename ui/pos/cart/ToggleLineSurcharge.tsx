import { numberOf, positive } from '../../../common/fields'
import { currency } from '../../../common/money'
import { surchargeConfig } from '../../../common/pricing/surcharge'
import type { CartLine } from '../../../common/selling/sale'
import { formatQuantity3 } from '../../shell/words/formats'

/** The surcharge that a product may have at the till ("gelada"), put on or taken off one line. */
export function ToggleLineSurcharge({
  line,
  onToggle,
  disabled = false,
}: {
  line: CartLine
  onToggle(key: string): void
  disabled?: boolean
}) {
  const { enabled, percent } = surchargeConfig(line)
  const applied = Boolean(line.product_surcharge_applied)
  if (!enabled && !applied) return null
  const base = numberOf(line.surcharge_base_unit_price ?? line.price)
  return (
    <div className="line-surcharge">
      <button
        type="button"
        className="btn"
        aria-pressed={applied}
        disabled={disabled}
        onClick={() => onToggle(line.line_key || String(line.id))}
      >
        {applied ? 'Remover' : 'Aplicar'} +{formatQuantity3(applied ? line.product_surcharge_percent : percent)}%
      </button>
      <small className="quiet">
        {applied
          ? `Acréscimo: ${currency(positive((line.price - base) * line.quantity))}`
          : 'Opcional • configurado no produto'}
      </small>
    </div>
  )
}
