/*
 * Shows one vendor's sales for a period in a wide dialog: four totals on top and a table with one
 * row per sale below. The vendor and the period arrive as props and together form the request,
 * whose answer carries both the summary and the rows. The dialog only reads, and it leaves closing
 * to the caller through onClose.
 */
import { currency } from '../../../../common/money'
import type { PayloadOf } from '../../../../main/program/channels'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Loading } from '../../../shell/kit/lists/Loading'
import { Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'
import { moment } from '../people/moment'
import type { Vendor } from './vendor'

/** Every sale that somebody is credited with in the period. */
export function VendorSales({
  vendor,
  period,
  onClose,
}: {
  vendor: Vendor
  /**
   * Typed as the request's own payload minus the vendor, so a required field added to that payload
   * must also be supplied by the caller before this compiles.
   */
  period: Omit<PayloadOf<'vendors:sales'>, 'vendorId'>
  onClose(): void
}) {
  // By its type the period has no vendorId, so spreading it last does not replace the one taken
  // from the vendor.
  const sales = useRequest('vendors:sales', { vendorId: vendor.id, ...period })
  // Without data both names are undefined and neither figures nor table are drawn. The loading
  // text needs a missing summary too, so a summary already present stays visible during a busy
  // request.
  const { summary, rows } = sales.data ?? {}
  return (
    <Dialog
      title={`Detalhes do vendedor • ${vendor.name}`}
      extraWide
      onClose={onClose}
      actions={<Button onClick={onClose}>Fechar</Button>}
    >
      <Notice of={sales} />
      {sales.busy && !summary && <Loading title="Carregando vendas indicadas..." />}
      {summary && (
        <>
          <div className="figures">
            {[
              ['Vendas', summary.sale_count],
              ['Total vendido', currency(summary.total_sales)],
              ['Lucro bruto', currency(summary.total_profit)],
              ['Comissão', currency(summary.commission_due)],
            ].map(([name, figure]) => (
              <div key={name}>
                {name}
                <b>{figure}</b>
              </div>
            ))}
          </div>
          <Table
            rows={rows}
            rowKey={({ id }) => id}
            columns={[
              { key: 'at', label: 'Data', cell: sale => moment(sale.created_at) },
              { key: 'number', label: 'Venda', cell: sale => sale.number },
              { key: 'customer', label: 'Cliente', cell: sale => sale.customer_name || 'Consumidor final' },
              { key: 'total', label: 'Total', number: true, cell: sale => moneyText(sale.total) },
              { key: 'profit', label: 'Lucro', number: true, cell: sale => moneyText(sale.net_profit) },
              { key: 'commission', label: 'Comissão', number: true, cell: sale => moneyText(sale.commission_due) },
            ]}
          />
        </>
      )}
    </Dialog>
  )
}
