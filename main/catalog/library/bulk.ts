/*
 * Links library photos to one page of products at a time. Local rows are chosen by scope and
 * published where needed, then a single request lets the cloud match photos to them. A dry run
 * turns the answer into a preview; otherwise two workers apply the linked photos here, sharing the
 * per-product queue with single changes. Catalog keys tie the two sides together, so they are
 * ensured before rows are read and compared in lower case. The tenant context taken at the start
 * is checked again before each local change.
 */
import { cleanCatalogKey } from '../../../common/catalog/identity'
import { idOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import type { DeviceRoleState } from '../../../common/people/device-role'
import { publishProducts } from '../../changes/schedule'
import { deviceSecurityPayload } from '../../computer/identity'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantContextChanged } from '../../frame/tenant-context'
import { clampWindowValue } from '../../frame/values'
import type { CloudRecord } from '../../server/request'
import type { PublishedProducts } from '../../sync/catalog/upload/publish'
import { ensureSharedCatalogKeys } from '../keys/product-binding'
import { cloudFailure, libraryRequest, libraryUser } from './access'
import { applyImageLibraryAssignmentToLocal, scheduleImageLibraryProductSync } from './apply-local'
import { imageLibraryAssignmentImages } from './images'
import { runImageLibraryProductMutation } from './mutations'

export type LibraryBulkApply = {
  scope?: 'all' | 'selected' | 'category'
  productIds?: number[]
  category?: string
  /** The last key of the page before. */
  cursor?: string
  /**
   * Products per page, held between 1 and 200; 100 if left out. A selection is not paged by it.
   */
  limit?: number
  maxImages?: number
  matchMode?: 'auto' | 'code' | 'name'
  matchByName?: boolean
  replace?: boolean
  /** Tells what would be linked and changes no product. */
  dryRun?: boolean
}

/**
 * The key is already in lower case, as the queries return it.
 */
type LocalRow = { id: number; catalogKey: string }
type Scope = { scope: 'all' | 'selected' | 'category'; ids: number[]; category: string }

const mostSelected = 200
const live = "active = 1 AND COALESCE(deleted_at, '') = ''"
/**
 * Holds one placeholder, so a query that includes it must also bind the category. NOCASE folds
 * ASCII letters only: "Pizza" finds "PIZZA", but "Pão" does not find "PÃO".
 */
const inCategory = "trim(COALESCE(category, '')) = ? COLLATE NOCASE"

/** Links the library's photos to many products, page by page. */
export async function applyImageLibraryInBulk(request: LibraryBulkApply = {}) {
  const { deviceRole, context, operator } = libraryUser()
  const wanted = scopeOf(request)
  // Replacing is the default and only an explicit false adds to the gallery; a dry run needs an
  // explicit true.
  const replace = request.replace !== false
  const dryRun = request.dryRun === true
  const cursor = textOf(request.cursor).toLowerCase()
  const limit = clampWindowValue(request.limit ?? 100, 1, 200)
  // Must come before the rows are read, because products without a key of 64 characters are left
  // out of them.
  await ensureSharedCatalogKeys()
  const rows = imageLibraryBulkLocalRows(wanted, cursor, limit)
  const totalCandidates = imageLibraryBulkTotal(wanted)
  // For the other scopes an empty page is no error: it is also what follows the last page.
  if (wanted.scope === 'selected' && !rows.length)
    throw new Error('Nenhum dos produtos selecionados está disponível no catálogo ativo.')

  let catalogSync: PublishedProducts = { ok: true, skipped: true, reason: 'catalog_products_already_current' }
  try {
    const productIds = rows.map(({ id }) => id)
    // Comes before the bulk request because the cloud can only link products that it has. A dry
    // run publishes too, and a failure here ends the call with 503 before any photo is linked.
    if (productIds.length) catalogSync = await publishProducts(productIds, context, { onlyUnsent: true })
  } catch (error) {
    const fallback = 'Os produtos ainda não foram publicados no catálogo Cloud. Sincronize e tente novamente.'
    return { ok: false as const, status: 503, error: messageOf(error) || fallback, totalCandidates, deviceRole }
  }

  let answer: CloudRecord
  try {
    answer = await libraryRequest('/api/image-library/bulk-assign', {
      method: 'POST',
      timeout: 180_000,
      body: deviceSecurityPayload({
        scope: wanted.scope,
        ...(wanted.scope === 'selected' && { catalogKeys: rows.map(({ catalogKey }) => catalogKey) }),
        ...(wanted.scope === 'category' && { category: wanted.category }),
        cursor,
        limit,
        maxImages: clampWindowValue(request.maxImages ?? 12, 1, 12),
        ...matching(request),
        confirmNameMatches: request.matchByName === true && !dryRun,
        replace,
        dryRun,
      }),
    })
  } catch (error) {
    const failure = cloudFailure(error, 'Não foi possível processar a atualização em massa da Biblioteca.')
    return { ...failure, totalCandidates, deviceRole }
  }
  const page: Page = { wanted, rows, totalCandidates, answer, catalogSync, deviceRole }
  // Nothing after this point touches local photos in a dry run.
  return dryRun ? previewOf(page) : linkHere(page, replace, context, operator.id)
}

