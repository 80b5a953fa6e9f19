import { normalizeUnit } from '../../../../common/catalog/units'
import { looseUnit, soldBothWays } from '../../../../common/purchasing/counted-goods'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { formatQuantity3 } from '../../../shell/words/formats'
import { contentOf, countedLine, keepsSale, packageNameOf, stockMove } from '../model/counted'
import type { Question } from '../model/destination'
import { hasOwnFigures } from '../model/entered'
import { type InvoiceReviewItem, productOf } from '../model/line'
import { comboOf, pricesOf, sellsAtCost } from '../model/prices'
import type { LineTools } from './tools'

const atCost = 'sem preço, vende pelo custo'

/** "12 UN" */
const amountText = (quantity: number, unit: string): string => `${formatQuantity3(quantity)} ${unit}`

/** "Na nota: 10 CX • total da linha 478,80" */
export const invoicedText = ({ item }: InvoiceReviewItem): string =>
  `Na nota: ${amountText(item.quantity, item.unit || 'UN')} • total da linha ${moneyText(item.officialLineTotal)}`

/** "120 UN no estoque • custo por UN: 3,99" */
export function broughtText(line: InvoiceReviewItem): string {
  const { quantity, unit, unitCost } = countedLine(line)
  const brought = `${amountText(quantity, unit)} no estoque`
  if (soldBothWays(productOf(line)))
    return line.packageDecision === 'keep'
      ? `${brought} • preços e venda ficam como estão`
      : `${brought} • conteúdo e preços são revistos`
  return `${brought} • custo por ${unit}: ${moneyText(unitCost, 4)}`
}

/** What an unopened package does to a shop that counts what is in it; nothing where it counts packages. */
export function unopenedText(line: InvoiceReviewItem): string {
  const { goods, item } = line
  const unit = normalizeUnit(goods?.product.unit)
  if (!goods || looseUnit(unit) !== unit) return ''
  return `Sem fracionar, ${amountText(item.quantity, item.unit)} somam só ${formatQuantity3(item.quantity)} ao estoque de ${amountText(goods.stock, unit)}`
}

/** How a line whose packages were decided about enters: "3 CX24 → 72 UN a 6,80 • avulso 9,90, CX 199,00" */
export function decidedText(line: InvoiceReviewItem, tools: LineTools): string {
  const { item, packageDecision, packageSaleMode } = line
  const { quantity, unit, unitCost } = countedLine(line)
  const invoiced = amountText(item.quantity, item.unit || 'UN')
  const entered = amountText(quantity, unit)
  const way = `${invoiced === entered ? '' : `${invoiced} → `}${entered} a ${moneyText(unitCost, 4)}`
  if (!packageDecision) return `${destinationText(line, tools)} • ${way}`
  if (packageDecision === 'keep' && !keepsSale(line))
    return [way, 'embalagem fechada', sellsAtCost(line) && atCost].filter(Boolean).join(' • ')
  if (sellsAtCost(line) && !line.salePackagePrice) return `${way} • ${atCost}`
  const { unitPrice, packagePrice } = pricesOf(line)
  const closed = packageSaleMode === 'combo' ? (comboOf(line)?.name ?? line.comboName) : packageNameOf(line)
  return `${way} • avulso ${moneyText(unitPrice)}, ${closed} ${moneyText(packagePrice)}`
}

/** What the file says otherwise than the entry that is there already: "Na nota: 24 UN a 3,00" */
function differenceText(line: InvoiceReviewItem, { isCorrection }: LineTools): string {
  const wasLeftOut = line.item.entered === null
  if (!isCorrection || !(wasLeftOut || hasOwnFigures(line))) return ''
  const { quantity, unit, unitCost } = countedLine({ ...line, quantity: null, costTotal: null })
  return `${wasLeftOut ? 'Não foi lançado • na' : 'Na'} nota: ${amountText(quantity, unit)} a ${moneyText(unitCost)}`
}

/** Both, the difference first: it is what must be looked at. */
export const withDifference = (text: string, line: InvoiceReviewItem, tools: LineTools): string => {
  const difference = differenceText(line, tools)
  return [difference, (line.enabled || !difference) && text].filter(Boolean).join(' • ')
}

/** Where the goods go: "Arroz Campo Sereno 5 kg • estoque 9 → 14" */
export function destinationText(line: InvoiceReviewItem, { updateStock, isCorrection }: LineTools): string {
  const move = stockMove(line, updateStock && !isCorrection)
  if (!line.goods || !move) return sellsAtCost(line) ? `Produto novo • ${atCost}` : 'Produto novo'
  const [before, after] = [move.before, move.after].map(formatQuantity3)
  return `${line.goods.name} • estoque ${before === after ? before : `${before} → ${after}`}`
}

export const contentText = (line: InvoiceReviewItem): string => amountText(contentOf(line), countedLine(line).unit)

/** What is asked about a line, where there is no room for the answers. */
export const questionTexts: Record<Exclude<Question, ''>, string> = {
  gone: 'O produto foi excluído do cadastro: escolha outro destino',
  similar: 'Pode já existir no cadastro: escolha o destino',
  size: 'Escolha tamanho / cor',
  package: 'Escolha se a embalagem entra fechada ou fracionada',
  sale: 'Escolha como vender o que foi fracionado',
  combo: 'Dê um nome ao combo',
}
