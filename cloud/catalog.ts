import { createHash } from 'node:crypto'
import { type Ask, number, record, records, text } from './ask'
import { counted, rememberCodes, withKeptStock } from './ledger/shelf'
import type { CatalogRow, Company, Device, Json } from './state'

/** The company's products, as its Host sends them and every computer reads them. */

export const isActive = (row: CatalogRow) => !row.deleted && Number(row.product.active ?? 1) !== 0

export function counts(company: Company) {
  let [activeCount, deletedCount, imageCount] = [0, 0, 0]
  for (const row of company.catalog.values()) {
    if (isActive(row)) activeCount++
    if (row.deleted) deletedCount++
    if (row.imageUrl) imageCount++
  }
  const totalCount = company.catalog.size
  return {
    currentRevision: company.catalogRevision,
    ...{ activeCount, totalCount, deletedCount, imageCount },
    catalogSignature: `${company.catalogRevision}-${totalCount}-${deletedCount}`,
  }
}

type Service = Pick<Ask, 'keepFile'>
type Sender = { device: Device; authoritative: boolean }

type Conflict = Partial<CatalogRow> & { catalogKey: string; error: string; reason: string }

/** Takes one request's products; those that cannot be taken come back as conflicts, with what the cloud has of them. */
export function takeProducts(company: Company, items: readonly Json[], service: Service, sender: Sender) {
  const accepted: CatalogRow[] = []
  const conflicts: Conflict[] = []
  const sent = new Map(items.map(item => [text(item.catalogKey).toLowerCase(), item]))
  const holders = holdersOf(company)
  for (const item of items) {
    const catalogKey = text(item.catalogKey).toLowerCase()
    const row = company.catalog.get(catalogKey)
    const refuse = (reason: string, error: string) => conflicts.push({ ...row, catalogKey, error, reason })
    const holder = sender.authoritative || item.deleted ? undefined : otherHolder(company, holders, sent, catalogKey)
    if (!/^[0-9a-f]{64}$/.test(catalogKey)) refuse('catalog_key', 'Produto sem chave do catálogo.')
    else if (!photosAreWhole(item)) refuse('image', 'A foto do produto chegou danificada.')
    else if (row && !sender.authoritative && number(item.baseRevision) < row.revision)
      refuse('base_revision', 'O produto foi alterado no Cloud depois da última sincronização.')
    else if (holder)
      refuse(
        'barcode_taken',
        `Código de barras ${barcodeOf(item)} já pertence ao produto ${text(holder.product.name)}.`,
      )
    else {
      accepted.push(keepProduct(company, catalogKey, item, service, sender))
      if (barcodeOf(item)) holders.byBarcode.set(barcodeOf(item), catalogKey)
    }
  }
  holders.revision = company.catalogRevision
  return { accepted, conflicts }
}

type Holders = { revision: number; byBarcode: Map<string, string> }
const kept = new WeakMap<Company['catalog'], Holders>()

/** Who had which barcode last. A whole catalog comes in hundreds of requests, so it is only read anew after other changes. */
function holdersOf({ catalog, catalogRevision: revision }: Company): Holders {
  const known = kept.get(catalog)
  if (known?.revision === revision) return known
  const byBarcode = new Map<string, string>()
  for (const { catalogKey, product } of catalog.values())
    if (product.barcode) byBarcode.set(text(product.barcode), catalogKey)
  const holders = { revision, byBarcode }
  kept.set(catalog, holders)
  return holders
}

const barcodeOf = (item: Json | undefined) => text(record(item?.product).barcode)

/**
 * Who else has the barcode that a product newly takes, once everything that is just being sent has its new one: two products
 * may swap theirs. A product keeps the code that it has, also where the panel gave it to another one since.
 */
function otherHolder(company: Company, { byBarcode }: Holders, sent: Map<string, Json>, catalogKey: string) {
  const barcode = barcodeOf(sent.get(catalogKey))
  if (!barcode || text(company.catalog.get(catalogKey)?.product.barcode) === barcode) return undefined
  const holder = company.catalog.get(byBarcode.get(barcode) ?? '')
  if (!holder || holder.catalogKey === catalogKey || !isActive(holder)) return undefined
  const next = sent.get(holder.catalogKey)
  return !next?.deleted && barcodeOf(next ?? holder) === barcode ? holder : undefined
}

const photosOf = (item: Json) => [item, ...records(item.variantImages)].filter(part => text(part.imageBase64))

const photosAreWhole = (item: Json): boolean =>
  photosOf(item).every(photo => {
    const bytes = Buffer.from(text(photo.imageBase64), 'base64')
    return createHash('sha256').update(bytes).digest('hex') === text(photo.imageSha256).toLowerCase()
  })

function keepProduct(
  company: Company,
  catalogKey: string,
  item: Json,
  { keepFile }: Service,
  sender: Sender,
): CatalogRow {
  const before = company.catalog.get(catalogKey)
  const replaceStock = item.stockMode !== 'preserve' || !before
  const sent = { ...record(item.product) }
  if (before) rememberCodes(company, before, sent)
  const product = replaceStock
    ? counted(company, catalogKey, sent, countBy(company, item, sender))
    : withKeptStock(company, before, sent)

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

  const revision = ++company.catalogRevision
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

/**
 * Someone who counted the shelf is right whatever was sold meanwhile. A Host that sends its whole catalog anew only repeats
 * what it knew: of each product up to the row that it acknowledged last, of all the others up to where it began.
 */
function countBy(company: Company, item: Json, { device, authoritative }: Sender) {
  const [base, pulled] = [number(item.baseRevision), device.pulled ?? 0]
  const begun = company.replica?.deviceId === device.id ? company.replica.pulled : pulled
  const known = base > 0 ? Math.max(base, pulled) : begun
  return { deviceId: device.id, known: authoritative ? known : null }
}
