/*
 * Carries out what the phone asks of the purchase list: planning an item or taking it off. Both
 * commands find their row by its id, or else by the product's newest row still to be bought.
 * Planning writes the row here, while removal is left to `removeFromPurchaseList`. A refusal is
 * thrown as an error with a Portuguese message.
 */
import type { Fields } from '../../../common/fields'
import { said, sent, sentId, sentText } from '../../../common/said'
import { resolveRemoteProductReference } from '../../catalog/keys/references'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { purchaseListItems } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { CommandHandlers, CommandResult } from '../../sync/commands/command'
import { listed, type PurchaseListItem } from './automatic'
import { removeFromPurchaseList } from './edit'
import { assertWhole, costOf, purchaseListOptions, quantityOf } from './goods'

/** The phone shows this computer's own list, so the ids that it sends are those of here. */
const productOf = (payload: Fields): ProductRow | null => resolveRemoteProductReference(payload, { ownIds: true })

/**
 * Finds rows of any status, so an item already taken off can be planned again.
 */
const itemById = (id: number): PurchaseListItem | undefined =>
  statement<PurchaseListItem>(state.db, 'SELECT * FROM purchase_list_items WHERE id = ?').get(id)

/**
 * Sizes are not told apart: of several listed rows of a product, the one with the highest id is
 * taken.
 */
const newestOf = (product: ProductRow | null): PurchaseListItem | undefined =>
  product
    ? statement<PurchaseListItem>(
        state.db,
        `SELECT * FROM purchase_list_items WHERE product_id = ? AND ${listed} ORDER BY id DESC LIMIT 1`,
      ).get(product.id)
    : undefined

function plan(payload: Fields): CommandResult {
  const listId = sentId(payload, 'listId', 'id', 'sourceMasterId')
  const named = listId ? null : productOf(payload)
  const item = listId ? itemById(listId) : newestOf(named)
  // An id that matches no row falls back on the product named in the payload, and a new row is
  // then made for it.
  const product = item ? productById(item.product_id) : (named ?? productOf(payload))
  if (!product) throw new Error('Produto local não encontrado.')

  const options = purchaseListOptions({ productId: product.id })
  const quantity = sent(payload, 'quantity', 'requested_quantity')
  const cost = sent(payload, 'unitCost', 'unit_cost')
  const status = sent(payload, 'status')
  const stamp = now()
  // The spreads below need values that were not sent to be absent, or they would overwrite the
  // defaults. Any status sent other than `ordered` becomes `open`.
  const asked = said({
    requested_quantity: quantity === undefined || quantity === '' ? undefined : quantityOf(quantity),
    unit_cost: (cost !== undefined && cost !== '' && costOf(cost)) || undefined,
    note: sentText(payload, 1000, 'note'),
    status: status === undefined ? undefined : status === 'ordered' ? 'ordered' : 'open',
  })
  if (asked.requested_quantity) assertWhole(asked.requested_quantity, options)
  if (!item)
    return {
      listId: insertRow(state.db, purchaseListItems, {
        ...{ product_id: product.id, supplier_id: supplierOf(product), unit_cost: product.cost, ...asked },
        ...{ source: 'remote', created_at: stamp, updated_at: stamp },
      }),
    }
  // Checked even if just a note is sent: with 5 planned and 5 received, the change is refused.
  const { requested_quantity = item.requested_quantity } = asked
  if (requested_quantity <= item.received_quantity)
    throw new Error('A quantidade planejada deve ser maior que a quantidade já recebida.')
  // Spread before `asked`, so a status that was sent wins over the reopening. Source `remote`
  // makes `untouched` false, and the automatic list then leaves the row alone.
  const reopened = ['open', 'ordered'].includes(item.status) ? {} : { status: 'open' }
  updateRow(state.db, purchaseListItems, item.id, { ...reopened, ...asked, source: 'remote', updated_at: stamp })
  return { listId: item.id }
}

/** An older file may name a supplier that it no longer has. */
const supplierOf = ({ supplier_id }: ProductRow): number | null =>
  statement<{ id: number }>(state.db, 'SELECT id FROM suppliers WHERE id = ?').get(supplier_id)?.id ?? null

function takeOff(payload: Fields): CommandResult {
  const listId = sentId(payload, 'listId')
  const item = listId ? itemById(listId) : newestOf(productOf(payload))
  if (!item) throw new Error('Item da lista não informado ou já removido.')
  removeFromPurchaseList({ listId: item.id })
  return { listId: item.id, removed: true }
}

export const purchaseListCommands: CommandHandlers = {
  'purchase_list.update': { run: plan, exchange: 'phone' },
  'purchase_list.remove': { run: takeOff, exchange: 'phone' },
}
