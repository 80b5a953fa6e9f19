/*
 * Builds the A4 commercial receipt of a stored sale as one HTML page and passes it on to be kept
 * as a PDF. The sale is read once into a single record, and small functions turn parts of that
 * record into strings of markup that the page template puts together. Values are escaped where
 * they enter the markup, and finished pieces are joined as they stand. The total is corrected
 * while reading, so the pieces that print it agree with one another.
 */
import { dayText } from '../../../common/dates'
import { type Fields, idOf, positive, textOf } from '../../../common/fields'
import { type NoteStanding, noteStanding } from '../../../common/fiscal/standing'
import { currency } from '../../../common/money'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import { totalOfSale } from '../../../common/selling/sale-total'
import { escapeHtml } from '../../../common/text'
import { statement } from '../../database/statements'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { saleParts } from '../../sale/parts'
import type { SaleRow } from '../../sale/store/store-sale'
import { salePayments } from '../../sales-history/details'
import { type Keeping, keepPdf } from '../page/keep-pdf'
import { reportPdf } from '../page/pdf'
import { isCancelledSale, surchargeLabelForSale } from './texts'

/**
 * `fiscal` asks for the box about the linked note, and when saving it also adds `-fiscal` to the
 * file name.
 */
type Wanted = { fiscal?: boolean }

/**
 * `document` is null both when no note was asked for and when none was found. The fiscal box is
 * drawn only when it was asked for, so there null means not found.
 */
type PdfData = { sale: SaleRow; items: Fields[]; payments: Fields[]; document: Fields | null }

/** A sale as it is stored, with everything that a commercial receipt on A4 shows. */
export function saleReceiptPdfData(saleId: unknown, { fiscal = false }: Wanted = {}): PdfData {
  const id = idOf(saleId)
  // Binds the sale's id to one placeholder, so a query passed here must contain exactly one `?`.
  const rows = (sql: string) => statement<Fields>(state.db, sql).all(id)
  const sale = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(id)
  if (!sale) throw new Error('Venda não encontrada.')
  // `pluck` gives the bare column instead of a row, and undefined where the sale has no credit
  // entry. `totalOfSale` receives either.
  const totalDue = statement<number>(state.db, 'SELECT total_due FROM credit_sales WHERE sale_id = ?').pluck().get(id)
  // The spread puts the computed total over the stored one on a copy, and the functions below read
  // only this copy. For the note, the comparison in ORDER BY yields 1 or 0, so an authorized note
  // with id 3 comes before a refused one with id 5; among equals the highest id wins.
  // `pdv_note_standing` is not built into SQLite and must be registered on this connection.
  return {
    sale: { ...sale, total: totalOfSale(sale, totalDue) },
    items: rows('SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id'),
    payments: salePayments(id),
    document: fiscal
      ? (rows(
          `SELECT * FROM fiscal_documents WHERE sale_id = ?
           ORDER BY pdv_note_standing(status) = 'authorized' DESC, id DESC LIMIT 1`,
        )[0] ?? null)
      : null,
  }
}

/**
 * Empty parts drop out before joining, so no separator is left dangling: '', '12' and 'Rua A' with
 * ' • ' give '12 • Rua A'.
 */
const joined = (separator: string, ...parts: unknown[]) => parts.map(textOf).filter(Boolean).join(separator)
/**
 * Label and value are escaped here, so callers pass plain text. `tag` goes in as it is and has to
 * be a literal. `amounts` searches for the exact text `class="pair"`, so changing the attribute
 * here would quietly take the total line's style away.
 */
const pair = (label: string, value: string, tag = 'p') =>
  `<${tag} class="pair"><span>${escapeHtml(label)}</span><b>${escapeHtml(value)}</b></${tag}>`
/**
 * Only the title is escaped; `inner` must already be markup.
 */
const box = (title: string, inner: string) => `<section class="box"><h2>${escapeHtml(title)}</h2>${inner}</section>`

/**
 * The `nth-child(n + 2)` rule takes in the second column onwards: figures stand to the right and
 * do not wrap, while the product column takes up the narrowing. `break-inside: avoid` keeps a box
 * from being split between two pages where it fits on one.
 */
