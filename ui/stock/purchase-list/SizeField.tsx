import type { PurchaseSize } from '../../../main/stock/purchase-list/types'
import { Field } from '../../shell/kit/fields/Field'
import { amountOf } from './view'

/** Which size or colour is meant: each has a stock of its own. */
export const SizeField = ({
  label,
  name,
  variants,
  unit,
  onChange,
}: {
  label: string
  name?: string
  variants: readonly PurchaseSize[]
  unit: string
  onChange?(size: PurchaseSize | undefined): void
}) => (
  <Field label={label}>
    <select
      className="input"
      name={name}
      required
      defaultValue=""
      onChange={event => onChange?.(variants.find(({ id }) => String(id) === event.target.value))}
    >
      <option value="">Selecione a variação</option>
      {variants.map(size => (
        <option key={size.id} value={size.id}>
          {size.name} · atual {amountOf(size.stock, { unit })}
        </option>
      ))}
    </select>
  </Field>
)
