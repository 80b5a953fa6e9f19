/*
 * Works out an exchange without storing it: which pieces come back, which leave, what each side is
 * worth and who owes whom. Both sides are checked against the sale and the catalogue while one
 * StockChanges collects their effect on each stock. Amounts are summed in whole cents and divided
 * by 100 only for the plan. A hash over the whole plan lets the recording step find out whether
 * anything moved since the customer saw it.
 */
import { idOf, listOf, positive, textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { neverPaid } from '../money/never-paid'
import { settledDebt } from '../money/quote'
import { type Piece, pieceOf, priceOf } from './piece'
import { type SoldPiece, saleOfPieces } from './sale'
import type { ExchangePlan, ExchangeRequest, StockChange } from './types'

/** What an exchange comes to: pieces against pieces, the difference first against what the customer owes for the sale. */
export function quoteExchange(request: ExchangeRequest): ExchangePlan {
  // Runs before isOnCredit, which picks the price list by the status found in credit_sales.
  creditStatusRefresh()
  const { sale, items } = saleOfPieces(request.saleId)
  const onCredit = isOnCredit(sale.id)
  const stock = new StockChanges()
  // Returns are booked before replacements. The order in which stocks are first named is the order
  // of stockChanges, and so it is part of the hash.
  const returns = returnedPieces(request, items, stock)
  const replacements = replacementPieces(request, onCredit, stock)
  if (!returns.length || !replacements.length) throw new Error('Escolha a peça devolvida e a peça que vai no lugar.')
  const stockChanges = stock.changes()
  // What comes back may find less than nothing on the shelf: only what is taken must be there.
  if (stockChanges.some(({ before, delta }) => delta < 0 && before + delta < 0))
    throw new Error('Estoque insuficiente da peça substituta. Atualize ou escolha outro tamanho/cor.')

  // The amounts are in currency units, so sumOf takes them back to cents before adding; the
  // comparison below is then between integers.
  const returned = sumOf(returns)
  const replacement = sumOf(replacements)
  // Above zero the customer pays more; below zero part of the returned value is still the
  // customer's.
  const difference = replacement - returned
  // Refused before the difference is handed over.
  const debt = settledDebt(
    sale.id,
    Math.max(0, -difference),
    'Há cobrança Pix/boleto ativa no carnê. Cancele a cobrança no Financeiro antes de abater a diferença da troca.',
  )
  // What settledDebt could not absorb is offered to neverPaid. With 200.00 returned and 150.00
  // taken, the difference is -5000 cents; if debts take 3000, neverPaid is asked about 2000, and
  // if it answers 500 the reduction is 3500.
  const owed = debt.reduce((sum, { amountCents }) => sum + amountCents, 0)
  const debtReduction = owed + neverPaid(sale.id, Math.max(0, -difference - owed))
  // The settlement is the money that really changes hands: -5000 + 3500 leaves -1500, so 15.00
  // goes back to the customer. With a difference of zero or more, nothing is offered to the debt.
  const plan = {
    sale,
    returns,
    replacements,
    returned: returned / 100,
    replacement: replacement / 100,
    difference: difference / 100,
    debtReduction: debtReduction / 100,
    settlement: (difference + debtReduction) / 100,
    debt,
    reason: textOf(request.reason).slice(0, 400),
    priceMode: onCredit ? 'A prazo cadastrado (quando disponível)' : 'À vista',
    stockChanges,
  }
  // The hash covers every field, including the reason, the debts and the stock found before the
  // exchange. Adding, removing or reordering fields of the plan changes it, so a quote made before
  // such a change no longer matches.
  return { ...plan, quoteHash: sha256(JSON.stringify(plan)) }
}

const sumOf = (pieces: readonly { amount: number }[]): number =>
  pieces.reduce((sum, { amount }) => sum + toCents(amount), 0)

/**
 * One row in any status but cancelled is enough to make the sale one on credit.
 */
const isOnCredit = (saleId: number): boolean =>
  statement(state.db, "SELECT 1 FROM credit_sales WHERE sale_id = ? AND status <> 'cancelled'").get(saleId) !==
  undefined

/**
 * Text such as "2", fractions and NaN all fail isSafeInteger, so no quantity is converted
 * silently.
 */
const isCount = (quantity: unknown, most: number): quantity is number =>
  Number.isSafeInteger(quantity) && Number(quantity) >= 1 && Number(quantity) <= most

function returnedPieces(
  request: ExchangeRequest,
  items: readonly SoldPiece[],
  stock: StockChanges,
): ExchangePlan['returns'] {
  // Each sale line may be named once. Two entries for the same line would each be measured against
  // the full remainder and could together exceed it.
  const named = new Set<number>()
  return listOf(request.returns).map(({ saleItemId, quantity, restock }) => {
    const item = items.find(({ id }) => id === saleItemId)
    if (!item || named.has(item.id) || !isCount(quantity, item.remaining))
      throw new Error('Confira a quantidade: há peça que já foi trocada ou não está nesse cupom.')
    named.add(item.id)
    // The choice has no default: a request that leaves it out is refused.
    if (typeof restock !== 'boolean') throw new Error('Escolha se a peça devolvida volta ao estoque.')
    // A closed box is no piece: its stock counts what is in it.
    if (item.stock_quantity > 0 && item.stock_quantity !== item.quantity)
      throw new Error('Escolha uma peça de roupa ou acessório com estoque próprio.')
    const piece = pieceOf(item.product_id, item.variant_id, false)
    // A piece that is set apart adds 0, so it cannot cover a replacement of the same size.
    stock.add(piece, restock ? quantity : 0)
    const { product, variant } = piece
    // Worth is the difference of two running totals, so rounding never adds or loses a cent. A
    // line of 1000 cents for 3 pieces gives 333, then 667 - 333 = 334, then 1000 - 667 = 333.
    const used = item.quantity - item.remaining
    return {
      saleItemId: item.id,
      key: item.key,
      productId: product.id,
      variantId: variant?.id ?? null,
      name: product.name,
      variantName: variant?.name || item.variant_name || '',
      quantity,
      restock,
      amount: (worthOf(item, used + quantity) - worthOf(item, used)) / 100,
      unit: product.unit || 'UN',
      cost: positive(variant?.cost) || positive(product.cost),
    }
  })
}

/** A line that comes back in parts is worth exactly as much as in one go. */
const worthOf = ({ lineCents, quantity }: SoldPiece, pieces: number): number =>
  Math.round((lineCents * pieces) / quantity)

function replacementPieces(
  request: ExchangeRequest,
  onCredit: boolean,
  stock: StockChanges,
): ExchangePlan['replacements'] {
  // The same product and size may appear once; more of it has to be asked for through the
  // quantity.
  const named = new Set<string>()
  return listOf(request.replacements).map(({ productId, variantId, quantity }) => {
    const name = `${idOf(productId)}:${idOf(variantId)}`
    if (!isCount(quantity, 100_000) || named.has(name)) throw new Error('Confira as quantidades das novas peças.')
    named.add(name)
    const piece = pieceOf(productId, variantId, true)
    // Today's price applies, not the one at the time of the sale, and a piece without a price
    // stops the quote.
    const cents = priceOf(piece, onCredit)
    stock.add(piece, -quantity)
    const { product, variant } = piece
    return {
      productId: product.id,
      variantId: variant?.id ?? null,
      name: product.name,
      variantName: variant?.name ?? '',
      quantity,
      unit: product.unit || 'UN',
      price: cents / 100,
      amount: (cents * quantity) / 100,
    }
  })
}

/** What the exchange as a whole does to each stock: a piece that comes back may leave again. */
class StockChanges {
  #changes = new Map<string, StockChange>()

  add({ product, variant }: Piece, delta: number): void {
    // A product without a size gets the key "12:undefined", which keeps its own stock apart from
    // those of its sizes.
    const place = `${product.id}:${variant?.id}`
    const before = (variant ?? product).stock
    // The first "before" is kept and only the delta grows. With 1 on the shelf, 1 coming back and
    // 2 leaving, the entry ends as before 1 and delta -1, which passes the stock check.
    const known = this.#changes.get(place) ?? {
      productId: product.id,
      variantId: variant?.id ?? null,
      before,
      delta: 0,
    }
    this.#changes.set(place, { ...known, delta: known.delta + delta })
  }

  changes = (): StockChange[] => [...this.#changes.values()]
}