/** What the cloud answered about a page of products. */
type Page = {
  wanted: Scope
  rows: readonly LocalRow[]
  totalCandidates: number
  answer: CloudRecord
  catalogSync: PublishedProducts
  deviceRole: DeviceRoleState
}

const keyIn = (row: CloudRecord) => textOf(row.catalogKey).toLowerCase()

function previewOf({ rows, totalCandidates, answer, catalogSync, deviceRole }: Page) {
  // A preview row whose key is not on this page gets a null productId.
  const ids = new Map(rows.map(({ id, catalogKey }) => [catalogKey, id]))
  return {
    ...answer,
    preview: listIn(answer.preview).map(row => ({ ...row, productId: ids.get(keyIn(row)) ?? null })),
    ok: answer.ok !== false,
    total: totalCandidates,
    totalCandidates,
    localCandidates: rows.length,
    catalogSync,
    deviceRole,
  }
}

/** Gives the products here the photos that the cloud has linked to them. */
async function linkHere(page: Page, replace: boolean, context: TenantRequestContext, operatorId: number) {
  const { wanted, rows, totalCandidates, answer, catalogSync, deviceRole } = page
  const assignments = new Map(listIn(answer.assignments).map(row => [keyIn(row), row]))
  // With a list from the cloud, only the products in it are worked on. Without one, all rows of
  // the page are, and applyAll asks the cloud about each product by its key.
  const linked = Array.isArray(answer.assignments) ? rows.filter(row => assignments.has(row.catalogKey)) : rows
  const { localProducts, localErrors } = await applyAll(linked, assignments, replace, context)
  const changed = localProducts.filter(product => !product.unchanged).map(({ productId }) => productId)
  const cloudAssigned = Number(answer.assigned) || 0
  const localUnchanged = localProducts.length - changed.length
  // If the tenant changed while photos were arriving, neither the sync nor the audit entry may
  // land under the new one.
  if (!tenantContextChanged(context)) {
    if (changed.length) scheduleImageLibraryProductSync(changed)
    // The photos are already in place, so a failing audit is only logged and the result still
    // returned.
    try {
      audit(operatorId, 'image_library.bulk_applied', {
        scope: wanted.scope,
        requested: rows.length,
        cloudAssigned,
        cloudUnchanged: Number(answer.unchanged) || 0,
        returnedAssignments: assignments.size,
        localApplied: localProducts.length,
        localUnchanged,
        localErrors: localErrors.length,
        category: wanted.category,
        replace,
      })
    } catch (error) {
      appendRuntimeLog(`Biblioteca: auditoria da atualização em massa pendente: ${messageOf(error)}`)
    }
  }
  // The answer is spread first so that the local counts and lists win over fields of the same
  // name; errors joins the cloud's own with the local ones.
  return {
    ...answer,
    ok: answer.ok !== false,
    total: totalCandidates,
    totalCandidates,
    cloudAssigned,
    localApplied: localProducts.length,
    localUnchanged,
    localProducts,
    localErrors,
    errors: [...(Array.isArray(answer.errors) ? answer.errors : []), ...localErrors],
    syncScheduled: changed.length > 0,
    catalogSync,
    deviceRole,
  }
}

const listIn = (value: unknown): CloudRecord[] => (Array.isArray(value) ? value.map(recordOf) : [])

/**
 * An unknown mode counts as none: then matchByName true gives 'auto' and anything else gives
 * 'code'. A known mode is kept whatever matchByName says.
 */
function matching({ matchMode, matchByName }: LibraryBulkApply) {
  const byName = matchByName === true
  const known = matchMode && ['auto', 'code', 'name'].includes(matchMode)
  return { matchMode: known ? matchMode : byName ? 'auto' : 'code', matchByName: byName }
}

/**
 * Gives each scope only the fields it uses, and throws when a selection has no valid id or a
 * category has no name.
 */
