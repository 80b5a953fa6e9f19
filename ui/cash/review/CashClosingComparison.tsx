/*
 * Lets a reviewer compare each non-cash way of paying with what was expected, and correct what was
 * found. The rows come from the closing, and only typed corrections are kept in state; every shown
 * amount is derived from both. The amounts leave through named inputs of the surrounding form,
 * along with a divergence flag that the submit step reads. The same flag is also told to the
 * parent through a callback, so the outcome can change before anything is sent.
 */
import { useEffect, useMemo, useState } from 'react'
import { currency, roundCurrency, toCents } from '../../../common/money'
import type { CashSessionSummary } from '../../../common/selling/cash'
import type { HostCashDetails } from '../../../common/selling/cash-host'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { type CashMethodGroup, type CashMethodRow, cashMethodReconciliationRows } from '../session/reconciliation'

/** What was checked, by form field. */
type Checked = Record<string, number>

/** Where a line begins: at an earlier review, at what was noted at the close, or at what should be there. */
const startOf = ({ verified, reported, expected }: CashMethodRow) => verified ?? reported ?? expected

/** The amount that stands for a line: typed, or the sum of the lines under it. */
export function checkedAmount(row: CashMethodGroup, checked: Checked): number {
  // A line without children is the only place where typing counts. A typed 0 is kept, since only a
  // missing entry falls back to the start of the line.
  if (!row.children) return checked[row.field] ?? startOf(row)
  // The adjustment belongs to the group and to none of its children, so it is added once, on top
  // of their sum. Children of 10.10 and 20.20 with an adjustment of 5 give 35.30; rounding removes
  // the residue of adding decimals.
  return roundCurrency(
    row.children.reduce((sum, child) => sum + checkedAmount(child, checked), 0) + (row.adjustment ?? 0),
  )
}

/**
 * Children are tested as well as their group, because errors can cancel out: one child 5 over and
 * another 5 short leave the group in balance, yet both diverge. The limit of half a cent ignores
 * floating point residue but catches a single cent.
 */
export const methodsDiverge = (rows: readonly CashMethodGroup[], checked: Checked): boolean =>
  rows
    .flatMap(row => [row, ...(row.children ?? [])])
    .some(row => Math.abs(checkedAmount(row, checked) - row.expected) >= 0.005)

/** Every way of paying but the cash, as expected and as it was found. Give it a `key` per closing. */
export function CashClosingComparison({
  details,
  onDivergence,
}: {
  details: CashSessionSummary | HostCashDetails
  /**
   * Called after the first render and again whenever the answer flips. A new function passed in
   * between is not called by itself.
   */
  onDivergence(diverges: boolean): void
}) {
  // Rebuilt only when the details object changes, not on each typed amount.
  const rows = useMemo(() => cashMethodReconciliationRows(details), [details])
  // Holds nothing but edited lines, by field name. It outlives a change of details, so without a
  // new key the corrections of one closing would be applied to the next.
  const [checked, setChecked] = useState<Checked>({})
  const diverges = methodsDiverge(rows, checked)
  // biome-ignore lint/correctness/useExhaustiveDependencies: told when it changes, not whenever the listener does.
  useEffect(() => onDivergence(diverges), [diverges])
  // Affects the heading of the reported column only: in this mode the figures are presented as
  // recorded at the close, not as stated by the employee.
  const automatic = details.closingMethods?.reconciliationMode === 'automatic_non_cash'

  // Draws groups and children alike. A group shows its sum as text and sends it through a hidden
  // input, so it cannot be typed over and contradict its children.
  const line = (row: CashMethodGroup, child = false) => {
    const amount = checkedAmount(row, checked)
    // The sign is judged in whole cents, so the tag does not react to decimal residue. With 10
    // expected and 9.99 found it is -1, which reads as missing.
    const cents = toCents(amount - row.expected)
    return (
      <tr key={row.field} className={child ? 'cash-child' : undefined}>
        <th scope="row">{row.label}</th>
        <td className="n">{moneyText(row.expected)}</td>
        <td className="n">{row.reported === null ? 'Não informado' : moneyText(row.reported)}</td>
        <td>
          {row.children ? (
            <>
              <input type="hidden" name={row.field} value={amount} />
              <b>{moneyText(amount)}</b>
            </>
          ) : (
            <MoneyInput
              name={row.field}
              ariaLabel={`Conferido: ${row.label}`}
              value={amount}
              // Emptied, the line stands where it began: nobody found a 0.
              onValueChange={value => setChecked(before => ({ ...before, [row.field]: value ?? startOf(row) }))}
            />
          )}
        </td>
        <td className="n">
          <Tag type={cents < 0 ? 'error' : cents > 0 ? 'warning' : 'success'}>
            {cents < 0 ? 'Falta' : cents > 0 ? 'Sobra' : 'Conferido'} {currency(cents / 100)}
          </Tag>
        </td>
      </tr>
    )
  }

  return (
    <section className="cash-comparison">
      <Head
        above="CONFERÊNCIA POR FORMA DE PAGAMENTO"
        title="Compare os valores e identifique cada diferença"
        below="O fechamento original do funcionário é preservado. Fiado representa dívida gerada, não dinheiro recebido. Valores esperados consideram sangrias e suprimentos."
      />
      <input type="hidden" name="methodDivergence" value={diverges ? '1' : '0'} />
      <table className="table">
        <thead>
          <tr>
            <th scope="col">Forma</th>
            <th scope="col" className="n">
              Esperado
            </th>
            <th scope="col" className="n">
              {automatic ? 'Registrado no fechamento' : 'Funcionário informou'}
            </th>
            <th scope="col">Conferido pelo Host / admin</th>
            <th scope="col" className="n">
              Diferença
            </th>
          </tr>
        </thead>
        <tbody>{rows.flatMap(row => [line(row), ...(row.children ?? []).map(child => line(child, true))])}</tbody>
      </table>
      {rows.map(
        row =>
          !!row.adjustment && (
            <p key={row.field}>
              <small className="quiet">
                Movimentos em Outros: {currency(row.adjustment)}. O movimento original não identifica uma forma
                específica.
              </small>
            </p>
          ),
      )}
    </section>
  )
}
