import { type Fields, idOf } from '../../common/fields'
import type { OrderLine } from '../../common/selling/order-line'
import { foldSearchText } from '../../common/text'
import { productById } from '../catalog/product-rows'
import { deviceRoleState } from '../computer/role'
import { sourceOf } from './list'

const same = (one: string, other: string) => foldSearchText(one) === foldSearchText(other)

/**
 * Which product of this computer a line names, and in which size. The store is published by the Host, with its numbers; an
 * order that was taken by phone has those of the till that took it. Elsewhere a number may stand for other goods: it counts
 * only where that product is called like the line, and else its codes or its name will find it.
 */
export function goodsOfLine(item: Fields, { name, variant_name }: OrderLine, order: Fields) {
  const number = [item.product_local_id, item.local_id, item.product_id].map(idOf).find(Boolean)
  const own = deviceRoleState().isHost && sourceOf(order).order_source === 'site'
  if (own || !number)
    return { productId: number ?? null, ...(own ? { name, variant_name } : split(name, variant_name)) }
  const product = productById(number)
  if (product && same(product.name, name)) return { productId: number, name, variant_name }
  const parts = split(name, variant_name)
  return { productId: product && same(product.name, parts.name) ? number : null, ...parts }
}

/** A till tells the size with the name: "Pizza • Grande". */
function split(name: string, variant_name: string) {
  const [head = '', ...rest] = name.split(' • ')
  return variant_name || !rest.length ? { name, variant_name } : { name: head, variant_name: rest.join(' • ') }
}
