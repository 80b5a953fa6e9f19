/*
 * Turns a confirmed quote into stored facts. recordExchange checks the right and the request id,
 * then, inside one transaction, either returns the receipt the same request already produced or
 * lets store do the work. store quotes again and refuses if the hash differs, and its remaining
 * checks come before its first insert. The return row is written first because its items need its
 * id; goods, debt and money follow, then the receipt, the audit entry and the message for the
 * other computers. The catalogue is told only after the transaction has ended.
 */
import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import { textOf } from '../../../common/fields'
import type { Approver } from '../../access/authorize'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { afterCatalogChange } from '../../catalog/after-change'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { productById } from '../../catalog/product-rows'
import { localRegisterCode } from '../../computer/register-code'
import { durably } from '../../database/durable'
import { type customers, productReturnItems, productReturns } from '../../database/schema/customers'
import { fashionExchanges } from '../../database/schema/returns'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { moveGoods } from '../../stock/movement'
import { productReturnDetails } from '../goods/details'
import { sendSaleAgain } from '../goods/sale'
import { returnCustomerKey } from '../keys'
import { reduceDebt } from '../money/debt'
import { enqueueProductReturnOutbox } from '../outbox'
import { newReturnNumber } from '../records'
import { authorizeProductReturn } from '../rights'
import { asMovements } from '../stock-transport'
import { productReturnCloudPayload } from '../sync/payload'
import { quoteExchange } from './quote'
import { exchangeOfRequest, soldSale } from './sale'
import { authorizeRefund, settleDifference } from './settle'
import type { ExchangeConfirmation, ExchangeMethod, ExchangePlan, ExchangeReceipt, ReturnedPiece } from './types'

/** Exchanges pieces as they were quoted: stock, debt, money and the note for the other computers, in one transaction. */
export function recordExchange(request: ExchangeConfirmation): ExchangeReceipt {
  // This runs before anything has checked the request, hence the guards. A restock that is not
  // exactly true counts as set apart and asks for returns_manage.
  const setsApart = Array.isArray(request.returns) && request.returns.some(piece => piece?.restock !== true)
  const approver = authorizeProductReturn(setsApart ? 'returns_manage' : 'returns', request.pin)
  // A missing id becomes an empty text, which the pattern refuses. The id is what recognises a
  // repeated request, so the caller must keep it when sending again.
  const requestId = String(request.requestId ?? '')
  if (!/^[\w:-]{12,120}$/.test(requestId)) throw new Error('Reabra a troca para gerar um identificador válido.')
  // The PIN and the payment confirmation are left out of the signature, so a repeat that differs
  // only in those still gets the stored receipt.
  const hash = signatureOf(request)
  // The lookup and the store share the transaction: a request id is either known with its receipt
  // or has left nothing behind.
  const receipt = durably(state.db, () => {
    const known = exchangeOfRequest(requestId)
    if (known && known.hash !== hash) throw new Error('Esta troca já foi concluída com outros dados.')
    return known ? { ...known.receipt, deduplicated: true as const } : store(request, hash, approver)
  })
  const pieces = [...receipt.returns, ...receipt.replacements]
  // A product can both come back and leave, so the ids are made unique. This also runs for a
  // repeated request.
  const ids = [...new Set(pieces.map(({ productId }) => productId))]
  afterCatalogChange({ ids, reason: 'da devolução na troca de peças', source: 'fashion-exchange' })
  return receipt
}

/**
 * The property order is fixed here, but returns and replacements are hashed as sent; a repeat must
 * keep their order.
 */
const signatureOf = ({ saleId, returns, replacements, reason, paymentMethod, quoteHash }: ExchangeConfirmation) =>
  sha256(JSON.stringify({ saleId, returns, replacements, reason, paymentMethod, quoteHash }))

/**
 * Typed as unknown so that includes accepts an unchecked value, while satisfies still holds the
 * list to ExchangeMethod.
 */
const methods: readonly unknown[] = ['cash', 'pix', 'debit', 'credit', 'other'] satisfies ExchangeMethod[]

