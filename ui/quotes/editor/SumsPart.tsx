import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Line } from '../../shell/kit/figures/Line'
import { type QuoteDraft, quoteValidityDays, quoteValidUntil } from '../../shell/words/sale/quotes'
import { quoteSums } from './sums'
import type { Edit } from './use-editing'

const usualTerms = [3, 7, 10, 15, 30, 45, 60, 90]

/** For how long the offer stands, what is taken off or added, and what it all comes to. */
export function SumsPart({ draft, edit }: { draft: QuoteDraft; edit(change: Edit): void }) {
  const { discountType, discountValue, additional, validUntil } = draft
  const sums = quoteSums(draft)
  const validFor = (days: unknown) => edit({ validUntil: quoteValidUntil(days) })
  const discount = {
    value: discountValue,
    onValueChange: (value: number | null) => edit({ discountValue: value ?? 0 }),
  }
  return (
    <section className="aside" aria-label="Condições e valor da proposta">
      <Field label="Validade da proposta">
        <input
          className="input"
          type="date"
          aria-label="Data final da validade"
          value={validUntil}
          onChange={event => edit({ validUntil: event.target.value })}
        />
      </Field>
      <div className="quote-pair">
        <Field label="Dias">
          <NumberInput
            ariaLabel="Dias"
            decimals={0}
            min={1}
            max={3650}
            value={quoteValidityDays(validUntil)}
            onValueChange={validFor}
          />
        </Field>
        <Field label="Prazo rápido">
          <select className="input" value="" onChange={event => validFor(event.target.value)}>
            <option value="" hidden>
              Escolher
            </option>
            {usualTerms.map(days => (
              <option key={days} value={days}>
                {days} dias
              </option>
            ))}
          </select>
        </Field>
        <Field label="Tipo de desconto">
          <select
            className="input"
            value={discountType}
            onChange={event => edit({ discountType: event.target.value as QuoteDraft['discountType'] })}
          >
            <option value="fixed">Valor em reais</option>
            <option value="percent">Percentual</option>
          </select>
        </Field>
        {discountType === 'percent' ? (
          <Field label="Desconto (%)">
            <NumberInput ariaLabel="Desconto (%)" decimals={2} max={100} {...discount} />
          </Field>
        ) : (
          <Field label="Desconto (R$)">
            <MoneyInput ariaLabel="Desconto (R$)" {...discount} />
          </Field>
        )}
      </div>
      <Field label="Acréscimo / frete">
        <MoneyInput
          ariaLabel="Acréscimo / frete"
          value={additional}
          onValueChange={value => edit({ additional: value ?? 0 })}
        />
      </Field>
      <dl className="bill">
        <Line name="Preço de tabela">{moneyText(sums.listSubtotal)}</Line>
        <Line name="Subtotal negociado">{moneyText(sums.subtotal)}</Line>
        <Line name="Desconto">− {moneyText(sums.discount)}</Line>
        {sums.additional > 0 && <Line name="Acréscimo / frete">{moneyText(sums.additional)}</Line>}
        {sums.saving > 0.009 && <Line name="Economia total para o cliente">{moneyText(sums.saving)}</Line>}
      </dl>
    </section>
  )
}
