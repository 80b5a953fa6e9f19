import { type Fields, isSet } from '../../../../common/fields'
import { noteStanding } from '../../../../common/fiscal/standing'
import { quoteFreightName } from '../../../../common/selling/quote-line'
import type { KitComponent } from '../../../catalog/kits'
import { type ProductRow, variantsByProduct } from '../../../catalog/product-rows'
import { receivedElsewhere } from '../../../credit/owner/owner'
import type { saleItems } from '../../../database/schema/sales'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { documentsOfSale, isNote } from '../../../fiscal/issue/documents'
import { isNoteInDoubt } from '../../../fiscal/issue/doubt'
import { isFiscalIssueUnderWay } from '../../../fiscal/locks'
import { state } from '../../../frame/state'
import { hasActiveReturn } from '../../../returns/of-sale'
import { obstacleOfParts } from '../../../sale/parts'
import type { SaleRow } from '../../../sale/store/store-sale'
import { unitsNow } from '../../../stock/opened'
import { debtOf, usedCustomerCredit } from '../debt'

/* Why a sale's goods cannot be exchanged one by one. Such a sale is cancelled and made again. */

export type SoldItem = RowOf<typeof saleItems>
type Sold = Pick<SoldItem, 'id' | 'product_id' | 'variant_id' | 'description' | 'quantity' | 'stock_quantity'>

const again = 'cancele a venda e refaça os itens.'

/** Why a sale's goods cannot be exchanged one by one; empty where they can. A quote brings its own freight line anew. */
export const editObstacle = (sale: SaleRow, items: readonly Sold[], { withFreight = false } = {}): string =>
  obstacleOfSale(sale) || obstacleOfItems(items, withFreight)

/** By what became of the sale: its notes, its debt, what came back of it. */
function obstacleOfSale(sale: SaleRow): string {
  if (sale.status.toLowerCase() === 'cancelled') return 'Venda cancelada não pode ser editada.'
  if (['credit_receipt', 'debt_payment'].includes(sale.sale_type))
    return 'Este lançamento é o recebimento de uma dívida e não tem produtos próprios. Abra a venda de origem.'
  if (!['completed', 'credit_receivable'].includes(sale.status))
    return 'Somente uma venda concluída pode ter os produtos alterados.'
  if (hasContainersOut(sale.id))
    return `Esta venda possui controle de vasilhame. Para preservar a pendência e o estoque, ${again}`
  if (hasActiveReturn(sale.id))
    return 'Esta venda possui devolução ou troca registrada. Confira a devolução antes de alterar para não devolver o estoque duas vezes.'
  const note = obstacleOfNotes(sale.id)
  if (note) return note
  // What was owed was cancelled or deleted alone: nobody knows who would pay another total.
  const debt = debtOf(sale.id)
  if (sale.status === 'credit_receivable' && !debt)
    return `O fiado desta venda foi cancelado ou excluído. Reative o carnê antes de alterar o total da venda, ou ${again}`
  // Another computer is the Host since, and would go on asking for the old total.
  if (debt && receivedElsewhere(debt.id))
    return `O fiado desta venda é recebido no computador Host. Para que ele peça o valor certo, ${again}`
  if (usedCustomerCredit(sale.id))
    return `Esta venda foi paga com crédito do cliente. Para não perder o saldo dele, ${again}`
  return obstacleOfParts(sale, 'correct goods')
}

const hasContainersOut = (saleId: number) =>
  statement(
    state.db,
    "SELECT 1 FROM customer_returnables WHERE sale_id = ? AND status IN ('pending', 'partial', 'returned') LIMIT 1",
  ).get(saleId) !== undefined

function obstacleOfNotes(saleId: number): string {
  const notes = documentsOfSale(saleId).filter(isNote)
  if (notes.some(({ status }) => noteStanding(status) === 'authorized'))
    return 'Esta venda possui nota fiscal autorizada. Cancele a nota e a venda antes de alterar produtos.'
  // The tax office may be writing the old goods into a note right now.
  if (isFiscalIssueUnderWay(saleId) || isNoteInDoubt(saleId))
    return 'A nota desta venda ainda não foi confirmada. Consulte-a no Fiscal antes de alterar produtos.'
  return ''
}

/** By goods whose stock was taken in a way that cannot be given back line by line. */
function obstacleOfItems(items: readonly Sold[], withFreight: boolean): string {
  const isFreight = (item: Sold) => withFreight && item.description === quoteFreightName
  if (items.some(item => !item.product_id && !isFreight(item)))
    return `Esta venda tem frete, serviço ou item livre. Para preservar esses valores, ${again}`
  if (items.some(item => item.variant_id))
    return `Esta venda usa grade de produto. Para preservar o estoque de cada variação, ${again}`
  const inPackages = ({ id, product_id, quantity, stock_quantity: inStock }: Sold) =>
    (inStock > 0 && Math.abs(inStock - quantity) > 0.000001) || unitsNow(product_id ?? 0, 'sale', id) !== 1
  if (items.some(inPackages))
    return `Esta venda usa caixa/embalagem fracionada. Para preservar o saldo-base correto, ${again}`
  return ''
}

/** Refuses new goods that take more than a quantity to say what leaves the shelf. */
export function assertPlainGoods(products: readonly ProductRow[], kits: ReadonlyMap<number, KitComponent[]>): void {
  if (products.some(product => isSet(product.fraction_sale_enabled)))
    throw new Error(
      'Produto com venda fracionada deve ser alterado pelo cancelamento e uma nova venda, preservando a baixa por caixa ou avulso.',
    )
  const variants = variantsByProduct(products.map(({ id }) => id))
  const hasSizes = ({ id }: ProductRow) => variants.get(id)!.some((variant: Fields) => variant.active === 1)
  const special = products.find(product => hasSizes(product) || kits.has(product.id))
  if (special) throw new Error(`${special.name} tem variações ou é um kit. Para vendê-lo nesta venda, ${again}`)
}