function store(request: ExchangeConfirmation, hash: string, approver: Approver): ExchangeReceipt {
  // Quoted again inside the transaction, so the prices, stocks and debts that are checked are the
  // ones the writes below build on.
  const plan = quoteExchange(request)
  const { settlement } = plan
  if (plan.reason.length < 3) throw new Error('Informe o motivo da troca.')
  // The stock before the exchange is part of the hash, so another sale of the same piece since the
  // quote is enough to refuse.
  if (plan.quoteHash !== request.quoteHash)
    throw new Error('Preço ou estoque mudou. Confira novamente o resumo antes de confirmar.')
  // Needed even when no money moves, because the return row stores the session id.
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Abra o caixa para registrar a troca.')
  // An even exchange has a settlement of 0 and needs no confirmation.
  if (settlement && request.paymentConfirmed !== true)
    throw new Error('Confirme o recebimento ou a devolução da diferença.')
  const method = request.paymentMethod ?? 'cash'
  if (!methods.includes(method)) throw new Error('Selecione a forma de acerto da diferença.')
  // Only money going back needs this right; the amount is passed as a positive number, so a
  // settlement of -15 asks for 15.
  if (settlement < 0) authorizeRefund(request.pin, method, -settlement, session)

  const { db, currentOperator: operator } = state
  // One stamp serves every row of the exchange, so they all carry the same moment.
  const stamp = now()
  const number = newReturnNumber('TROCA', stamp)
  // The plan holds just a few fields of the sale; the customer id and sync_uuid needed below come
  // from the full row.
  const sale = soldSale(plan.sale.id)
  const syncUuid = randomUUID()
  const returnId = insertRow(db, productReturns, {
    local_uuid: request.requestId,
    sync_uuid: syncUuid,
    return_number: number,
    ...customerOf(sale),
    sale_id: sale.id,
    sale_sync_uuid: textOf(sale.sync_uuid),
    reason_notes: notesOf(plan),
    refund_status: settlement < 0 ? 'manual' : 'not_requested',
    cash_session_id: session.id,
    work_shift: session.work_shift ?? '',
    operator_id: operator?.id ?? null,
    operator_name: operator?.name ?? '',
    operator_role: operator?.role ?? '',
    approved_by_id: approver.id,
    approved_by_name: approver.name,
    origin_device_fingerprint: deviceFingerprint(),
    origin_device_name: hostname(),
    origin_register_code: localRegisterCode(),
    total_quantity: piecesIn(plan.returns),
    restock_quantity: piecesIn(plan.returns.filter(({ restock }) => restock)),
    quarantine_quantity: piecesIn(plan.returns.filter(({ restock }) => !restock)),
    created_at: stamp,
    updated_at: stamp,
  })
  // Must follow the insert above, since each item row points to returnId.
  movePieces(plan, { returnId, number, saleNumber: sale.number, stamp })
  reduceDebt(plan.debt, sale.customer_id ?? 0, stamp)
  // The sign goes along: above zero is money received, below zero money handed back.
  if (settlement) settleDifference({ session, sale, number, amount: settlement, method, approver, stamp })

  // The cost of each returned piece is dropped here, so neither the stored receipt nor the audit
  // entry carries it.
  const receipt: ExchangeReceipt = {
    number,
    createdAt: stamp,
    operator: operator?.name ?? '',
    sale: plan.sale,
    returns: plan.returns.map(({ cost, ...piece }) => piece),
    replacements: plan.replacements,
    returned: plan.returned,
    replacement: plan.replacement,
    difference: plan.difference,
    debtReduction: plan.debtReduction,
    settlement,
    paymentMethod: method,
    reason: plan.reason,
    returnId,
  }
  // The Host hears which installment became less, where it was the former one's.
  const debt = plan.debt.map(({ id, creditSaleId, amountCents }) => ({ id, creditSaleId, amountCents }))
  if (debt.length) sendSaleAgain(sale.id!, stamp)
  // The debts are stored inside the receipt but taken out again when it is read back. The request
  // id and hash in this row are what a repeated request is compared with.
  insertRow(db, fashionExchanges, {
    request_id: request.requestId,
    payload_hash: hash,
    return_id: returnId,
    sale_id: sale.id,
    receipt_json: JSON.stringify({ ...receipt, debt }),
    created_at: stamp,
  })
  audit(operator?.id, 'fashion.exchange', receipt)
  // Comes after movePieces because the payload is built from the return as it now stands in the
  // database.
  tellOthers(returnId, syncUuid, stamp)
  return receipt
}

