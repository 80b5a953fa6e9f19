import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { isServiceType } from '../../../../../common/pricing/catalog-price'
import { addToCart } from '../../../../../ui/pos/cart/add-to-cart'
import { focusSearch } from '../../../../../ui/pos/focus-search'
import { posProduct, stockToSell } from '../../../../../ui/pos/products'
import { pos, usePos } from '../../../../../ui/pos/state'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { offerWith } from './offers'

/** Puts a part into the sale; what goes with it is then offered. */
export function sellPart(product: Fields): void {
  const { question } = pos()
  if (addToCart(posProduct(product)) === true) sold(product)
  else if (pos().question !== question) whenAnswered(product)
}

/** Its size, its length or how many is asked first; then it is in the sale, or it was left. */
function whenAnswered({ id }: Fields): void {
  const stop = usePos.subscribe(({ touchedLine, question, draft }, before) => {
    const line = touchedLine !== before.touchedLine && draft.cart.find(line => line.line_key === touchedLine?.lineKey)
    if (line && line.id === id) {
      stop()
      sold(line)
    } else if (!question) queueMicrotask(() => pos().question || stop())
  })
}

function sold(product: Fields): void {
  // What was looked for stays in sight, and the next key takes its place.
  focusSearch(35, true)
  // What is sold below zero was just told: nothing takes that sentence away.
  const inCart = pos().draft.cart.reduce((sum, { id, quantity }) => sum + (id === product.id ? quantity : 0), 0)
  if (isServiceType(product.product_type) || inCart <= stockToSell(product))
    notify(`${textOf(product.name)} adicionado ao cupom.`)
  offerWith(idOf(product.id))
}
