import { MessageCircle } from 'lucide-react'
import type { PurchaseListGroup } from '../../../main/stock/purchase-list/types'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Head } from '../../shell/kit/figures/Head'
import type { Errands } from './use-errands'
import { countText } from './view'

/** As long as no item stands in the column: from whom to buy, each with his part. */
export function Overview({
  groups,
  errands: { busy, write },
}: {
  groups: readonly PurchaseListGroup[]
  errands: Errands
}) {
  const suppliers = groups.filter(({ supplier_id }) => supplier_id !== null)
  return (
    <section className="aside" aria-label="Item escolhido">
      <Head
        above="REPOSIÇÃO • ESTOQUE • CLOUD"
        title="Lista de compras inteligente"
        below="Marque o que comprou, confira o saldo e dê entrada no estoque por produto ou variação."
      />
      {suppliers.length > 0 && <small className="quiet">Falar com fornecedor</small>}
      <fieldset className="menu" aria-label="Falar com fornecedor">
        {suppliers.map(group => {
          const { supplier_id, supplier_name, supplier_phone, items } = group
          return (
            <MenuEntry
              key={supplier_id ?? 'none'}
              icon={MessageCircle}
              small={`${countText(items)}${supplier_phone ? '' : ' • sem telefone'}`}
              disabled={!!busy || !supplier_phone}
              title={`Falar com ${supplier_name} no WhatsApp`}
              onClick={() => write(group)}
            >
              {supplier_name}
            </MenuEntry>
          )
        })}
      </fieldset>
    </section>
  )
}
