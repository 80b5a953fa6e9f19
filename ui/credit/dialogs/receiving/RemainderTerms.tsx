import { shiftDate } from '../../../../common/dates'
import { Field } from '../../../shell/kit/fields/Field'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { todayLocal } from '../../../shell/words/dates'
import { renewed } from './figures'
import type { RemainderState } from './use-remainder'

const counts = Array.from({ length: 36 }, (_, index) => index + 1)

/** The customer brings a part: when the rest is paid, in how many parts, and what that costs. */
export function RemainderTerms({ left, of: { terms, withInterest, edit } }: { left: number; of: RemainderState }) {
  const { interest, total, each } = renewed(left, terms)
  return (
    <>
      <Head
        above="SALDO RESTANTE"
        title="Levar o restante para as próximas parcelas"
        below={
          withInterest
            ? 'O valor que sobrou é redistribuído e recebe os juros configurados abaixo.'
            : 'O valor que sobrou é redistribuído sem juros, conforme o novo acordo.'
        }
      />
      <div className="fields">
        <Field label="Dividir o restante em">
          <select className="input" value={terms.count} onChange={event => edit({ count: Number(event.target.value) })}>
            {counts.map(count => (
              <option key={count} value={count}>
                {count} parcela(s)
              </option>
            ))}
          </select>
        </Field>
        <Field label="Primeiro novo vencimento" hint="Nenhuma parcela combinada é antecipada.">
          <input
            className="input"
            type="date"
            required
            min={shiftDate(todayLocal(), 1)}
            value={terms.firstDueDate}
            onChange={event => edit({ firstDueDate: event.target.value })}
          />
        </Field>
        {withInterest && (
          <>
            <Field label="Juros sobre o saldo restante (%)">
              <NumberInput
                ariaLabel="Juros sobre o saldo restante"
                decimals={2}
                max={100}
                value={terms.percent}
                onValueChange={percent => edit({ percent })}
              />
            </Field>
            <Field label="Aplicação dos juros">
              <select
                className="input"
                value={terms.mode}
                onChange={event => edit({ mode: event.target.value as typeof terms.mode })}
              >
                <option value="monthly">Por parcela / mês</option>
                <option value="total">Uma vez sobre o restante</option>
              </select>
            </Field>
          </>
        )}
      </div>
      <dl className="bill">
        {withInterest && <Line name="Novos juros">{moneyText(interest)}</Line>}
        <Line name="Novo total parcelado" hint={`aprox. ${moneyText(each)} por parcela`} strong>
          {moneyText(total)}
        </Line>
      </dl>
    </>
  )
}
