import type { StockEntryPreview } from '../../../main/stock/entry/types'
import { numberText } from '../../shell/kit/fields/number-text'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { BalanceTable } from './BalanceTable'

/** What the stock will be once the delivery is confirmed. */
export const Review = ({ preview, refusal }: { preview: StockEntryPreview; refusal: string }) => (
  <section className="work" aria-label="Conferência">
    <Head
      above="2 DE 2 · CONFERÊNCIA"
      title="Confira o estoque antes de receber"
      below="A quantidade recebida será somada uma única vez. Cada variação tem seu próprio saldo."
    />
    <Notice type="error">{refusal}</Notice>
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
)
