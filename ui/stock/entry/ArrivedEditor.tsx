/*
 * Edits one line of the delivery and shows at once what the stock would become. The line comes
 * from above and goes back whole through onChange; only whether the details are unfolded is kept
 * here. A product with a box gets two counts, closed boxes and loose units, and quantityOf gives
 * the one quantity that is added to the stock.
 */
import { X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { decimals } from '../../../common/pricing/rounding'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { numberText } from '../../shell/kit/fields/number-text'
import { formatDate } from '../../shell/words/dates'
import { DeliveryFields } from './DeliveryFields'
import { type ArrivedLine, quantityOf, supplierOf } from './draft'

/** The open line: how much of it arrived, at what cost, and in which lot. */
export function ArrivedEditor({
  line,
  onChange,
  onRemove,
}: {
  line: ArrivedLine
  /**
   * Takes the full line, not just the change: the fields that were left alone must come along.
   */
  onChange(line: ArrivedLine): void
  /**
   * A click by keyboard has detail 0 and a first mouse click 1, so both remove the line; the
   * second click of a double one has 2 and is ignored.
   */
  onRemove(): void
}) {
  // Starts folded for each line, since the roll mounts a new editor when another line is opened.
  const [details, showDetails] = useState(false)
  const { box, unit, stock } = line
  // Builds on the line of this render: of two calls in one event the second would undo the first,
  // so related changes belong in one call.
  const set = (change: Partial<ArrivedLine>) => onChange({ ...line, ...change })
  const amount = (quantity: number) => `${numberText(quantity, 6)} ${unit}`
  // With a box the loose count may be 0, as closed boxes alone can make up the quantity; without
  // one its minimum is 0.001. The new balance is rounded to 6 places, which keeps 0.1 + 0.2 at
  // 0.3.
  const quantity = quantityOf(line)
  // Parts without a value are falsy and dropped before joining; the lot is trimmed first, so that
  // blanks alone leave no bare "lote".
  const about = [
    supplierOf(line),
    line.purchaseDate && `compra ${formatDate(line.purchaseDate)}`,
    line.lotCode.trim() && `lote ${line.lotCode.trim()}`,
    line.expirationDate && `validade ${formatDate(line.expirationDate)}`,
  ]
  return (
    <div className="arrived">
      <div className="fields">
        {box && (
          <Field label={`${box.unit} fechadas`}>
            <NumberInput
              ariaLabel={`${box.unit} fechadas`}
              step={1}
              decimals={0}
              value={line.boxes}
              onValueChange={boxes => set({ boxes })}
            />
          </Field>
        )}
        <Field label={box ? `${unit} avulsos` : `Quantidade recebida (${unit})`}>
          <NumberInput
            ariaLabel={box ? `${unit} avulsos` : `Quantidade recebida (${unit})`}
            step={1}
            min={box ? 0 : 0.001}
            value={line.loose}
            onValueChange={loose => set({ loose })}
          />
        </Field>
        <Field label={box ? `Custo por ${unit}` : 'Custo unit.'}>
          <MoneyInput
            ariaLabel={box ? `Custo por ${unit}` : 'Custo unit.'}
            decimals={4}
            title="Até 4 casas decimais. Ex.: 2,5266."
            value={line.unitCost}
            onValueChange={unitCost => set({ unitCost: unitCost ?? 0 })}
          />
        </Field>
      </div>
      <dl>
        <Balance name="Quantidade atual">{amount(stock)}</Balance>
        <Balance name="Adicionar">+ {amount(quantity)}</Balance>
        <Balance name="Nova quantidade">
          <b>{amount(decimals(stock + quantity, 6))}</b>
        </Balance>
      </dl>
      <p>
        <Button look="ghost" aria-expanded={details} onClick={() => showDetails(!details)}>
          <span className="two">
            {details ? 'Ocultar detalhes' : 'Fornecedor, lote e validade'}
            <small>{about.filter(Boolean).join(' • ')}</small>
          </span>
        </Button>
        <IconButton
          icon={X}
          label={`Retirar ${line.name} da entrada`}
          // The second click of a double one would meet the next line.
          onClick={event => event.detail < 2 && onRemove()}
        />
      </p>
      {details && (
        <DeliveryFields
          of={line}
          onChange={onChange}
          labels={{ purchase: 'Data da compra', newSupplier: 'Cadastrar fornecedor na hora', lot: 'Ex.: NF123-L1' }}
        >
          <Field label="Obs.">
            <input
              className="input"
              maxLength={500}
              autoComplete="off"
              placeholder="Nota, compra, conferência"
              value={line.notes}
              onChange={event => set({ notes: event.target.value })}
            />
          </Field>
        </DeliveryFields>
      )}
    </div>
  )
}

const Balance = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children}</dd>
  </div>
)
