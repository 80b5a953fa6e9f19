/*
 * Shows the one chosen item beside the table, with its stock before and after arrival, its
 * supplier and the keys that act on it. Everything shown is read from the row and the loaded
 * groups. A new supplier goes straight to list.change, while removal is handed to the screen,
 * which asks first in a dialog. Closing the panel is choosing id 0.
 */
import { MessageCircle, Trash2, X } from 'lucide-react'
import type { PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { SupplierField } from '../suppliers/SupplierField'
import type { Errands } from './use-errands'
import type { PurchaseList } from './use-purchase-list'
import { amountOf, badgeOf } from './view'

/** One item: what the stock comes to when it arrives, and where it is bought. */
export function ChosenItem({
  item,
  list,
  errands: { busy, write },
  locked,
  onRemove,
}: {
  item: PurchaseListRow
  list: PurchaseList
  errands: Errands
  /**
   * Takes away the remove key and disables the supplier field. Writing to the supplier stays
   * possible, since it changes nothing in the list.
   */
  locked: boolean
  onRemove(): void
}) {
  // Looks for the group by buys_from, not by supplier_id, because an item may have no supplier of
  // its own and still show one from its product record. No match, or no data yet, gives undefined
  // and so no key for writing.
  const supplier = list.data?.groups.find(({ supplier_id }) => supplier_id === item.buys_from)
  // Keys that don't apply become false and are filtered out before Keys gets them. As two ids are
  // possible, onPress treats whatever is not 'remove' as 'write'; a third key would need a branch
  // of its own.
  const keys: (KeyChoice | false)[] = [
    !!supplier?.supplier_phone && {
      id: 'write',
      label: 'Falar com fornecedor',
      icon: MessageCircle,
      title: `Falar com ${supplier.supplier_name} no WhatsApp`,
      disabled: !!busy,
    },
    !locked && { id: 'remove', label: 'Retirar da lista', icon: Trash2, shortcut: 'Delete', disabled: !!busy },
  ]
  return (
    <section className="aside" aria-label="Item escolhido">
      <Head above={badgeOf(item)} title={item.name} below={item.sku || item.barcode || `#${item.id}`}>
        <IconButton icon={X} label="Voltar ao resumo" onClick={() => list.choose(0)} />
      </Head>
      <dl className="bill">
        <Line name="Estoque atual">{amountOf(item.stock, item)}</Line>
        {item.received_quantity > 0 && <Line name="Já recebido">{amountOf(item.received_quantity, item)}</Line>}
        <Line name="Pendente">{amountOf(item.pending_quantity, item)}</Line>
        <Line name="Após receber">
          {item.requires_variant ? 'Escolha o tamanho/cor em Comprei' : <b>{amountOf(item.new_stock, item)}</b>}
        </Line>
        {item.note && <Line name="Observação">{item.note}</Line>}
      </dl>
      <SupplierField
        value={item.supplier_id ?? ''}
        emptyLabel={item.supplier_name ? `Do cadastro: ${item.supplier_name}` : 'Não definido'}
        disabled={locked}
        onChange={supplierId => list.change(item, { supplierId })}
      />
      <Keys
        label="Este item"
        keys={keys.filter(key => key !== false)}
        onPress={id => (id === 'remove' ? onRemove() : supplier && write(supplier))}
      />
    </section>
  )
}
