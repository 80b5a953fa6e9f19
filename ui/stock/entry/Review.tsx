import { roundCurrency } from '../../../common/money'
import type { StockEntryPreview } from '../../../main/stock/entry/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { BalanceTable } from './BalanceTable'
import { costOf, supplierOf, totalCost } from './draft'
import type { StockEntry } from './use-stock-entry'

/** What the stock will be. Beside it what each supplier's invoice should come to. */
export function Review({ entry, preview }: { entry: StockEntry; preview: StockEntryPreview }) {
  const { lines, failure } = entry
  const suppliers = new Map<string, { count: number; cost: number }>()
  for (const line of lines) {
    const known = suppliers.get(supplierOf(line)) ?? { count: 0, cost: 0 }
    suppliers.set(supplierOf(line), { count: known.count + 1, cost: roundCurrency(known.cost + costOf(line)) })
  }
  return (
    <>
      <section className="work" aria-label="Conferência">
        <Head
          above="2 DE 2 · CONFERÊNCIA"
          title="Confira o estoque antes de receber"
          below="A quantidade recebida será somada uma única vez. Cada variação tem seu próprio saldo."
        />
        <Notice type="error">{failure.of === 'confirm' && failure.message}</Notice>
        <BalanceTable
          labels={['Quantidade atual', 'Adicionar', 'Nova quantidade']}
          rows={preview.rows.map(row => ({
            name: row.variantName ? `${row.name} • ${row.variantName}` : row.name,
            hint:
              row.variantName &&
              `Total do produto, com todas as variações desta entrada: ${numberText(row.productCurrentStock, 6)} → ${numberText(row.productNewStock, 6)}`,
            unit: row.unit,
            before: row.currentStock,
            added: row.quantity,
            after: row.newStock,
          }))}
        />
      </section>
      <section className="aside" aria-label="Valores">
        <dl className="bill">
          {[...suppliers].map(([name, { count, cost }]) => (
            <Line key={name} name={name} hint={`${count} item(ns)`}>
              {moneyText(cost)}
            </Line>
          ))}
        </dl>
        <small className="quiet">
          Se houver uma venda ou outra movimentação durante a conferência, os saldos serão conferidos novamente antes de
          gravar.
        </small>
        <div className="agree">
          <p>
            <small>Custo estimado</small>
            <b>{moneyText(totalCost(lines))}</b>
          </p>
        </div>
      </section>
    </>
  )
}
