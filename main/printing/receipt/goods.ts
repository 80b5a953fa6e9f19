/*
 * Renders the customer card and the list of goods. `customerSection` and `itemsSection` read a
 * stored sale from the receipt view, apply the settings and the economy mode, and hand plain
 * values to `customerCard` and `itemList`. Those two take no view, so other sources can use them
 * as well. Amounts are printed as given and never recalculated here.
 */
import { type Fields, positive, textOf } from '../../../common/fields'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import { businessTime } from '../../frame/clock'
import { div, section, span, text, titled } from './elements'
import { classes as c } from './markup'
import type { ReceiptView } from './receipt'
import { isNobody, money, quantityText } from './texts'

const joined = (separator: string, ...parts: unknown[]) => parts.map(textOf).filter(Boolean).join(separator)

/** Who bought, or nothing where the receipt saves paper and nobody was named. */
export function customerCard(name: unknown, document: unknown, lines: readonly string[] = []): string {
  const row = (line: string) => div(c.customerDocument, text(line))
  return section(
    c.section,
    titled('CLIENTE'),
    div(
      c.customerCard,
      div(c.customerName, text(textOf(name) || 'CONSUMIDOR NÃO IDENTIFICADO')),
      textOf(document) && row(`CPF/CNPJ ${textOf(document)}`),
      ...lines.map(row),
    ),
  )
}

/**
 * A document number alone is enough to count as named, whatever the name says.
 */
export const namesSomebody = (name: unknown, document: unknown): boolean => !!textOf(document) || !isNobody(name)

/**
 * Economy only drops the card of an unnamed buyer. Without economy that card is printed with
 * CONSUMIDOR NÃO IDENTIFICADO, and with `showCustomer` off there is none at all.
 */
export function customerSection({ details: { sale }, settings, economy }: ReceiptView): string {
  const { customer_name: name, customer_document: document } = sale
  if (!settings.showCustomer || (economy && !namesSomebody(name, document))) return ''
  // Labels are added only to filled fields, so no bare "CEP" or "Tel.:" appears. Street and number
  // join as "Rua A, 10", or as whichever of the two exists.
  const lines = [
    joined('', sale.customer_phone && `Tel.: ${sale.customer_phone}`),
    joined(', ', sale.customer_address, sale.customer_number),
    textOf(sale.customer_complement),
    joined(' · ', sale.customer_neighborhood, joined('/', sale.customer_city, sale.customer_state)),
    joined('', sale.customer_zip_code && `CEP ${sale.customer_zip_code}`),
    joined('', sale.customer_reference && `Referência: ${sale.customer_reference}`),
  ]
  return customerCard(name, document, lines.filter(Boolean))
}

export type PrintedItem = {
  name: string
  code: string
  quantity: unknown
  unit: unknown
  unitPrice: number
  total: number
  discount: number
  /** When it was brought to the table. */
  at?: string
}

/**
 * `total` must already have the discount taken off, since the saving line only reports it as
 * applied. The hidden equals sign is a separator between formula and total.
 */
const itemLine = ({ name, code, quantity, unit, unitPrice, total, discount, at }: PrintedItem): string =>
  `<article class="${c.item}">${[
    div(c.itemName, text(name)),
    code && span(c.itemCode, `Cód. ${text(code)}`),
    div(
      c.itemValueRow,
      span(
        c.itemFormula,
        text(
          `${quantityText(quantity)} ${textOf(unit) || 'UN'} × ${money(unitPrice)}${at ? ` • Lançado às ${at}` : ''}`,
        ),
        `<span class="${c.textSeparator}" aria-hidden="true"> = </span>`,
      ),
      `<strong>${text(money(total))}</strong>`,
    ),
    discount > 0 && div(c.itemSaving, `Desconto neste item: ${text(money(discount))} (já aplicado)`),
  ]
    .filter(Boolean)
    .join('')}</article>`

/**
 * The count covers lines, not quantities: one line of 3 units reads "1 item". An empty list reads
 * "0 itens" and shows a placeholder.
 */
export function itemList(items: readonly PrintedItem[], withColumns: boolean, title = 'ITENS DA VENDA'): string {
  const count = `${items.length} ${items.length === 1 ? 'item' : 'itens'}`
  return section(
    c.section,
    titled(title, count),
    withColumns && div(c.itemColumns, '<span>DESCRIÇÃO • QTD. × UNITÁRIO</span>', '<span>VL. ITEM</span>'),
    items.map(itemLine).join('') || div(`${c.customerCard} center`, 'Nenhum item'),
  )
}

/**
 * If `businessTime` yields nothing, the time is cut from the raw text: "2025-03-05 14:30:00" gives
 * "14:30". An empty moment stays empty, and no time is printed.
 */
const broughtAt = (moment: unknown): string =>
  textOf(moment) && (businessTime(textOf(moment)).slice(0, 5) || textOf(moment).slice(11, 16))

export function itemsSection({ details: { sale, items }, settings, economy, atTable }: ReceiptView): string {
  // Lines come from `goodsAsShown` rather than straight from the stored items, so the printed
  // count follows its result. The barcode stands in for a missing SKU, and an empty code leaves
  // the code line out.
  const printed = goodsAsShown(sale, items).map((item: Fields) => ({
    name: textOf(item.description),
    code: settings.showSku ? textOf(item.sku) || textOf(item.barcode) : '',
    quantity: item.quantity,
    unit: item.unit,
    unitPrice: Number(item.unit_price),
    total: Number(item.total),
    discount: positive(item.promotion_discount),
    at: atTable ? broughtAt(item.table_added_at) : '',
  }))
  return itemList(printed, !economy)
}
