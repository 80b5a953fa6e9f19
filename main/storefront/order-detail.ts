import type { Fields } from '../../common/fields'

/** An order of the shop's site as the sales screen shows it, from what is known of it here. */
export function onlineOrderDetail(_orderNumber: string): { sale: Fields; items: Fields[]; online: true } {
  // TODO(storefront): there are no online orders yet.
  throw new Error('Pedido online não encontrado no cache.')
}
