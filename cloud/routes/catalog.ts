import { createHash } from 'node:crypto'
import { toCents } from '../../common/money'
import { type CompanyAsk, type CompanyRoutes, number, record, records, text } from '../ask'
import type { CatalogRow, Company, Json } from '../state'
import { hostOnly } from './devices'

export const catalogRoutes: CompanyRoutes = {
  'GET /api/sync/catalog/pull': pull,
  'POST /api/sync/catalog/push': push,
  'POST /api/sync/catalog/host-stage': ask => {
    hostOnly(ask)
    return { ok: true, currentRevision: ask.company.catalogRevision }
  },
  'POST /api/sync/catalog/host-finalize': finalize,
  'GET /api/sync/product-transactions': productTransactions,
}

const isActive = (row: CatalogRow) => !row.deleted && Number(row.product.active ?? 1) !== 0
const changedAt = (row: CatalogRow) => Math.max(row.revision, row.stockRevision)

function counts(company: Company) {
  const rows = [...company.catalog.values()]
  const deletedCount = rows.filter(row => row.deleted).length
  return {
    currentRevision: company.catalogRevision,
    activeCount: rows.filter(isActive).length,
    totalCount: rows.length,
    deletedCount,
    imageCount: rows.filter(row => row.imageUrl).length,
    catalogSignature: `${company.catalogRevision}-${rows.length}-${deletedCount}`,
  }
}

function pull({ company, query }: CompanyAsk) {
  if (query.get('metadataOnly') === '1') return { ok: true, rows: [], hasMore: false, nextSince: 0, ...counts(company) }
  const since = number(query.get('since'))
  const limit = Math.min(1000, Math.max(1, number(query.get('limit')) || 500))
  const changed = [...company.catalog.values()]
    .filter(row => changedAt(row) > since)
    .sort((one, other) => changedAt(one) - changedAt(other))
  const rows = changed.slice(0, limit)
  const last = rows.at(-1)
  return {
    ok: true,
    rows,
    hasMore: changed.length > rows.length,
    nextSince: last ? changedAt(last) : since,
    ...counts(company),
  }
}

function push(ask: CompanyAsk) {
  hostOnly(ask)
  const accepted: CatalogRow[] = []
  const conflicts: Json[] = []
  for (const item of records(ask.body.products)) {
    const catalogKey = text(item.catalogKey).toLowerCase()
    const error = /^[0-9a-f]{64}$/.test(catalogKey) ? photoFault(item) : 'Produto sem chave do catálogo.'
    if (error) conflicts.push({ catalogKey, error })
    else accepted.push(keep(ask, catalogKey, item))
  }
  return {
    ok: true,
    accepted,
    unchanged: [],
    conflicts,
    acceptedCount: accepted.length,
    conflictCount: conflicts.length,
    ...counts(ask.company),
  }
}

const photosOf = (item: Json) => [item, ...records(item.variantImages)].filter(part => text(part.imageBase64))

function photoFault(item: Json): string {
  const whole = photosOf(item).every(photo => {
    const bytes = Buffer.from(text(photo.imageBase64), 'base64')
    return createHash('sha256').update(bytes).digest('hex') === text(photo.imageSha256).toLowerCase()
  })
  return whole ? '' : 'A foto do produto chegou danificada.'
}

function keep({ company, keepFile }: CompanyAsk, catalogKey: string, item: Json): CatalogRow {
  const before = company.catalog.get(catalogKey)
  const revision = ++company.catalogRevision
  const replaceStock = item.stockMode !== 'preserve' || !before
  const sent = record(item.product)
  const product = replaceStock ? { ...sent } : withStockOf(before.product, sent)

  let { imageUrl = '', imageSha256 = '' } = before ?? {}
  if (item.removeImage) imageUrl = imageSha256 = ''
  const photo = (part: Json) => {
    const { url, sha256 } = keepFile(Buffer.from(text(part.imageBase64), 'base64'), text(part.imageMime))
    return { imageUrl: url, imageSha256: sha256 }
  }
  if (text(item.imageBase64)) ({ imageUrl, imageSha256 } = photo(item))
  const variantPhotos = new Map(records(item.variantImages).map(part => [text(part.variantRef), photo(part)]))
  if (variantPhotos.size > 0) {
    product.variants = records(product.variants).map(variant => ({
      ...variant,
      ...variantPhotos.get(text(variant.id)),
    }))
  }

  const row: CatalogRow = {
    catalogKey,
    revision,
    stockRevision: replaceStock ? revision : before.stockRevision,
    deleted: item.deleted === true,
    updatedAt: text(item.deletedAt) || text(item.updatedAt),
    imageUrl,
    imageSha256,
    photos: before?.photos ?? [],
    product,
  }
  company.catalog.set(catalogKey, row)
  return row
}