const css = `
@page { size: A4 portrait; margin: 12mm }
* { box-sizing: border-box }
/* A line at the very edge of the page's area is lost to rounding. */
body { margin: 0; padding: 0 1px; font: 12px Arial, Helvetica, sans-serif; color: #000 }
header { display: flex; justify-content: space-between; gap: 16px; padding-bottom: 10px; border-bottom: 2px solid #000 }
h1 { margin: 2px 0; font-size: 20px } h2 { margin: 0 0 6px; font-size: 11px }
.right { text-align: right }
.three { display: grid; grid-template-columns: repeat(3, 1fr); gap: 10px }
.two { display: grid; grid-template-columns: 1fr 1fr; gap: 10px }
.box { margin-top: 10px; padding: 10px; border: 1px solid #999; break-inside: avoid }
table { width: 100%; margin-top: 12px; border-collapse: collapse }
th, td { padding: 6px; text-align: left; vertical-align: top; border-bottom: 1px solid #ccc }
:is(th, td):nth-child(n + 2) { text-align: right; white-space: nowrap }
small { display: block; color: #444 }
.pair { display: flex; justify-content: space-between; gap: 12px; margin: 3px 0 }
.total { font-size: 16px; border-top: 1px solid #000; padding-top: 6px }
footer { margin-top: 16px; color: #444; text-align: center }`

/** The paper that a customer takes along for the books. */
export function saleReceiptPdfHtml(saleId: unknown, wanted: Wanted = {}): string {
  const data = saleReceiptPdfData(saleId, wanted)
  // The sections of the sale parts come back as markup and go in unescaped; 'a4' tells a part
  // which paper it draws for, and a part without a section adds nothing.
  return `<!doctype html>
<html lang="pt-BR">
<head><meta charset="utf-8"><style>${css}</style></head>
<body>
${heading(data.sale)}
<div class="three">
${box('Cliente', escapeHtml(textOf(data.sale.customer_name) || 'Consumidor final'))}
${box('Operador', escapeHtml(textOf(data.sale.operator_name) || 'PDV'))}
${box('Situação', escapeHtml(standing(data.sale.status)))}
</div>
${saleParts.map(part => part.receipt?.section?.(data.sale.id, 'a4') ?? '').join('')}
${itemTable(data)}
<div class="two">${payments(data)}${amounts(data.sale)}</div>
${wanted.fiscal ? fiscalBox(data) : ''}
<footer>Gerado pelo <b>QuorvoOnline</b> em ${escapeHtml(formatBusinessDateTime(now()))}</footer>
</body>
</html>`
}

/**
 * Cancellation is tested first. An empty status counts as completed, and a status without a
 * wording of its own is printed as it is stored.
 */
function standing(status: unknown): string {
  if (isCancelledSale(status)) return 'Cancelada'
  if (status === 'credit_receivable' || status === 'imported_debt') return 'A receber'
  if (status === 'table_partial') return 'Parte da conta'
  return !textOf(status) || status === 'completed' ? 'Concluída' : textOf(status)
}

/**
 * The trade name is the title and falls back to the company name. When both are the same, the
 * second line is left out so that the name does not stand twice.
 */
