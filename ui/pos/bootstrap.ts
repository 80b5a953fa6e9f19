import { type Fields, idOf } from '../../common/pricing/fields'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { ask } from './ask'
import { focusSearch } from './focus-search'
import { normalizePixProvider } from './pix-providers'
import { type PosProduct, posProduct, setPosProducts } from './products'
import { setCashStatus } from './running/cash-status'
import { pos, setPos, setPosIfChanged } from './state'
import type { PosPaymentConfig, PosPaymentMethod } from './types'
import { withClientTimeout } from './with-timeout'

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
        setPosIfChanged({ allowNegativeStock: answer.allowNegativeStock, allowNegativeStockKnown: true })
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
  loadPaymentConfig({ includeManual: true }).catch(() => {})
  // The main process asks the cloud now; what it learns stands in the local configuration afterwards.
  ask('payment-config:status')
    .then(() => loadPaymentConfig({ includeManual: true }))
    .catch(() => {})
}

/** The same from the plain lists: slower, and of the products only the first hundred. */
async function loadPiecemeal(catalogOnly: boolean, newest: () => boolean, store: (loaded: Loaded) => Promise<void>) {
  if (!catalogOnly)
    rendererApi
      .invoke('pos:fiscal-state')
      .then(fiscal => newest() && setPosIfChanged({ fiscal: fiscal as Record<string, unknown> }))
      .catch(() => {})
  const page = { table: 'products', page: 1, pageSize: 500, filters: { active: 1 } }
  const [products, categories, paymentMethods, cashStatus] = await Promise.all([
    ask<{ rows?: Fields[] }>('db:page', page),
    ask<Fields[]>('db:list', { table: 'categories' }),
    catalogOnly ? [] : ask<unknown[]>('payment-methods:list', { activeOnly: true }),
    catalogOnly ? null : rendererApi.invoke('cash:quick-status').catch(() => null),
  ])
  if (newest()) await store({ products: products.rows ?? [], categories, paymentMethods, cashStatus })
}

/** The list with the products of the open sale that it lacks. */
export async function keepCartProducts(products: PosProduct[]): Promise<PosProduct[]> {
  const known = new Set(products.map(({ id }) => idOf(id)))
  const missing = [...new Set(pos().draft.cart.map(({ id }) => idOf(id)))].filter(id => id && !known.has(id))
  const found = await Promise.all(missing.map(id => ask<Fields | null>('products:get', { id }).catch(() => null)))
  return [...products, ...found.filter(product => idOf(product?.id)).map(product => posProduct(product!))]
}

let newestConfig = 0
let lastGood: { config: PosPaymentConfig; methods: PosPaymentMethod[] } = { config: { pixMode: 'none' }, methods: [] }
let configReadAt = 0
let refreshing = false

const anyOf = (answer: Fields, ...names: string[]) => names.some(name => Boolean(answer[name]))

/** The configuration of the payments with the names that the till uses. */
export function mergePaymentConfig(answer: Fields, manual: Fields = {}): PosPaymentConfig {
  const pixKey = String(manual.pixKey || answer.pixKey || '')
  const pixKeyType = String(manual.keyType || answer.pixKeyType || '')
  return {
    ...answer,
    ...manual,
    pixMode: normalizePixProvider(answer.pixMode || manual.pixMode),
    mercadoPagoConnected: anyOf(answer, 'mercadoPagoConnected', 'mpConnected'),
    pagBankConnected: anyOf(answer, 'pagBankConnected', 'pagbankConnected', 'pagSeguroConnected'),
    stoneConnected: anyOf(answer, 'stoneConnected', 'stoneReady'),
    manualPixConfigured: Boolean(answer.manualPixConfigured || manual.configured),
    pointConfigured: Boolean(answer.pointConfigured),
    cloudPaymentOffline: Boolean(answer.offline || manual.offline),
    ...(pixKey ? { pixKey } : { pixKey: lastGood.config.pixKey }),
    ...(pixKeyType ? { pixKeyType } : { pixKeyType: lastGood.config.pixKeyType }),
  }
}

/** How the shop can be paid, as this computer knows it. Never waits for the cloud, and never forgets what it knew. */
export async function loadPaymentConfig({ includeManual = false }: { includeManual?: boolean } = {}) {
  const mine = ++newestConfig
  const known = lastGood
  const answer = await withClientTimeout(
    ask<Fields>('payment-config:local'),
    2500,
    'Cloud de pagamentos indisponível no momento.',
  ).catch(
    (failure): Fields => ({
      ...known.config,
      paymentMethods: known.methods,
      offline: true,
      warning: errorMessage(failure, 'Servidor indisponível.'),
    }),
  )
  const config = mergePaymentConfig(answer, includeManual ? answer : {})
  let methods = answer.paymentMethods as PosPaymentMethod[]
  if (!Array.isArray(methods) || !methods.length)
    methods = await withClientTimeout(
      ask<PosPaymentMethod[]>('payment-methods:list', { activeOnly: true }),
      1500,
      'Formas de pagamento locais indisponíveis.',
    ).catch(() => known.methods)
  if (mine !== newestConfig) return lastGood

  if (!methods.length) methods = lastGood.methods.length ? lastGood.methods : pos().paymentMethods
  lastGood = { config: { ...lastGood.config, ...config }, methods }
  configReadAt = Date.now()
  setPosIfChanged({ paymentConfig: lastGood.config, paymentMethods: methods })
  return { config: { ...lastGood.config, offline: Boolean(answer.offline), warning: answer.warning }, methods }
}

const configFreshMs = 120_000

/** Once in two minutes while somebody looks. */
export async function refreshPaymentConfig(): Promise<void> {
  if (refreshing || document.visibilityState === 'hidden' || Date.now() - configReadAt < configFreshMs) return
  refreshing = true
  await loadPaymentConfig().catch(() => {})
  refreshing = false
}
