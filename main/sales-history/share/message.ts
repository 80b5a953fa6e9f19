/*
 * Writes the text that goes with a shared receipt. The shop's template is used if there is one,
 * otherwise a fixed list of lines; both take their goods from itemsOf and their total from
 * totalOfSale, so the figures agree. A cancelled sale gets a heading above either form. Nothing is
 * sent or stored here.
 */
import { type Fields, positive, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import { totalOfSale } from '../../../common/selling/sale-total'
import { formatBusinessDateTime } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { isCancelledSale, surchargeLabelForSale } from '../../printing/receipt/texts'
import { renderWhatsappTemplate } from '../../whatsapp/message-text'
import type { SaleDetails } from '../details'

/** Of the sale's note, where the receipt shows it; both are empty where there is none. */
type Note = null | { accessKey: string; protocol: string }

/** What the customer reads beside the receipt: in the shop's own words, or as a plain list. */
export function receiptMessage(details: SaleDetails, note: Note, fileName: string): string {
  // A template of nothing but blanks counts as none.
  const own = getSetting('whatsapp_template_sale').trim()
  const receipt = own ? inOwnWords(details, note) : plainly(details, note, fileName)
  // Put in front of the finished text, so a shop's own template cannot leave the cancellation out.
  return isCancelledSale(details.sale.status) ? `VENDA CANCELADA\n${receipt}` : receipt
}

/** The sale's surcharge stands in a line of its own, so the goods are shown without it. */
function itemsOf({ sale, items }: SaleDetails, most: number) {
  // Goods beyond the limit are dropped without a word about them, while the total still covers the
  // whole sale. The template form asks for up to 30 lines, the plain one for up to 15.
  return goodsAsShown(sale, items)
    .slice(0, most)
    .map((item: Fields) => ({
      quantity: positive(item.quantity).toLocaleString('pt-BR', { maximumFractionDigits: 3 }),
      name: textOf(item.description),
      total: currency(item.total),
    }))
}

/**
 * Each placeholder gets a text even where the sale lacks the value, except "fiscal", which is
 * empty without a key.
 */
function inOwnWords(details: SaleDetails, note: Note): string {
  const { sale, payments } = details
  // Several payments are joined by " + " further down. With no payment rows, the payment method
  // stored on the sale takes their place.
  const paid = payments.map(({ method_name, amount }) => `${method_name || 'Pagamento'} ${currency(amount)}`)
  const goods = itemsOf(details, 30).map(({ quantity, name, total }) => `• ${quantity}x ${name} — ${total}`)
  return renderWhatsappTemplate('sale', {
    empresa: getSetting('company_name') || 'Sua empresa',
    cliente: textOf(sale.customer_name) || 'Consumidor final',
    venda: sale.number,
    data: formatBusinessDateTime(sale.created_at),
    itens: goods.join('\n') || '• Itens não disponíveis',
    pagamento: paid.join(' + ') || sale.payment_method || 'Não informado',
    total: currency(totalOfSale(sale, details.credit?.total_due)),
    fiscal: keyOf(note),
  })
}

/**
 * Without an access key the protocol is not shown either. An empty protocol adds nothing, as the
 * "&&" then yields the empty text itself.
 */
function keyOf(note: Note): string {
  if (!note?.accessKey) return ''
  const protocol = note.protocol && `\n*Protocolo:* ${note.protocol}`
  return `🧾 *Chave fiscal:* ${note.accessKey}${protocol}`
}

/**
 * Lines that do not apply come out as false, empty or undefined and are filtered away before
 * joining. Goods of 100 with a surcharge of 10 read as the goods at R$ 100,00, the surcharge as "+
 * R$ 10,00" and a total of R$ 110,00.
 */
function plainly(details: SaleDetails, note: Note, fileName: string): string {
  const { sale } = details
  // The goods are listed without the surcharge, so it needs this line for the list to add up to
  // the total.
  const surcharge = positive(sale.surcharge_amount)
  return [
    `Comprovante da venda${note ? ' com documento fiscal' : ''} ${sale.number}`,
    ...itemsOf(details, 15).map(({ quantity, name, total }) => `${quantity}x ${name} - ${total}`),
    surcharge > 0 && `${surchargeLabelForSale(sale)}: + ${currency(surcharge)}`,
    `Total: ${currency(totalOfSale(sale, details.credit?.total_due))}`,
    note?.accessKey && `Chave NFC-e/NF-e: ${note.accessKey}`,
    note?.protocol && `Protocolo: ${note.protocol}`,
    `PDF preparado: ${fileName}`,
  ]
    .filter(Boolean)
    .join('\n')
}
