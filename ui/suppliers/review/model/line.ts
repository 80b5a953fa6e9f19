import { type Fields, idOf, listOf, textOf } from '../../../../common/fields'
import type { PackageDecision, PackageSaleMode } from '../../../../common/purchasing/import'
import type { ReviewedInvoiceItem } from '../../../../common/purchasing/review'
import { type GoodsOption, goodsOptions } from '../../goods/options'

/**
 * A line of the invoice with what somebody has decided about it. It holds what was typed and chosen, and nothing that
 * follows from that: null, or an empty text, is what the invoice and the catalog say.
 */
export type InvoiceReviewItem = {
  /** As the file tells it, with what the catalog knows about it. */
  item: ReviewedInvoiceItem
  enabled: boolean
  /** What it brings of the catalog; null for a new product. */
  goods: GoodsOption | null
  /** Somebody has said that it is none of those that the catalog has. */
  newProduct: boolean
  /** The chosen product has been deleted meanwhile. */
  isGone: boolean
  description: string
  productCode: string
  barcode: string
  /** Null until somebody types one: the product's, or that of similar goods. */
  category: string | null
  updateStock: boolean
  unit: string
  /** In the unit in which the line is counted now. */
  quantity: number | null
  /** What all of it costs the shop, where another cost was typed for one. */
  costTotal: number | null
  salePrice: TypedPrice | null
  salePackagePrice: number | null
  /** Of a size, on credit. */
  creditPrice: number | null
  /** Somebody wants to decide about packages that could enter as they are. */
  packageReviewEnabled: boolean
  packageDecision: Exclude<PackageDecision, 'not_applicable'>
  packageSaleMode: PackageSaleMode
  /** What one package holds. */
  conversionFactor: number | null
  salePackageUnit: string
  comboName: string
  /** Undefined until somebody chooses; null for a new one. */
  comboProductId: number | null | undefined
  newFashionVariant: boolean
  fashionSize: string
  fashionColor: string
  fashionCollection: string
  fashionGender: string
}

/** A price, for the invoice's whole package or for one of what is in it. */
type TypedPrice = { amount: number; perPackage: boolean }

/** Whole products by their ids, as far as they are known. */
export type KnownProducts = ReadonlyMap<number, Fields>

export const initInvoiceReviewItem = (item: ReviewedInvoiceItem, products: KnownProducts): InvoiceReviewItem => ({
  item,
  enabled: true,
  goods: matchedGoods(item, products),
  newProduct: false,
  isGone: false,
  description: item.description,
  productCode: item.productCode,
  barcode: item.ean,
  category: null,
  updateStock: true,
  unit: '',
  quantity: null,
  costTotal: null,
  salePrice: null,
  salePackagePrice: null,
  creditPrice: null,
  packageReviewEnabled: false,
  packageDecision: '',
  packageSaleMode: '',
  conversionFactor: null,
  salePackageUnit: '',
  comboName: '',
  comboProductId: undefined,
  newFashionVariant: false,
  fashionSize: '',
  fashionColor: '',
  fashionCollection: '',
  fashionGender: '',
})

function matchedGoods(item: ReviewedInvoiceItem, products: KnownProducts): GoodsOption | null {
  const { matchedProductId: id, matchedProductName: name, matchedProductStock: stock, matchedVariantId } = item
  if (!id) return null
  const product = products.get(id) ?? { ...item.matchedProductPackaging, id, name, stock }
  return sizesOf(product).find(({ variantId }) => variantId === matchedVariantId) ?? wholeProduct(product)
}

/** The product itself, whatever sizes it has. */
export const wholeProduct = (product: Fields): GoodsOption => ({
  ...goodsOptions([{ ...product, variants: [] }])[0]!,
  product: { ...product, id: idOf(product.id) },
})

export const sizesOf = (product: Fields): GoodsOption[] =>
  goodsOptions([product]).filter(({ variantId }) => variantId > 0)

/** The row of the chosen size. */
export const sizeRow = ({ variantId, product }: GoodsOption): Fields | undefined =>
  listOf(product.variants).find(({ id }) => idOf(id) === variantId)

export const categoryOf = ({ category, goods, item }: InvoiceReviewItem): string =>
  category ?? (textOf(goods?.product.category) || item.matchedProductCategory)

export const productOf = ({ goods }: InvoiceReviewItem): Fields | null => goods?.product ?? null
