import { idOf, textOf, writtenNumber } from '../../../common/fields'
import { goodsTotal, purchaseTotal } from '../../../common/purchasing/form'
import type { StoredPhotoPage } from '../../../common/purchasing/import'
import { productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import type { PurchaseLineRequest, PurchaseRequest } from '../../stock/purchases/types'
import type { StoredPhotos } from '../entry/records'
import { selectedPages } from './pages'

/** The photos that a purchase comes from, checked together with what was read from them; nothing for one without photos. */
export function checkedPhotos(request: PurchaseRequest): StoredPhotos | undefined {
  const { photoPageIds: ids, photoReviewed } = request
  if (!(Array.isArray(ids) ? ids.length : textOf(ids))) return undefined
  if (photoReviewed !== true) throw new Error('Confira as fotos, produtos e valores antes de registrar.')
  const lines: readonly PurchaseLineRequest[] = Array.isArray(request.items) ? request.items : []
  assertComplete(request, lines)
  lines.forEach(assertStockUnit)

  const pages = selectedPages(ids).map(
    ({ file, name, hash }, at): StoredPhotoPage => ({ file, name, hash, page: at + 1 }),
  )
  // The same photos in another order are the same invoice.
  const key = sha256(
    pages
      .map(({ hash }) => hash)
      .sort()
      .join('|'),
  )
  if (statement(state.db, 'SELECT 1 FROM purchases WHERE photo_import_key = ?').get(key))
    throw new Error('Estas fotos já foram registradas. Abra a nota existente para editar.')
  return { photo_pages_json: JSON.stringify(pages), photo_import_key: key }
}

/** What is missing is NaN where it must be there, and 0 where it may be. */
const figure = (value: unknown, missing = 0): number => (textOf(value) ? writtenNumber(textOf(value)) : missing)

function assertComplete(
  { total, freight, taxes, discount }: PurchaseRequest,
  items: readonly PurchaseLineRequest[],
): void {
  const lines = items.map(({ description, quantity, unitCost }) => ({
    named: textOf(description) !== '',
    quantity: figure(quantity, Number.NaN),
    unitCost: figure(unitCost, Number.NaN),
  }))
  const areWhole = lines.every(
    ({ named, quantity, unitCost }) =>
      named && quantity > 0 && unitCost >= 0 && Number.isFinite(quantity) && Number.isFinite(unitCost),
  )
  if (!lines.length || !areWhole) throw new Error('Confira a descrição, quantidade e custo de todos os itens da nota.')
  const added = { freight: figure(freight), taxes: figure(taxes), discount: figure(discount) }
  const sum = purchaseTotal(goodsTotal(lines), added)
  if (!(sum > 0 && Math.abs(sum - figure(total, Number.NaN)) <= 0.011))
    throw new Error('O total da nota deve corresponder aos itens e valores adicionais.')
}

const unitOf = (unit: unknown): string => (textOf(unit) || 'UN').toUpperCase()

/** The paper counts in the supplier's units, and nobody has compared them yet with those of the stock. */
function assertStockUnit({ productId, updateStock, unit }: PurchaseLineRequest): void {
  const id = idOf(productId)
  if (updateStock === false || (updateStock !== true && !id)) return
  const product = productById(id)
  if (product?.active !== 1 || product.deleted_at)
    throw new Error('Vincule cada item marcado para estoque a um produto ativo.')
  if (unitOf(product.unit) !== unitOf(unit))
    throw new Error(
      'A unidade da nota difere do cadastro. Converta a quantidade e o custo para a unidade do produto antes de atualizar o estoque.',
    )
}