function heading(sale: SaleRow): string {
  const company = getSetting('company_name') || 'Minha Empresa'
  const title = getSetting('trade_name') || company
  const shop = joined(
    ' • ',
    getSetting('company_document') || getSetting('cnpj'),
    getSetting('company_phone') || getSetting('phone'),
    getSetting('company_address'),
    getSetting('company_number'),
    getSetting('company_city'),
    getSetting('company_state'),
  )
  const day = dayText(sale.business_date)
  // The first five characters cut '18:30:45' to '18:30'. Without a readable business date, the
  // moment of creation is printed instead.
  const date = day ? joined(' ', day, textOf(sale.business_time).slice(0, 5)) : formatBusinessDateTime(sale.created_at)
  return `<header>
<div><small>COMPROVANTE DE VENDA</small><h1>${escapeHtml(title)}</h1>
${company === title ? '' : `<div>${escapeHtml(company)}</div>`}<small>${escapeHtml(shop)}</small></div>
<div class="right"><b>VENDA ${escapeHtml(textOf(sale.number) || `#${sale.id}`)}</b><small>${escapeHtml(date)}</small></div>
</header>`
}

/**
 * The printed prices and totals are those that `goodsAsShown` returns, not the stored rows
 * directly.
 */
function itemTable({ sale, items }: PdfData): string {
  const rows = goodsAsShown(sale, items).map(item => {
    const quantity = Number(item.quantity).toLocaleString('pt-BR', { maximumFractionDigits: 3 })
    // Each cell is finished markup, because the first one carries tags of its own. Escaping
    // therefore happens here and not where the cells are wrapped in `td`.
    const cells = [
      `<b>${escapeHtml(textOf(item.description) || 'Produto')}</b>${textOf(item.variant_name) && `<small>${escapeHtml(item.variant_name)}</small>`}`,
      escapeHtml(`${quantity} ${textOf(item.unit) || 'UN'}`),
      escapeHtml(currency(item.unit_price)),
      escapeHtml(currency(item.total)),
    ]
    return `<tr>${cells.map(cell => `<td>${cell}</td>`).join('')}</tr>`
  })
  return `<table><thead><tr><th>Produto</th><th>Quantidade</th><th>Unitário</th><th>Total</th></tr></thead><tbody>${rows.join('')}</tbody></table>`
}

/**
 * Each payment gives a line with its amount, then instalments, card data and change where there
 * are any. A sale without payment rows still gets one line, with its own method and the corrected
 * total.
 */
function payments({ sale, payments: rows }: PdfData): string {
  const usual = textOf(sale.payment_method) || 'Pagamento'
  const lines = rows.map(row => {
    const card = joined(
      ' • ',
      row.tef_card_brand,
      row.tef_card_last4 && `final ${row.tef_card_last4}`,
      row.tef_nsu && `NSU ${row.tef_nsu}`,
      row.tef_authorization_code && `Aut. ${row.tef_authorization_code}`,
    )
    const installments = Number(row.installments) > 1 ? `${row.installments} parcelas` : ''
    const change = positive(row.change_amount)
    // Received money is shown only together with change: 50,00 given for 20,00 prints both 50,00
    // and 30,00, while an exact payment prints neither.
    return [
      pair(textOf(row.method_name) || textOf(row.method_code) || usual, currency(row.amount)),
      installments && `<small>${installments}</small>`,
      card && `<small>${escapeHtml(card)}</small>`,
      change > 0 && pair('Dinheiro recebido', currency(row.received_amount)) + pair('Troco', currency(change)),
    ]
      .filter(Boolean)
      .join('')
  })
  return box('Forma(s) de pagamento', lines.join('') || pair(usual, currency(sale.total)))
}

function amounts(sale: SaleRow): string {
  const surcharge = positive(sale.surcharge_amount)
  // The stored figure includes the surcharge, so it is taken off to show what the goods came to:
  // 22,00 with a surcharge of 2,00 gives 20,00. `||` also passes over a zero to the next figure.
  const subtotal = Number(sale.subtotal || sale.gross_total || sale.total) - surcharge
  // The discount line stands even at 0,00, whereas the surcharge line appears only above zero.
  return `<section class="box">${[
    pair('Subtotal', currency(Math.max(0, subtotal))),
    surcharge > 0 && pair(surchargeLabelForSale(sale), `+ ${currency(surcharge)}`),
    pair('Desconto', `- ${currency(positive(sale.discount))}`),
    pair('TOTAL', currency(sale.total), 'div').replace('class="pair"', 'class="pair total"'),
  ]
    .filter(Boolean)
    .join('')}</section>`
}

/**
 * The `Record` type makes the compiler ask for a wording as soon as `NoteStanding` gains a member.
 */
const noteStates: Readonly<Record<NoteStanding, string>> = {
  authorized: 'Autorizado',
  cancelled: 'Cancelado',
  refused: 'Recusado',
  maybe: 'Em processamento',
  waiting: 'Pendente',
}

/**
 * Without a note the box still appears: it says 'Não localizado', takes the type from what the
 * sale requested, and shows '— / —' for number and series.
 */
function fiscalBox({ sale, document }: PdfData): string {
  const type = textOf(document?.document_type) || textOf(sale.requested_document_type)
  const series = `${textOf(document?.number) || '—'} / ${textOf(document?.series) || '—'}`
  return box(
    'DOCUMENTO FISCAL VINCULADO',
    [
      `<b>${escapeHtml(type.toUpperCase() || 'Documento')}</b>`,
      pair('Status', document ? noteStates[noteStanding(document.status)] : 'Não localizado'),
      pair('Nota / série', series),
      pair('Chave de acesso', textOf(document?.access_key) || 'Não informada'),
      pair('Protocolo', textOf(document?.protocol) || '—'),
      '<small>Este PDF é o comprovante comercial da venda. O XML e o DANFE/DANFC-e oficial continuam disponíveis no módulo Fiscal.</small>',
    ].join(''),
  )
}

export function saveSaleReceiptPdf(saleId: unknown, { fiscal = false, ...keeping }: Wanted & Keeping = {}) {
  // The page is built before `keepPdf` is called, so an unknown sale throws before anything is
  // kept.
  const html = saleReceiptPdfHtml(saleId, { fiscal })
  const { sale } = saleReceiptPdfData(saleId)
  // Each run of characters other than letters, digits, `_` and `-` becomes one hyphen, so 'V 12/3'
  // gives 'V-12-3' and slashes cannot act as folders in the file name. Accented letters stay. A
  // sale without a number uses its id.
  const number = (textOf(sale.number) || String(sale.id)).replace(/[^\p{L}\p{N}_-]+/gu, '-')
  return keepPdf(
    {
      folder: 'Comprovantes',
      fileName: `comprovante${fiscal ? '-fiscal' : ''}-${number}.pdf`,
      dialogTitle: 'Salvar comprovante da venda em PDF',
      draw: () => reportPdf(html),
    },
    keeping,
  )
}