/** The order of the fields stays as sent: the program compares hashes over them. */
function withStockOf(before: Json, sent: Json): Json {
  const variants = new Map(records(before.variants).map(variant => [text(variant.catalogKey), variant]))
  return {
    ...sent,
    stock: before.stock,
    stock_in_use: before.stock_in_use,
    variants: records(sent.variants).map(variant => ({
      ...variant,
      stock: (variants.get(text(variant.catalogKey)) ?? variant).stock,
    })),
  }
}

/**
 * What the Host does not name as active is switched off, not deleted: it sent its active products alone, and would take
 * a deletion back over the inactive ones that it still has.
 */
function finalize(ask: CompanyAsk) {
  hostOnly(ask)
  const { company, body } = ask
  const named = new Set((Array.isArray(body.activeKeys) ? body.activeKeys : []).map(key => text(key).toLowerCase()))
  for (const row of company.catalog.values()) {
    if (!isActive(row) || named.has(row.catalogKey)) continue
    row.product = { ...row.product, active: 0 }
    row.revision = ++company.catalogRevision
  }
  return { ok: true, ...counts(company) }
}

function productTransactions({ company, query }: CompanyAsk) {
  const wanted = (name: string) => text(query.get(name)).toLowerCase()
  const limit = Math.min(5000, number(query.get('limit')) || 5000)
  const sales = [...company.sales.values()].flatMap(({ uuid, deviceId, record: sale }) =>
    records(sale.items)
      .filter(item =>
        ['catalogKey', 'barcode', 'sku'].some(name => wanted(name) && text(item[name]).toLowerCase() === wanted(name)),
      )
      .map(item => ({
        saleId: uuid,
        eventId: text(item.itemKey),
        saleNumber: sale.number,
        soldAt: text(sale.createdAt),
        quantity: number(item.quantity),
        unit: item.unit,
        unitPriceCents: toCents(item.unitPrice),
        grossCents: toCents(number(item.unitPrice) * number(item.quantity)),
        totalCents: toCents(item.total),
        unitCostCents: toCents(item.unitCost),
        costCents: toCents(number(item.unitCost) * number(item.quantity)),
        profitCents: toCents(item.profit),
        discountCents: 0,
        feeCents: 0,
        operatorName: sale.operatorName,
        deviceId,
        registerCode: sale.registerCode,
        deviceName: sale.computerName,
        origin: sale.saleOrigin,
        status: sale.status,
        paymentMethod: sale.paymentMethod,
      })),
  )
  const { dateFrom, dateTo, deviceId } = Object.fromEntries(query)
  const found = sales.filter(
    sale =>
      (!dateFrom || sale.soldAt.slice(0, 10) >= dateFrom) &&
      (!dateTo || sale.soldAt.slice(0, 10) <= dateTo) &&
      (!deviceId || sale.deviceId === deviceId),
  )
  const registers = new Map(sales.map(sale => [sale.deviceId, sale]))
  return {
    ok: true,
    transactions: found.slice(0, limit),
    deviceOptions: [...registers].map(([value, { deviceName, origin }]) => ({
      value,
      name: deviceName,
      origin,
      sales: new Set(sales.filter(sale => sale.deviceId === value).map(sale => sale.saleId)).size,
    })),
    truncated: found.length > limit,
    limit,
  }
}
