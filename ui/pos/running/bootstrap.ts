import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { lackingInKitchen } from '../../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { CartLine } from '../../../common/selling/sale'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { focusSearch } from '../focus-search'
import { loadPaymentConfig } from '../payments/config'
import { type PosProduct, posProduct, setPosProducts } from '../products'
import { pos, setPos, setPosIfChanged } from '../state'
import type { PosPaymentMethod } from '../types'
import { setCashStatus } from './cash-status'

let newestLoad = 0
let loadedOnce = false

/** Leaving the screen: what is still on its way has nobody to go to. */
export function forgetBootstrap(): void {
  newestLoad++
  loadedOnce = false
}

export const isBootstrapped = (): boolean => loadedOnce

type Loaded = {
  products: readonly Fields[]
  categories: readonly Fields[]
  paymentMethods?: readonly unknown[]
  cashStatus?: unknown
}

/** Everything that the till needs before its first sale; with `catalogOnly` what changes with the catalog. */
export async function loadPosBootstrap({ catalogOnly = false }: { catalogOnly?: boolean } = {}): Promise<void> {
  const mine = ++newestLoad
  const newest = () => mine === newestLoad
  const includeFashion = pos().businessProfile === 'fashion'
  if (!loadedOnce) setPos({ catalogLoading: true })

  async function store({ products, categories, paymentMethods, cashStatus }: Loaded) {
    const complete = await keepCartProducts(products.map(posProduct))
    if (!newest()) return
    setPosProducts(complete)
    setPosIfChanged({ categories: categories.map(category => ({ ...category })) })
    if (catalogOnly) return
    setPosIfChanged({ paymentMethods: (paymentMethods ?? []) as PosPaymentMethod[] })
    setCashStatus(cashStatus)
  }

  try {
    try {
      const answer = await rendererApi.invoke('pos:bootstrap', { catalogOnly, includeFashion })
      if (!newest()) return
      if (!catalogOnly) setPosIfChanged({ fiscal: answer.fiscal as Record<string, unknown> | null })
      if (typeof answer.allowNegativeStock === 'boolean')
        setPosIfChanged({ allowNegativeStock: answer.allowNegativeStock })
      if (includeFashion) setPosIfChanged({ fashion: answer.fashion })
      await store(answer)
    } catch {
      if (newest()) await loadPiecemeal(catalogOnly, newest, store)
    }
  } finally {
    if (newest()) {
      loadedOnce = true
      setPos({ catalogLoading: false })
      if (!catalogOnly) focusSearch(20)
    }
  }
  if (!newest() || catalogOnly) return
  loadPaymentConfig().catch(() => {})
  // The main process asks the cloud now; what it learns stands in the local configuration afterwards.
  rendererApi
    .invoke('payment-config:status')
    .then(loadPaymentConfig)
    .catch(() => {})
}

/** Whether sales get a document now. Somebody may change it while the screen is open. */
export function loadFiscalState(): void {
  rendererApi
    .invoke('pos:fiscal-state')
    .then(fiscal => setPosIfChanged({ fiscal }))
    .catch(() => {})
}

/** The same from the plain lists: slower, and of the products only the first hundred. */
async function loadPiecemeal(catalogOnly: boolean, newest: () => boolean, store: (loaded: Loaded) => Promise<void>) {
  if (!catalogOnly) loadFiscalState()
  const page = { table: 'products', page: 1, pageSize: 500, filters: { active: 1 } }
  const [products, categories, paymentMethods, cashStatus] = await Promise.all([
    rendererApi.invoke('db:page', page),
    rendererApi.invoke('db:list', { table: 'categories' }),
    catalogOnly ? [] : rendererApi.invoke('payment-methods:list', { activeOnly: true }),
    catalogOnly ? null : rendererApi.invoke('cash:quick-status').catch(() => null),
  ])
  if (newest()) await store({ products: products.rows ?? [], categories, paymentMethods, cashStatus })
}

/** The list with the products of the open sale that it lacks. Whoever sells one that is gone is told. */
export async function keepCartProducts(products: PosProduct[]): Promise<PosProduct[]> {
  const known = new Set(products.map(({ id }) => idOf(id)))
  const missing = [...new Set(pos().draft.cart.map(({ id }) => idOf(id)))].filter(id => id && !known.has(id))
  const answers = await Promise.all(missing.map(lookUp))
  const complete = [...products, ...answers.flatMap(({ product }) => (product ? [posProduct(product)] : []))]
  tellGone(missing.filter((_, at) => answers[at]!.gone))
  return complete
}

async function lookUp(id: number): Promise<{ product?: Fields; gone?: boolean }> {
  try {
    const product = await rendererApi.invoke('products:get', { id, ifAny: true })
    if (!product) return { gone: true }
    return { product, gone: numberOf(product.active) !== 1 || textOf(product.deleted_at) !== '' }
  } catch {
    // Asked again with the next change of the catalog.
    return {}
  }
}

/** What a document promised or the kitchen has cooked is charged whatever the catalog says by now. */
const isSettled = (line: CartLine): boolean =>
  Boolean(line.table_item_id || line.quote_item_id || line.technical_order_item_id || line.online_order_item_id) ||
  (numberOf(line.kitchen_quantity) > 0 && !lackingInKitchen(line))

const told = new Set<string>()

function tellGone(ids: readonly number[]): void {
  const { activeTabId, draft } = pos()
  const lines = draft.cart.filter(
    line =>
      ids.includes(idOf(line.id)) &&
      !isReturnableSaleCharge(line) &&
      !isSettled(line) &&
      !told.has(activeTabId + line.line_key),
  )
  if (!lines.length) return
  for (const { line_key } of lines) told.add(activeTabId + line_key)
  const names = lines.map(({ name }) => name).join(', ')
  notify(`Não está mais à venda: ${names}. Retire da venda antes de receber.`, 'error', 8000)
}
