/*
 * Gathers the till's opening state from the database and from the cash, fiscal, payment and device
 * modules. `posBootstrap` answers at once with a first handful of products and the complete
 * filters, while the search index warms up beside it. Callers that need only the catalog can leave
 * out the costlier or unrelated parts.
 */
import { activeBusinessProfile } from '../../business/profile'
import { quickCurrentCashStatus } from '../../cash/status'
import { decorateProductRows } from '../../catalog/decorate'
import type { ProductRow } from '../../catalog/product-rows'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { localCheckoutFiscalState } from '../../fiscal/checkout-state'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { paymentMethodList } from '../../payments/methods'
import { saleAllowsNegativeStock } from '../stock/stock-policy'
import { warmSearchIndex } from './search-index'

/**
 * A deletion mark may be NULL or empty; both mean the row still exists.
 */
const live = "active = 1 AND COALESCE(deleted_at, '') = ''"

/** Everything that the till needs to open, in one answer. */
export function posBootstrap({ catalogOnly = false, includeFashion = true } = {}) {
  const first = statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE ${live} ORDER BY natural_sort_key, id LIMIT 12`,
  ).all()
  // Not awaited: the answer doesn't wait for the index, and a failure ends in the log instead of
  // stopping the till from opening.
  void warmSearchIndex().catch(error => appendRuntimeLog(`Preparação da busca: ${messageOf(error)}`))
  // Parts that weren't asked for come as null or an empty list, so the answer has the same keys
  // either way.
  return {
    fiscal: catalogOnly ? null : localCheckoutFiscalState(),
    allowNegativeStock: saleAllowsNegativeStock(),
    cashStatus: catalogOnly ? null : quickCurrentCashStatus(),
    products: decorateProductRows(first),
    categories: categoriesForPos(),
    paymentMethods: catalogOnly ? [] : paymentMethodList({ activeOnly: true }),
    fashion: {
      collections: includeFashion ? fashionValues('fashion_collection') : [],
      genders: includeFashion ? fashionValues('fashion_gender') : [],
    },
    profile: activeBusinessProfile(),
    deviceRole: deviceRoleState(),
    revision: getSetting('data_revision'),
  }
}

type PosCategory = { id: number | string; name: string; active: 1 }

/** The shop's categories, and behind them names that only products use. */
function categoriesForPos(): PosCategory[] {
  const known = statement<{ id: number; name: string }>(
    state.db,
    `SELECT id, name FROM categories WHERE ${live} ORDER BY pdv_fold(name), id LIMIT 200`,
  ).all()
  // The inner check looks at deletion but not at `active`. A category that was switched off
  // therefore doesn't return through the products that still carry its name.
  const others = statement<{ name: string }>(
    state.db,
    `SELECT DISTINCT category AS name FROM products
     WHERE ${live} AND trim(COALESCE(category, '')) <> ''
       AND NOT EXISTS (SELECT 1 FROM categories c WHERE c.name = products.category AND COALESCE(c.deleted_at, '') = '')
     ORDER BY pdv_fold(category) LIMIT 200`,
  ).all()
  // The text prefix keeps these made-up ids apart from the numeric ids of real categories. Each
  // query has its own limit, so up to 400 entries can come back.
  return [
    ...known.map((row): PosCategory => ({ ...row, active: 1 })),
    ...others.map(({ name }): PosCategory => ({ id: `product-category:${name}`, name, active: 1 })),
  ]
}

/**
 * The field name is written straight into the SQL, so its type must stay a closed list of column
 * names.
 */
const fashionValues = (field: 'fashion_collection' | 'fashion_gender') =>
  statement<{ value: string; products: number }>(
    state.db,
    `SELECT ${field} AS value, count(*) AS products FROM products
     WHERE ${live} AND trim(COALESCE(${field}, '')) <> '' GROUP BY ${field} ORDER BY pdv_fold(${field})`,
  ).all()
