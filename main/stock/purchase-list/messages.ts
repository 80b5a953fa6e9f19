/*
 * Turns items of the purchase list into WhatsApp messages, either for one supplier or for the shop
 * itself. The supplier's message uses the grouped list, which follows the stock first; the shop's
 * reads the chosen rows directly and leaves the list as it is. Both refuse to open a conversation
 * about nothing.
 */
import { digitsOf } from '../../../common/text'
import { openContactWhatsApp } from '../../customers/contact'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { companyWhatsappStoreName } from '../../whatsapp/store-name'
import { listed } from './automatic'
import { itemIds } from './edit'
import { purchaseListData } from './list'
import { amountText } from './paper'

const itemLine = (name: string, quantity: number, unit: string) => `• ${name}: ${amountText(quantity, unit)}`

/** Writes to a supplier what the shop wants from him. */
export function writeToSupplier({ supplierId }: { supplierId?: number | string | null }): Promise<{ ok: true }> {
  // Null, undefined and an empty text all mean the group without a supplier.
  const wanted = String(supplierId ?? '')
  const group = purchaseListData().groups.find(({ supplier_id }) => String(supplier_id ?? '') === wanted)
  if (!group) throw new Error('Fornecedor sem itens na lista.')
  // A phone entry without a single digit is as good as none.
  if (!digitsOf(group.supplier_phone))
    throw new Error('Cadastre o telefone/WhatsApp deste fornecedor para iniciar a conversa.')
  const message = [
    `Olá! Segue a lista de reposição — ${companyWhatsappStoreName()}:`,
    '',
    ...group.items.map(({ name, pending_quantity, unit }) => itemLine(name, pending_quantity, unit)),
    '',
    'Gerado pelo QuorvoOnline.',
  ].join('\n')
  return openContactWhatsApp({ phone: group.supplier_phone, message })
}

/** Sends what was chosen to the shop's own number: whoever goes shopping has it on the phone. */
export function writeToShop({ listIds }: { listIds: readonly number[] }): Promise<{ ok: true }> {
  // The name comes without a separator when there is no size, since concat_ws skips NULL. The unit
  // is written as the product has it, so "kg" stays in small letters here.
  const items = statement<{ name: string; unit: string; quantity: number }>(
    state.db,
    `SELECT concat_ws(' • ', products.name, size.name) AS name, COALESCE(NULLIF(products.unit, ''), 'UN') AS unit,
       max(0, requested_quantity - received_quantity) AS quantity
     FROM purchase_list_items item CROSS JOIN products ON products.id = item.product_id
       LEFT JOIN product_variants size ON size.id = item.variant_id
     WHERE item.id IN (SELECT value FROM json_each(?)) AND item.${listed}
     ORDER BY products.natural_sort_key, item.id`,
  ).all(JSON.stringify(itemIds(listIds)))
  // Chosen items that have left the list drop out silently; only when none remain is it an error.
  if (!items.length) throw new Error('Selecione itens abertos da lista de compras.')
  const shop = companyWhatsappStoreName('Minha loja').slice(0, 120).trim()
  const message = [
    `Lista de compras — ${shop}`,
    '',
    ...items.map(({ name, quantity, unit }) => itemLine(name, quantity, unit)),
    '',
    'Gerado automaticamente pelo estoque mínimo no QuorvoOnline.',
  ].join('\n')
  // The first of these settings that is filled in wins.
  const phone = (['company_whatsapp', 'company_phone', 'phone'] as const).map(key => getSetting(key)).find(Boolean)
  return openContactWhatsApp({ phone, message })
}
