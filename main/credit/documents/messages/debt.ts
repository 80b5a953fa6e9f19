/*
 * Builds the WhatsApp message for a debt, either as proof of a sale on credit or as the reminder
 * of one installment. The debt, its installments and its goods are read first and gathered in one
 * object. The shop's own template is filled from that object when there is one, otherwise the
 * usual text is put together from it. The caller gets the phone and message back together with the
 * ids; nothing is sent here.
 */
import { dayText } from '../../../../common/dates'
import { documentText } from '../../../../common/documents'
import { idOf, numberOf, textOf } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../database/statements'
import { formatBusinessDateTime } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { creditBookletInstallments } from '../../booklet/booklet'
import type { BookletInstallment } from '../../booklet/types'
import { isOwed, openBalance } from '../../open-balance'
import { debtNumber } from '../../receive/details'
import type { CreditSaleRow } from '../../rows'
import { creditStatusRefresh } from '../../status-refresh'
import { goodsOf, type Sold, statusName } from '../words'
import { inOwnWords, storeName } from './own-words'

/**
 * The columns that debtQuery adds to a credit sale; a change there has to be made here as well,
 * since the query result is typed by hand.
 */
type Debt = CreditSaleRow & {
  id: number
  sale_number: string
  sale_date: string | null
  customer_name: string
  customer_document: string | null
  phone: string
}

/**
 * The text ends in an open AND, so it is no valid statement until debtWhere adds a condition. The
 * phone is the first filled one of the debt's own WhatsApp, the customer's WhatsApp and the
 * customer's phone; NULLIF lets an empty text fall through like a null. The sale is joined
 * loosely, so a debt whose sale row is gone is still found.
 */
const debtQuery = `
  SELECT c.*, ${debtNumber} AS sale_number, s.created_at AS sale_date, customers.name AS customer_name,
    customers.document AS customer_document,
    COALESCE(NULLIF(c.whatsapp, ''), NULLIF(customers.whatsapp, ''), customers.phone, '') AS phone
  FROM credit_sales c JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
  WHERE c.status <> 'cancelled' AND`

/**
 * The condition must hold exactly one placeholder, which takes the id. When several debts fit, the
 * newest one wins.
 */
const debtWhere = (condition: string, id: unknown) =>
  statement<Debt>(state.db, `${debtQuery} ${condition} ORDER BY c.id DESC LIMIT 1`).get(idOf(id))

/** What a customer took on credit and owes for it; with an installment, the reminder of that one. */
export function creditWhatsAppReceipt({ installmentId, saleId }: { installmentId?: unknown; saleId?: unknown }) {
  // Has to run before the reads below, because the stored status decides whether the text says
  // venceu or vence.
  creditStatusRefresh()
  // An installment id takes precedence: when both ids are given, the sale id is not used.
  const reminds = idOf(installmentId) > 0
  // For a cancelled or unknown installment the inner select yields null, which equals no id, so no
  // debt is found and the error below follows.
  const debt = reminds
    ? debtWhere(
        "c.id = (SELECT credit_sale_id FROM credit_installments WHERE id = ? AND status <> 'cancelled')",
        installmentId,
      )
    : debtWhere('c.sale_id = ?', saleId)
  if (!debt) throw new Error(reminds ? 'Parcela não encontrada.' : 'Venda fiada não encontrada.')
  const installments = creditBookletInstallments(debt.id)
  // Stays undefined when the booklet does not list the installment; the message is then the one
  // for the sale.
  const due = reminds ? installments.find(({ id }) => id === idOf(installmentId)) : undefined
  const told: Told = { debt, installments, due, goods: goodsText(debt.sale_id) }
  return {
    phone: debt.phone,
    message: inOwnWords(due ? 'credit_reminder' : 'credit_sale', ownValues(told)) || usual(told),
    saleId: debt.sale_id,
    creditSaleId: debt.id,
    installmentId: due?.id ?? null,
  }
}

/**
 * Both ownValues and usual read from this one object, so a template and the usual text show the
 * same figures. A missing due marks the message of a sale.
 */
type Told = { debt: Debt; installments: BookletInstallment[]; due?: BookletInstallment; goods: string[] }

/**
 * A debt without listed goods still gets one line, so the heading for the items does not stand
 * over nothing.
 */
function goodsText(saleId: number): string[] {
  const lines = goodsOf(saleId).map(
    item =>
      `• ${wholeOrThousandths(item)} ${(textOf(item.unit) || 'UN').toUpperCase()} × ${item.description} — ${currency(item.total)}`,
  )
  return lines.length ? lines : ['• Itens não disponíveis para esta dívida']
}

/**
 * Whole quantities stay bare and others get three decimals: 2 gives 2, and 1.5 gives 1,500.
 */
const wholeOrThousandths = ({ quantity }: Sold) =>
  quantity.toLocaleString('pt-BR', {
    minimumFractionDigits: Number.isInteger(quantity) ? 0 : 3,
    maximumFractionDigits: 3,
  })

const day = (date: unknown) => dayText(date) || textOf(date) || 'não informada'
const soldAt = ({ sale_date }: Debt) =>
  formatBusinessDateTime(sale_date, { timeStyle: 'short' }) || textOf(sale_date) || 'não informada'
