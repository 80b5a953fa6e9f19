import { MessageCircle } from 'lucide-react'
import { useNavigate } from 'react-router'
import type { PurchaseListGroup } from '../../../main/stock/purchase-list/types'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { useScreenOpen } from '../../shell/layout/shell'
import type { Errands } from './use-errands'
import { countText } from './view'

/** From whom to buy, each with his part of the list. */
export function Suppliers({
  groups,
  errands: { busy, write },
}: {
  groups: readonly PurchaseListGroup[]
  errands: Errands
}) {
  const navigate = useNavigate()
  const canComplete = useScreenOpen('/fornecedores')
  const suppliers = groups.filter(({ supplier_id }) => supplier_id !== null)
  if (!suppliers.length) return null
  return (
    <>
      <small className="quiet">Falar com fornecedor</small>
      <fieldset className="menu" aria-label="Falar com fornecedor">
        {suppliers.map(group => {
          const { supplier_id, supplier_name, supplier_phone, items } = group
          return (
            <MenuEntry
              key={supplier_id}
              icon={MessageCircle}
              small={`${countText(items)}${supplier_phone ? '' : ' • sem telefone'}`}
              disabled={!!busy || !(supplier_phone || canComplete)}
              title={
                supplier_phone ? `Falar com ${supplier_name} no WhatsApp` : `Informar o telefone de ${supplier_name}`
              }
              onClick={() => (supplier_phone ? write(group) : navigate(`/fornecedores?detail=${supplier_id}`))}
            >
              {supplier_name}
            </MenuEntry>
          )
        })}
      </fieldset>
    </>
  )
}
