import { textOf } from '../../../../common/fields'
import type { GoodsOption } from '../../goods/options'
import { type InvoiceReviewItem, productOf, sizesOf } from './line'
import { packageQuestion } from './packages'

/** What somebody has to say before a line can enter. */
export type Question = 'gone' | 'similar' | 'size' | ReturnType<typeof packageQuestion>

/** The first thing that is missing; nothing for a line that can enter, or stays out. */
export function questionOf(line: InvoiceReviewItem, updateStock: boolean): Question {
  if (!line.enabled) return ''
  if (line.isGone) return 'gone'
  if (isSimilar(line)) return 'similar'
  return packageQuestion(line) || (updateStock && line.updateStock && isSizeOpen(line) ? 'size' : '')
}

/** The catalog has something that may be the same. Twice the same product is hard to mend later. */
const isSimilar = ({ item, goods, newProduct }: InvoiceReviewItem): boolean =>
  !goods && !newProduct && item.suggestionReason === 'similar_product' && !!item.suggestedProductId

/** Stock lies in a size, and there are several. */
const isSizeOpen = (line: InvoiceReviewItem): boolean =>
  line.goods?.variantId === 0 && !namesSize(line) && (line.newFashionVariant || sizesOf(line.goods.product).length > 1)

/** Size or colour are written down: the import finds that place in the grid, or makes it. */
const namesSize = ({ fashionSize, fashionColor }: InvoiceReviewItem): boolean =>
  textOf(fashionSize + fashionColor) !== ''

/** Other goods. What was said about selling the former ones says nothing about these. */
export function withGoods(line: InvoiceReviewItem, goods: GoodsOption): InvoiceReviewItem {
  const isSame = productOf(line)?.id === goods.product.id
  return {
    ...line,
    ...(!isSame && noPrices),
    goods,
    newProduct: false,
    isGone: false,
    newFashionVariant: false,
    fashionSize: '',
    fashionColor: '',
  }
}

/** Goods of their own, with the data of the invoice. */
export const asNewProduct = (line: InvoiceReviewItem): InvoiceReviewItem => ({
  ...line,
  ...noPrices,
  goods: null,
  newProduct: true,
  isGone: false,
  newFashionVariant: false,
})

const noPrices = {
  salePrice: null,
  salePackagePrice: null,
  creditPrice: null,
  comboProductId: undefined,
  quantity: null,
}

/** A barcode has one owner: its goods can go nowhere else, but to another size where the size has no barcode. */
export const isIdentified = ({ item, barcode, isGone }: InvoiceReviewItem): boolean =>
  !isGone && barcode === item.ean && (item.matchType === 'catalog_identity' || item.matchType === 'variant_identity')

/** Whether it can become a product of its own: two of the same name cannot be told apart without the supplier's code. */
export const canBeNew = (line: InvoiceReviewItem): boolean =>
  !isIdentified(line) && (line.item.matchType !== 'normalized_name_without_supplier_code' || line.productCode !== '')
