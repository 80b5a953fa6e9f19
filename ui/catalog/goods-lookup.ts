import { Package } from 'lucide-react'
import { numberOf, textOf } from '../../common/fields'
import { currency } from '../../common/money'
import { rendererApi } from '../shell/client'
import type { Lookup, LookupRecord } from '../shell/kit/fields/RecordLookupField'

const codeOf = ({ sku, barcode, id }: LookupRecord) => textOf(sku) || textOf(barcode) || `#${id}`
const stockOf = ({ stock, unit }: LookupRecord) => `${numberOf(stock).toLocaleString('pt-BR')} ${textOf(unit) || 'UN'}`
const costOf = ({ cost }: LookupRecord) => currency(numberOf(cost))

/** Goods by name and code. A form may know a product by its name alone: nothing is said of its stock then. */
export const goodsLookup: Lookup = {
  icon: Package,
  placeholder: 'Nome, código, SKU ou barras',
  async find(search) {
    const asked = { search, page: 1, pageSize: 20, sort: 'alphabetical' }
    return (await rendererApi.invoke('pos:products-page', asked)).rows
  },
  offers: ({ product_type }) => product_type !== 'service',
  details: product => `${codeOf(product)} • estoque ${stockOf(product)}`,
  chosen: product => (product.stock === undefined ? '' : `Estoque ${stockOf(product)}`),
}

/** For who buys or counts: no customer looks at that screen. */
export const goodsWithCostLookup: Lookup = {
  ...goodsLookup,
  details: product => `${goodsLookup.details(product)} • ${costOf(product)} de custo`,
  chosen: product => (product.stock === undefined ? '' : `Estoque ${stockOf(product)} • custo ${costOf(product)}`),
}