const piecesIn = (pieces: readonly Pick<ReturnedPiece, 'quantity'>[]): number =>
  pieces.reduce((sum, { quantity }) => sum + quantity, 0)

function customerOf(sale: { customer_id: number | null; customer_name: string | null }) {
  // A sale without a customer, or whose customer row is gone, gives a null id and an empty key;
  // the name then falls back to the one on the sale, and last to "Consumidor".
  const customer = statement<RowOf<typeof customers>>(state.db, 'SELECT * FROM customers WHERE id = ?').get(
    sale.customer_id,
  )
  return {
    customer_id: customer?.id ?? null,
    customer_key: customer ? returnCustomerKey(customer) : '',
    customer_name: textOf(customer?.name) || textOf(sale.customer_name) || 'Consumidor',
  }
}

function notesOf({ reason, replacements, difference }: ExchangePlan): string {
  // trim removes the space that an empty variantName would leave at the end.
  const list = replacements.map(({ quantity, name, variantName }) => `${quantity}x ${name} ${variantName}`.trim())
  return `Troca de peças • ${reason} • substitutas: ${list.join(', ')} • diferença R$ ${difference.toFixed(2)}`
}

type Exchange = { returnId: number; number: string; saleNumber: string; stamp: string }

/** Each piece travels to the other computers as a movement: a stock that was counted would undo their sales. */
function movePieces({ returns, replacements }: ExchangePlan, { returnId, number, saleNumber, stamp }: Exchange): void {
  for (const piece of returns) {
    const { productId, variantId, quantity, restock } = piece
    // False for a piece that is set apart: no goods are moved for it.
    const moved = restock && moveGoods(productId, quantity, { variantId, reason: `Devolução ${number}`, stamp })
    // Read after the movement, so it is the stock afterwards. With 4 on the shelf and 2 coming
    // back, the row says before 4, after 6; set apart, it says 4 and 4 with a delta of 0.
    const stock = stockOf(productId, variantId)
    insertRow(state.db, productReturnItems, {
      return_id: returnId,
      item_sync_uuid: randomUUID(),
      product_id: productId,
      product_catalog_key: sharedCatalogKeyForProduct(productById(productId)!),
      product_name: piece.name,
      variant_id: variantId,
      variant_name: piece.variantName,
      quantity,
      unit: piece.unit,
      reason_code: 'other',
      condition_code: piece.key,
      destination: restock ? 'restock' : 'quarantine',
      inventory_origin: 'customer',
      stock_delta: restock ? quantity : 0,
      stock_before: moved ? moved.before : stock,
      stock_after: stock,
      unit_cost: piece.cost,
      quarantine_status: restock ? '' : 'pending',
      created_at: stamp,
      updated_at: stamp,
    })
  }
  const reason = `Saída de peça • ${number} • venda ${saleNumber}`
  // Replacements leave after the returns are in, so a size with 0 on the shelf can take back 1 and
  // give out 1.
  for (const { productId, variantId, quantity } of replacements)
    moveGoods(productId, -quantity, { variantId, reason, stamp })
}

/**
 * A size has its own stock in product_variants; without one the product's counts. The row must
 * exist, as no missing one is handled.
 */
const stockOf = (productId: number, variantId: number | null): number =>
  statement<{ stock: number }>(
    state.db,
    variantId ? 'SELECT stock FROM product_variants WHERE id = ?' : 'SELECT stock FROM products WHERE id = ?',
  ).get(variantId ?? productId)!.stock

/** The return tells what was exchanged; the stock is told by its movements alone. */
function tellOthers(returnId: number, returnSyncUuid: string, stamp: string): void {
  const sent = productReturnCloudPayload(productReturnDetails(returnId))
  // The delta is set to 0 only in the message; the stored item rows keep theirs.
  const items = sent.items.map(item => ({ ...item, disposition: 'internal_adjustment', stockDelta: 0 }))
  // The order of the spreads matters: the rewritten items replace those in sent, and asMovements
  // has the last word on any field it shares.
  const payload = { ...sent, items, ...asMovements }
  enqueueProductReturnOutbox({ returnSyncUuid, action: 'return.record', payload, stamp })
}
