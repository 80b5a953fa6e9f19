/*
 * Shows the cash side of a review: how the expected amount comes about, what the employee
 * reported, and what the reviewer counts now. The counted amount is controlled by the parent, so
 * typing goes up through the callback and comes back as a prop, from which the difference is
 * worked out on each render. That calculation is exported too, so that the outcome shown beside it
 * can rest on the same figure.
 */
import { roundCurrency, toCents } from '../../../common/money'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput, type TypedAmount } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { refusalOf } from '../form/MoneyField'
import { cashDifferenceVerdict } from './state'

/**
 * Change and withdrawals are held as positive amounts here; the minus sign is written by the line
 * that shows them.
 */
export type DrawerFigures = {
  openingAmount?: number
  cashReceived?: number
  cashChange?: number
  cashSupplies?: number
  cashWithdrawals?: number
}

/** How the expected cash comes about, line by line. */
export function DrawerEquation({ of: figures, expected }: { of: DrawerFigures; expected: number }) {
  // The total is the figure the caller passes and is not added up here, so both must come from the
  // same closing. With 100 at the start, 50 received, 10 of change, 20 supplied and 30 withdrawn,
  // the caller should pass 130.
  return (
    <dl className="bill">
      <Line name="Fundo inicial">{moneyText(figures.openingAmount)}</Line>
      <Line name="Dinheiro recebido">+ {moneyText(figures.cashReceived)}</Line>
      <Line name="Troco">− {moneyText(figures.cashChange)}</Line>
      <Line name="Suprimentos">+ {moneyText(figures.cashSupplies)}</Line>
      <Line name="Sangrias">− {moneyText(figures.cashWithdrawals)}</Line>
      <Line name="DEVE TER" strong>
        = {moneyText(expected)}
      </Line>
    </dl>
  )
}

/**
 * Takes a difference as found minus expected, so a negative number means missing money. Swapping
 * the operands would turn a shortage into a surplus.
 */
export function Verdict({ of: difference }: { of: number }) {
  const { label, tone } = cashDifferenceVerdict(difference)
  return <Tag type={tone}>{label}</Tag>
}

export type CashCheckProps = {
  informed: number
  expected: number
  /** Null while nothing is typed. */
  real: TypedAmount
  /**
   * Receives null when the field is emptied, which must be kept apart from a typed 0, a drawer
   * that was counted and found empty.
   */
  onReal(amount: TypedAmount): void
  label: string
  ariaLabel: string
}

/** Nothing can be said of a drawer that nobody has counted. */
export const differenceOf = (real: TypedAmount, expected: number): number | null =>
  real === null ? null : roundCurrency(real - expected)

/** What was counted, what really was there, and what that means. */
export function CashCheck({ informed, expected, real, onReal, label, ariaLabel }: CashCheckProps) {
  // With 100 expected and 98 counted this is -2, shown as a shortage. While it is null, a dash
  // stands in place of the amount and no verdict is drawn.
  const difference = differenceOf(real, expected)
  return (
    <>
      <dl className="bill">
        <Line name="FUNCIONÁRIO INFORMOU" hint={<Verdict of={informed - expected} />} strong>
          {moneyText(informed)}
        </Line>
      </dl>
      <Field label={label}>
        <MoneyInput
          ariaLabel={ariaLabel}
          large
          autoFocus
          refusal={refusalOf(real, 'Informe o dinheiro que realmente havia na gaveta.')}
          value={real}
          onValueChange={onReal}
        />
      </Field>
      <dl className="bill">
        <Line name="RESULTADO REAL" hint={difference !== null && <Verdict of={difference} />} strong>
          {difference === null ? '—' : moneyText(difference)}
        </Line>
      </dl>
      {real !== null && toCents(real) !== toCents(informed) && (
        <small className="quiet">
          O valor real foi corrigido. O valor originalmente informado pelo funcionário será preservado no histórico de
          auditoria.
        </small>
      )}
    </>
  )
}
