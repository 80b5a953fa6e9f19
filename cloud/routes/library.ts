/*
 * Searches the shared product library and assigns its photos to rows of a company's catalog.
 * Photos are named by their SHA-256 throughout, and photo and image turn such a hash into the
 * fields that a client shows. Single and bulk assignment both call hostOnly first and then change
 * rows through assign, which also raises the catalog revision. The library itself is only read
 * here.
 */
import { type Ask, type CompanyAsk, type CompanyRoutes, number, Refusal, text } from '../ask'
import { hostOnly } from '../devices'
import type { CatalogRow, Json, LibraryProduct } from '../state'

/** The product base and the photos that all companies share. */
export const libraryRoutes: CompanyRoutes = {
  'GET /api/product-lookup/community': ask => {
    const code = text(ask.query.get('code'))
    // Several products may carry the same barcode, and each is returned with its first photo only.
    // Setting photos to undefined drops the list of hashes from the JSON.
    const found = ask.state.library.filter(product => product.barcode === code)
    return {
      ok: true,
      products: found.map(product => ({ ...product, photos: undefined, ...photo(ask, product.photos[0]) })),
    }
  },
  'POST /api/product-central444.php': ({ body }) => {
    if (!text(body.barcode) && !text(body.name)) throw new Refusal(422, 'Informe o código de barras ou o nome.')
    return { ok: true, message: 'Sugestão recebida. Obrigado!' }
  },
  'GET /api/image-library/access': () => ({ ok: true, access: { allowed: true } }),
  'GET /api/image-library/search': search,
  'GET /api/image-library/catalog-product': ask => imagesOf(ask, catalogRow(ask, ask.query.get('catalogKey'))),
  'PUT /api/image-library/catalog-product': ask => {
    hostOnly(ask)
    const row = catalogRow(ask, ask.body.catalogKey)
    // Anything but an array counts as no photos, which assign then refuses.
    const wanted = Array.isArray(ask.body.imageSha256s) ? ask.body.imageSha256s.map(text) : []
    // Replacing is the default: only an explicit false keeps the photos that the row has.
    assign(ask, row, wanted, text(ask.body.canonicalSha256), ask.body.replace !== false)
    return imagesOf(ask, row)
  },
  'POST /api/image-library/bulk-assign': bulkAssign,
}

const photo = ({ fileUrl }: Ask, sha256 = '') => ({ imageUrl: fileUrl(sha256), imageSha256: sha256 })

function search(ask: CompanyAsk) {
  const { state, query } = ask
  const words = text(query.get('q')).toLowerCase()
  // A missing or zero limit means 40.
  const [limit, offset] = [number(query.get('limit')) || 40, number(query.get('offset'))]
  // The barcode must match in full, the name only in part. An empty query is part of every name
  // and so lists the whole library.
  const found = state.library.filter(product => product.barcode === words || product.name.toLowerCase().includes(words))
  // Of 95 finds, offset 80 and limit 40 give a page of 15, a nextOffset of 95 and hasMore false.
  const page = found.slice(offset, offset + limit)
  return {
    ok: true,
    products: page.map(product => ({
      ...product,
      photos: undefined,
      ...photo(ask, product.photos[0]),
      images: product.photos.map((sha256, displayOrder) => ({ ...image(ask, sha256), displayOrder })),
    })),
    count: page.length,
    scannedCount: page.length,
    nextOffset: offset + page.length,
    hasMore: offset + page.length < found.length,
  }
}

function catalogRow({ company }: CompanyAsk, key: unknown): CatalogRow {
  // The key is lowered before the lookup, so the catalog's map must hold lower-case keys. A
  // deleted row stays in the map but is answered as missing.
  const row = company.catalog.get(text(key).toLowerCase())
  if (!row || row.deleted)
    throw new Refusal(422, 'Produto não encontrado no catálogo Cloud.', 'CATALOG_PRODUCT_MISSING')
  return row
}

const image = (ask: Ask, sha256: string) => ({ ...photo(ask, sha256), imageMime: 'image/webp' })

function imagesOf(ask: CompanyAsk, row: CatalogRow) {
  const images = row.photos.map((sha256, displayOrder) => ({
    ...image(ask, sha256),
    canonical: sha256 === row.imageSha256,
    displayOrder,
  }))
  return { ok: true, catalogKey: row.catalogKey, images, canonicalSha256: row.imageSha256 }
}

function assign(ask: CompanyAsk, row: CatalogRow, wanted: string[], canonical: string, replace: boolean): void {
  // Hashes without a stored file are dropped. If none is left the row is refused before anything
  // in it has changed.
  const known = wanted.filter(sha256 => ask.state.files.has(sha256))
  if (known.length === 0) throw new Refusal(422, 'Nenhuma das imagens está na Biblioteca.')
  // The set keeps the first of each double and the order. A row with 11 photos that is given 3
  // more, without replacing, takes just the first of them, as 12 is the limit.
  row.photos = [...new Set([...(replace ? [] : row.photos), ...known])].slice(0, 12)
  // Sets the row's main image, URL and hash together. A canonical hash that is empty or not among
  // the known ones gives way to the first known one; bulk assignment relies on this by passing an
  // empty text.
  Object.assign(row, photo(ask, known.includes(canonical) ? canonical : known[0]))
  row.revision = ++ask.company.catalogRevision
}

function bulkAssign(ask: CompanyAsk) {
  hostOnly(ask)
  const { company, state, body } = ask
  const keys = new Set(Array.isArray(body.catalogKeys) ? body.catalogKeys.map(text) : [])
  // The cursor is a catalog key: only greater keys are taken, and sorting by the same comparison
  // makes the slice below the next ones in order. An empty cursor starts at the beginning. A scope
  // other than "selected" or "category" takes the whole catalog.
  const rows = [...company.catalog.values()]
    .filter(
      row =>
        !row.deleted &&
        row.catalogKey > text(body.cursor) &&
        (body.scope !== 'selected' || keys.has(row.catalogKey)) &&
        (body.scope !== 'category' || row.product.category === body.category),
    )
    .sort((one, other) => (one.catalogKey < other.catalogKey ? -1 : 1))
  const page = rows.slice(0, number(body.limit) || 100)
  // Rows without a match in the library fall out here and are counted as unchanged below.
  const matches = page.flatMap(row => {
    const product = match(state.library, row.product, body.matchMode === 'name' || body.matchByName === true)
    return product ? [{ row, photos: product.photos.slice(0, number(body.maxImages) || 12) }] : []
  })
  const preview = matches.map(({ row, photos }) => ({
    catalogKey: row.catalogKey,
    images: photos.map(sha256 => image(ask, sha256)),
  }))
  const answer = { ok: true, errors: [] }
  // A dry run must leave before the loop, which is the first step that changes a row.
  if (body.dryRun) return { ...answer, preview, assignments: [], assigned: 0, unchanged: page.length }
  for (const { row, photos } of matches) assign(ask, row, photos, '', body.replace !== false)
  return {
    ...answer,
    preview,
    assignments: matches.map(({ row }) => imagesOf(ask, row)),
    assigned: matches.length,
    unchanged: page.length - matches.length,
  }
}

/**
 * Takes the first library product with photos that fits, so a name found earlier in the library
 * wins over a barcode found later. Empty barcodes never count as equal, or all products without a
 * code would share the same photos.
 */
const match = (library: LibraryProduct[], product: Json, byName: boolean) =>
  library.find(
    one =>
      one.photos.length > 0 &&
      ((one.barcode !== '' && one.barcode === product.barcode) ||
        (byName && one.name.toLowerCase() === text(product.name).toLowerCase())),
  )
