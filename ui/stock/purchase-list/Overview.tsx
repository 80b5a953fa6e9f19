import type { PurchaseListGroup } from '../../../main/stock/purchase-list/types'
import { Head } from '../../shell/kit/figures/Head'
import { Suppliers } from './Suppliers'
import type { Errands } from './use-errands'

/** As long as no item stands in the column. */
export const Overview = ({ groups, errands }: { groups: readonly PurchaseListGroup[]; errands: Errands }) => (
  <section className="aside" aria-label="Item escolhido">
    <Head
      above="REPOSIÇÃO • ESTOQUE • CLOUD"
      title="Lista de compras inteligente"
      below="Marque o que comprou, confira o saldo e dê entrada no estoque por produto ou variação."
    />
    <Suppliers groups={groups} errands={errands} />
  </section>
)