const numberIn = ({ debt }: Told, { installment_number }: BookletInstallment) =>
  `${installment_number}/${debt.installments}`
/**
 * Without an installment this gives vence, which keeps the template value filled for a sale.
 */
const pastOrNot = (due?: BookletInstallment) => (due?.status === 'overdue' ? 'venceu' : 'vence')
/**
 * Adds what is open of the installments still owed and rounds once at the end: 25 left of the
 * first and 40 of the second give 65.
 */
const balanceOf = ({ installments }: Told) =>
  roundCurrency(installments.filter(isOwed).reduce((sum, one) => sum + openBalance(one), 0))

function installmentLines(told: Told): string[] {
  return told.installments.map(one => {
    // The rest is told just for a part-paid installment: 40 with 15 paid adds falta R$ 25,00,
    // while an untouched one shows its amount alone.
    const left = one.paid_amount > 0 ? openBalance(one) : 0
    const line = ['•', numberIn(told, one), '—', currency(one.amount), '—', day(one.due_date), '—', statusName(one)]
    return [...line, ...(left ? [`(falta ${currency(left)})`] : [])].join(' ')
  })
}

type Paid = { method_name: string | null; method_code: string | null; amount: number; kind: string | null }

function paymentLines(saleId: number): string[] {
  // COALESCE keeps payments whose status is null; without it the comparison would yield null and
  // drop them.
  const payments = statement<Paid>(
    state.db,
    `SELECT p.method_name, p.method_code, p.amount, m.kind
     FROM sale_payments p LEFT JOIN payment_methods m ON m.id = p.payment_method_id
     WHERE p.sale_id = ? AND lower(COALESCE(p.status, '')) <> 'cancelled' ORDER BY p.id`,
  ).all(saleId)
  return payments.map(({ method_name, method_code, amount, kind }) => {
    // The kind is null when the method row is gone, so the names stored with the payment are
    // searched too.
    const onCredit =
      kind === 'credit' || /fiado|convenio|crediario/.test(foldSearchText(`${method_name} ${method_code}`))
    const label = onCredit ? 'Fiado / crediário' : textOf(method_name) || textOf(method_code) || 'Pagamento'
    return `• ${label}: ${currency(amount)}`
  })
}

function usual(told: Told): string {
  const { debt, due, goods } = told
  const shop = storeName()
  const interest = numberOf(debt.interest_percent).toLocaleString('pt-BR', { maximumFractionDigits: 2 })
  const head = due
    ? [
        `🔔 *LEMBRETE DE PARCELA — ${shop}*`,
        '',
        `Olá, ${debt.customer_name}!`,
        '',
        `A parcela *${numberIn(told, due)}* da venda *#${debt.sale_number}* ${pastOrNot(due)} em *${day(due.due_date)}*.`,
        `*Valor em aberto desta parcela:* ${currency(openBalance(due))}`,
        '',
      ]
    : [`🧾 *COMPROVANTE DE VENDA — ${shop}*`, '']
  const document = documentText(debt.customer_document)
  const note = textOf(debt.note)
  return [
    ...head,
    `🛍️ *Venda:* #${debt.sale_number}`,
    `📅 *Data:* ${soldAt(debt)}`,
    `👤 *Cliente:* ${debt.customer_name}`,
    ...(document ? [`🪪 *CPF/CNPJ:* ${document}`] : []),
    '',
    '*Itens:*',
    ...goods,
    '',
    '*Pagamento:*',
    ...paymentLines(debt.sale_id),
    `• Juros combinados: ${interest}% ${debt.interest_mode === 'total' ? 'sobre o total' : 'ao mês / por parcela'}`,
    `• Total da compra: ${currency(debt.principal)}`,
    `• Total do crediário: *${currency(debt.total_due)}*`,
    '',
    '*Parcelas:*',
    ...installmentLines(told),
    '',
    `*Saldo em aberto:* ${currency(balanceOf(told))}`,
    ...(note ? [`*Observação:* ${note}`] : []),
    '',
    due ? 'Podemos combinar o pagamento?' : 'Obrigado pela preferência! 🙏',
  ].join('\n')
}

/**
 * One set of values serves the sale and the reminder template. For a sale, parcela_atual turns
 * from a position such as 2/2 into a count such as 2x, and valor_parcela is zero.
 */
function ownValues(told: Told): Record<string, string> {
  const { debt, installments, due, goods } = told
  const note = textOf(debt.note)
  return {
    empresa: storeName(),
    cliente: debt.customer_name,
    venda: debt.sale_number,
    data: soldAt(debt),
    itens: goods.join('\n'),
    pagamento: 'Fiado / crediário',
    total: currency(debt.total_due),
    parcelas: installmentLines(told).join('\n'),
    saldo: currency(balanceOf(told)),
    parcela_atual: due ? numberIn(told, due) : `${installments.length}x`,
    situacao_vencimento: pastOrNot(due),
    vencimento: day(due?.due_date),
    valor_parcela: currency(due ? openBalance(due) : 0),
    observacao: note && `📝 *Observação:* ${note}`,
  }
}
