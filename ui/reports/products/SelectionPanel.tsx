import './products.css'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { PeriodFields } from '../frame/PeriodFields'
import { setSelection, useReports } from '../store'
import { Chosen } from './Chosen'
import { Filters } from './Filters'
import { Picker } from './Picker'
import { openProductReport } from './run-product-report'
import { useGoods } from './use-goods'

/** What a report about products is put together from. It fills the dialog while somebody chooses. */
export function ReportSelectionPanel() {
  const type = useReports(state => state.open?.type ?? '')
  const busy = useReports(state => state.running || state.refreshing)
  const { goods, loading, names } = useGoods()
  const inventory = type === 'inventory_balance'
  return (
    <div className="goods-selection">
      <Head
        above="SELEÇÃO DO RELATÓRIO"
        title={
          inventory ? 'Monte o balanço por categoria ou produto.' : 'Selecione clicando. O resultado atualiza sozinho.'
        }
        below={<span role="status">{busy ? 'Atualizando resultado...' : 'Atualização automática ativa'}</span>}
      >
        <GroupingButton type={type} />
      </Head>
      {!inventory && <PeriodFields />}
      <Filters goods={goods} inventory={inventory} />
      <Chosen names={names} />
      <Picker key={type} first={type === 'suppliers_sold' ? 'suppliers' : 'products'} goods={goods} loading={loading} />
    </div>
  )
}

const nextGrouping: Record<string, [next: string, words: string]> = {
  product: ['category', 'Agrupar por categoria'],
  category: ['subcategory', 'Agrupar por subcategoria'],
}

/** The grouping that is asked for most, one press away. */
function GroupingButton({ type }: { type: string }) {
  const groupBy = useReports(state => state.selection.groupBy)
  if (type === 'inventory_balance') {
    const [next, words] = nextGrouping[groupBy] ?? ['product', 'Detalhar por produto']
    return <Button onClick={() => setSelection({ groupBy: next, page: 1 })}>{words}</Button>
  }
  const bySupplier = type === 'suppliers_sold'
  return (
    <Button
      onClick={() =>
        bySupplier
          ? openProductReport('products_sold_advanced', 'Produtos vendidos')
          : openProductReport('suppliers_sold', 'Produtos vendidos por fornecedor')
      }
    >
      {bySupplier ? 'Agrupar por produto' : 'Agrupar por fornecedor'}
    </Button>
  )
}
