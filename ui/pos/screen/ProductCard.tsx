import { memo, useState } from 'react'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { isMeterProduct, isServiceType, isWeightProduct } from '../../../common/pricing/catalog-price'
import { previewScheduled533 } from '../../../common/pricing/schedule'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatQuantity3 } from '../../shell/words/formats'
import { productImageUrl } from '../../shell/words/products/product-image'
import { addToCart } from '../cart/add-to-cart'
import { pressFromSearch } from '../focus-search'

/** Short enough for a corner of the card. */
const shortCode = (product: Fields): string =>
  [product.scale_code, product.sku, product.barcode].map(textOf).find(code => code && code.length <= 8) ?? ''

export const unitSuffix = (product: Fields): string =>
  isWeightProduct(product) ? '/kg' : isMeterProduct(product) ? '/m' : ''

/** What one of it costs right now; the cheapest of several variants. */
export const shownPrice = (product: Fields): string =>
  moneyText(previewScheduled533(product, numberOf(product.variant_price_from) || product.price))

export function Photo({ product }: { product: Fields }) {
  const [broken, setBroken] = useState('')
  const source = productImageUrl(textOf(product.image_path), product)
  if (source && source !== broken)
    return <img className="photo" src={source} alt="" decoding="async" onError={() => setBroken(source)} />
  return <span className="photo">{textOf(product.name).slice(0, 2)}</span>
}

type CardProps = {
  product: Fields
  /** How many are in the sale. */
  inCart: number
  /** Enter sells it. */
  selected: boolean
  soldOut: boolean
  /** A price list: the code first, no picture. */
  listed: boolean
  withPhoto: boolean
  withCode: boolean
}

export const ProductCard = memo(function ProductCard(card: CardProps) {
  const { product, inCart, selected, listed } = card
  const code = card.withCode ? shortCode(product) : ''
  const price = shownPrice(product)
  const suffix = unitSuffix(product)
  return (
    <button
      type="button"
      className={card.withPhoto || listed ? 'product' : 'product plain'}
      aria-current={selected ? 'step' : undefined}
      aria-disabled={(card.soldOut && !isServiceType(product.product_type)) || undefined}
      onMouseDown={pressFromSearch}
      onClick={() => addToCart(product)}
    >
      {listed ? <small>{code}</small> : card.withPhoto && <Photo product={product} />}
      <span className="name">{textOf(product.name)}</span>
      <span className="price">
        {listed ? price : <b>{price}</b>}
        {suffix && <small>{suffix}</small>}
        {!listed && (inCart > 0 ? <span className="tag">{formatQuantity3(inCart)}</span> : <small>{code}</small>)}
      </span>
    </button>
  )
})