function scopeOf({ scope, productIds = [], category }: LibraryBulkApply): Scope {
  if (scope === 'selected') {
    const ids = [...new Set(productIds.map(idOf).filter(Boolean))]
    if (!ids.length) throw new Error('Selecione ao menos um produto para atualizar as imagens.')
    return { scope, ids, category: '' }
  }
  // A missing or unknown scope also means the whole catalog.
  if (scope !== 'category') return { scope: 'all', ids: [], category: '' }
  if (!textOf(category)) throw new Error('Informe a categoria desejada.')
  return { scope, ids: [], category: textOf(category) }
}

function imageLibraryBulkLocalRows({ scope, ids, category }: Scope, cursor: string, limit: number): LocalRow[] {
  const { db } = state
  const columns = 'SELECT id, lower(cloud_sync_key) AS catalogKey FROM products'
  // A selection ignores cursor and limit and is cut to its first 200 ids. Passing the ids as one
  // JSON text keeps the statement the same for any number of them.
  if (scope === 'selected') {
    const rows = statement<LocalRow>(
      db,
      `${columns} WHERE id IN (SELECT value FROM json_each(?)) AND ${live} AND length(cloud_sync_key) = 64`,
    ).all(JSON.stringify(ids.slice(0, mostSelected)))
    // SQL promises no order for IN, so the order of the selection is restored here.
    return rows.sort((one, other) => ids.indexOf(one.id) - ids.indexOf(other.id))
  }
  const among = scope === 'category' ? `AND ${inCategory}` : ''
  // Pages go by key, not by offset: each starts after the last key of the one before, so products
  // added or removed meanwhile do not shift it. The values must be bound as cursor, category,
  // limit.
  return statement<LocalRow>(
    db,
    `${columns} WHERE ${live} AND length(cloud_sync_key) = 64 AND lower(cloud_sync_key) > ? ${among}
     ORDER BY catalogKey LIMIT ?`,
  ).all(cleanCatalogKey(cursor), ...(scope === 'category' ? [category] : []), limit)
}

/**
 * Counts the whole scope, not the page. For a selection it is the number of distinct ids asked
 * for: three chosen with one deleted still give 3, though only two rows are found.
 */
function imageLibraryBulkTotal({ scope, ids, category }: Scope): number {
  if (scope === 'selected') return ids.length
  const among = scope === 'category' ? `AND ${inCategory}` : ''
  const sql = `SELECT count(*) AS total FROM products WHERE ${live} ${among}`
  return statement<{ total: number }>(state.db, sql).get(...(scope === 'category' ? [category] : []))!.total
}

type Applied = { productId: number; catalogKey: string; imagePath: string; downloaded: number; unchanged: boolean }
type LocalError = { productId: number; catalogKey: string; message: string }

async function applyAll(
  rows: readonly LocalRow[],
  assignments: ReadonlyMap<string, CloudRecord>,
  replace: boolean,
  context: TenantRequestContext,
) {
  const localProducts: Applied[] = []
  const localErrors: LocalError[] = []
  // A copy, because the workers empty it while the caller still needs its rows.
  const waiting = [...rows]

  const applyOne = async ({ id, catalogKey }: LocalRow) => {
    // Checked for each product, since the tenant may change during a long run.
    assertTenantRequestContext(context)
    const assignment =
      assignments.get(catalogKey) ??
      (await libraryRequest(`/api/image-library/catalog-product?catalogKey=${catalogKey}`, { timeout: 45_000 }))
    // A product without usable photos is left alone and appears neither among the applied nor
    // among the errors.
    if (!imageLibraryAssignmentImages(assignment).length) return
    // No sync per product: linkHere schedules one for all the changed products together.
    const options = { replace, schedule: false }
    const { imagePath, downloaded, unchanged } = await applyImageLibraryAssignmentToLocal(
      id,
      assignment,
      context,
      options,
    )
    localProducts.push({ productId: id, catalogKey, imagePath, downloaded, unchanged })
  }
  // Both workers take from the same list. Taking a row involves no await, so no row is taken
  // twice.
  const work = async () => {
    for (let row = waiting.shift(); row; row = waiting.shift()) {
      const current = row
      try {
        await runImageLibraryProductMutation(current.id, () => applyOne(current))
      } catch (error) {
        // One product's failure is noted and the worker goes on with the next.
        localErrors.push({ productId: current.id, catalogKey: current.catalogKey, message: messageOf(error) })
      }
    }
  }
  // Two at a time, so the results are in order of completion and not in that of the rows.
  await Promise.all([work(), work()])
  return { localProducts, localErrors }
}
