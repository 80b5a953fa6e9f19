/*
 * Works out what a return is worth and how that is settled, without recording the return. The
 * asked lines are matched to lines of the sale and priced; their sum goes first against open
 * installments, then against what was never paid, and the rest is what can be handed over. All of
 * it forms one plan with a hash. recordReturnMoney later carries out that same plan and compares
 * the hash, so the order of steps and the fields in the plan matter to both.
 */
import { type Fields, idOf, listOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { toCents } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { CreditDisposition } from '../../../common/selling/returns'
import { productById } from '../../catalog/product-rows'
import { hasLiveCharge } from '../../credit/live-charge'
import type { CreditInstallmentRow } from '../../credit/rows'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { goodsTarget } from '../../stock/goods-target'
import { isTakenIn, sizeOnSale } from '../goods/line'
import { neverPaid } from './never-paid'
import { payingSession } from './refund'
import { saleReturnDetail } from './sale-detail'
import type { ReturnableSaleLine, ReturnFinancialPlan, ReturnQuoteRequest } from './types'

const dispositions: readonly unknown[] = ['credit', 'cash', 'pix', 'none'] satisfies CreditDisposition[]

/**
 * What the customer gets back for lines of a sale: first their debt for it becomes smaller, the rest is handed over. Asked
 * before any row of the return exists, which would count as brought back already.
 */
export function quoteReturnMoney(request: ReturnQuoteRequest): ReturnFinancialPlan {
  // Comes before all reading, because settledDebt chooses installments by their stored status.
  creditStatusRefresh()
  const { sale, items } = saleReturnDetail(request.saleId)
  const lines = quotedLines(listOf(request.items), items)
  if (!lines.length) throw new Error('Selecione pelo menos um item da venda.')
  const customer = customerOf(request.customerId, sale.customerId)
  const amountCents = lines.reduce((sum, line) => sum + line.amountCents, 0)
  const debt = settledDebt(sale.id, amountCents)
  const owed = debt.reduce((sum, part) => sum + part.amountCents, 0)
  // Goods for 10000 with 3000 still owed leave 7000 to ask about. If only 5000 came in and is
  // still there, neverPaid gives 2000, so debtCents is 5000 and 5000 is left to hand over.
  const debtCents = owed + neverPaid(sale.id, amountCents - owed)
  // A missing choice counts as none, and the amount left is then only noted as open.
  const disposition = request.creditDisposition ?? 'none'
  if (!dispositions.includes(disposition)) throw new Error('Escolha crédito, dinheiro ou PIX.')
  const left = amountCents - debtCents
  // Called for its refusals alone: a closed till or too little cash stops the quote. With nothing
  // left to hand over, the drawer is not asked.
  if (left && (disposition === 'cash' || disposition === 'pix')) payingSession(disposition, left)
  const plan = {
    sale,
    customer,
    lines,
    amountCents,
    debtCents,
    creditCents: disposition === 'credit' ? left : 0,
    availableSettlementCents: left,
    disposition,
    debt,
  }
  // The hash covers the full installment rows in debt, the names and the chosen disposition. Any
  // change to these, or to the order of the fields, gives another hash, and a request that carries
  // the old one is refused.
  return { ...plan, quoteHash: sha256(JSON.stringify(plan)) }
}

/** The page and other callers may name a product instead of the sale's line. */
function quotedLines(asked: readonly Fields[], items: readonly ReturnableSaleLine[]): ReturnFinancialPlan['lines'] {
  // Holds the sale lines already used in this request. A second entry for the same line is refused
  // even if both quantities together would fit.
  const taken = new Set<number>()
  return asked.map(wanted => {
    const item = itemOf(wanted, items)
    const quantity = decimals(Number(wanted.quantity), 6)
    // Written as not greater than zero so that NaN from a missing quantity fails too. The small
    // slack lets float remainders pass: 0.3 less 0.1 is a little under 0.2, yet 0.2 may come back.
    if (!item || taken.has(item.id!) || !(quantity > 0) || quantity > item.remaining + 0.0000001)
      throw new Error('Confira os itens e quantidades da venda: não é permitido devolver o mesmo item duas vezes.')
    taken.add(item.id!)
    const refusal = refusalOf(item)
    if (refusal) throw new Error(`${item.description}: ${refusal}`)
    // The difference of two rounded totals, not a rounded share. Three pieces for 1000 cents,
    // returned singly, give 333, 334 and 333, which is 1000 again; rounding each alone would lose
    // a cent.
    const amountCents = amountOf(item, item.returnedQuantity + quantity) - amountOf(item, item.returnedQuantity)
    const destination = (wanted.destination || 'restock') as ReturnFinancialPlan['lines'][number]['destination']
    // Told now, while the money is still in the drawer.
    if (!item.financialOnly && !item.returnableId && destination !== 'loss')
      goodsTarget(item.product_id!, item.variant_id)
    return {
      saleItemId: item.id!,
      productId: item.product_id,
      variantId: item.variant_id || null,
      name: item.description,
      quantity,
      amountCents,
      amount: amountCents / 100,
      financialOnly: item.financialOnly,
      destination: item.financialOnly ? 'financial_only' : destination,
      returnableId: item.returnableId,
    }
  })
}

/**
 * The sale line's id wins. Without it, product and variant must fit exactly one line that still
 * has something to return; two such lines are ambiguous and give undefined, which quotedLines
 * refuses.
 */
function itemOf(wanted: Fields, items: readonly ReturnableSaleLine[]): ReturnableSaleLine | undefined {
  const saleItemId = idOf(wanted.saleItemId)
  if (saleItemId) return items.find(({ id }) => id === saleItemId)
  const product = idOf(wanted.productId ?? wanted.product_id)
  const variant = idOf(wanted.variantId ?? wanted.variant_id)
  const same = items.filter(
    item => item.product_id === product && (item.variant_id || 0) === variant && item.remaining > 0,
  )
  return same.length === 1 ? same[0] : undefined
}

/** What a line was made of cannot be told from its product any more. */
const composed: readonly unknown[] = ['recipe', 'autoparts_kit', 'fraction_variant']

/** Why a line cannot be taken back here; empty where it can. */
export function refusalOf(item: ReturnableSaleLine): string {
  if (item.product_type_snapshot === 'service' && !item.financialOnly)
    return 'Este item é um serviço. Confira o acerto na ordem de serviço antes de devolver.'
  if (composed.includes(storedRecord(item.lot_summary).type))
    return 'Este item possui composição ou estoque fracionado. Confira o estoque com o administrador antes de registrar a devolução.'
  // Where only money comes back, the state of the product does not matter. The check for composed
  // goods stands above this and holds here too.
  if (item.financialOnly) return ''
  if (!item.product_id) return 'Este item não é mercadoria. O valor dele só volta se a venda inteira for cancelada.'
  if (!isTakenIn(productById(item.product_id), item.returnableId !== null))
    return 'Este produto foi desativado ou excluído. Ative-o no cadastro para recebê-lo de volta.'
  if (item.variant_id && !sizeOnSale(item.product_id, item.variant_id))
    return 'Esta variação foi desativada. Ative-a no cadastro do produto para recebê-la de volta.'
  return ''
}

/** A line that comes back in parts is worth exactly as much as in one go. */
const amountOf = ({ lineCents, quantity }: ReturnableSaleLine, returned: number) =>
  Math.round((lineCents * returned) / quantity)

function customerOf(asked: unknown, ofSale: number | null): ReturnFinancialPlan['customer'] {
  // Without an asked customer the sale's own is taken; 0 matches no row, so a sale without a
  // customer needs one named.
  const id = idOf(asked) || ofSale || 0
  const customer = statement<ReturnFinancialPlan['customer']>(
    state.db,
    "SELECT id, name FROM customers WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''",
  ).get(id)
  if (!customer) throw new Error('Escolha o cliente da devolução.')
  // A sale without a customer accepts whoever was named; one that has a customer accepts nobody
  // else.
  if (ofSale && ofSale !== id) throw new Error('A venda pertence a outro cliente.')
  return customer
}

/** What the customer still owes for the sale is taken off first, beginning with the last installment. */
export function settledDebt(
  saleId: number,
  cents: number,
  refusal = 'Cancele a cobrança Pix/boleto ativa dessa parcela antes de registrar a devolução.',
): ReturnFinancialPlan['debt'] {
  const owed = statement<CreditInstallmentRow>(
    state.db,
    `SELECT i.* FROM credit_sales c JOIN credit_installments i ON i.credit_sale_id = c.id
     WHERE c.sale_id = ? AND c.status <> 'cancelled' AND i.status IN ('open', 'overdue') AND i.amount > i.paid_amount
     ORDER BY i.installment_number DESC, i.id DESC`,
  ).all(saleId)
  // With 5000 to settle and three unpaid installments of 3000, the third takes 3000, the second
  // 2000 and the first is left out.
  let left = cents
  return owed.flatMap(before => {
    const amountCents = Math.min(left, toCents(before.amount) - toCents(before.paid_amount))
    if (amountCents <= 0) return []
    // Asked after the skip above, so a live charge blocks the return only where that installment
    // would really become smaller.
    if (hasLiveCharge(before)) throw new Error(refusal)
    left -= amountCents
    return [{ id: before.id!, creditSaleId: before.credit_sale_id, before, amountCents }]
  })
}
