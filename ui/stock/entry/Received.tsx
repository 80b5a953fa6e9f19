import type { ReceivedStockLine, StockEntryReceipt } from '../../../main/stock/entry/types'
import { Head } from '../../shell/kit/figures/Head'
import { BalanceTable } from './BalanceTable'

/** The stock as it was stored with this delivery. */
export const Received = ({ receipt }: { receipt: StockEntryReceipt<ReceivedStockLine> }) => (
  <section className="work" aria-label="Saldos registrados">
    <Head
      above="ESTOQUE ATUALIZADO"
      title={`${receipt.count} produto(s) recebido(s)`}
      below="Este lançamento foi salvo. Confira abaixo os saldos registrados nesta operação."
    />
    <BalanceTable
      labels={['Saldo anterior', 'Entrada', 'Saldo registrado']}
      rows={receipt.results.map(line => ({
        name: line.productName,
        hint: `Lote ${line.lot_code}`,
        unit: line.unit,
        before: line.previousStock,
        added: line.addedQuantity,
        after: line.newStock,
      }))}
    />
  </section>
)
