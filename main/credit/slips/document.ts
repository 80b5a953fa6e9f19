/*
 * Finds one bank slip of a credit sale and opens, sends, saves or prints it. handleDocument checks
 * the operator and the action, reads the installment with its customer, passes the stored payment
 * address through boletoUrl and hands the completed row to one entry of `actions`. Opening and
 * sending need no more than that address. Saving and printing share pdfOf, which fetches the
 * document again on each call and yields nothing but bytes that begin like a PDF.
 */
import { join } from 'node:path'
import { dayText } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { openContactWhatsApp } from '../../customers/contact'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import type { BookletInstallment } from '../booklet/types'
import { boletoUrl } from './address'
import { fetchBoletoDocument, isPdf } from './fetch-document'
import { slipPageToPdf } from './print-page'
import type { SlipAction, SlipAnswer, SlipRequest } from './types'

type Slip = BookletInstallment & { customer_name: string; customer_phone: string; address: string }

/** What the operator does with the document of a slip. Nothing of it is stored here. */
export async function handleDocument({
  creditSaleId,
  installmentId,
  action = 'open',
}: SlipRequest): Promise<SlipAnswer> {
  if (!state.currentOperator) throw new Error('Entre como operador para consultar o boleto.')
  // The type of `action` holds at compile time alone. Asking for an own key also refuses inherited
  // names such as "toString", which a plain lookup in `actions` would find.
  if (!Object.hasOwn(actions, action)) throw new Error('Ação inválida.')
  // Both ids must match, so an installment is not found under another sale, and cancelled debts or
  // installments give no row. An empty WhatsApp number falls back to the phone, and a missing
  // phone to an empty text.
  const slip = statement<Omit<Slip, 'address'>>(
    state.db,
    `SELECT i.*, customers.name AS customer_name,
       COALESCE(NULLIF(customers.whatsapp, ''), customers.phone, '') AS customer_phone
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE i.id = ? AND i.credit_sale_id = ? AND i.status <> 'cancelled'`,
  ).get(idOf(installmentId), idOf(creditSaleId))
  // No row at all takes this way out too: undefined is not "boleto".
  if (slip?.booklet_payment_kind !== 'boleto' || !textOf(slip.booklet_payment_id))
    throw new Error('Este boleto ainda não foi emitido pelo banco.')
  return actions[action]({ ...slip, address: boletoUrl(slip.booklet_payment_url) })
}

const actions: Record<SlipAction, (slip: Slip) => Promise<SlipAnswer>> = { open, save, print, whatsapp }

async function open({ address }: Slip): Promise<SlipAnswer> {
  await state.desktop.openAddress(address)
  return { ok: true }
}

async function whatsapp(slip: Slip): Promise<SlipAnswer> {
  const line = textOf(slip.booklet_boleto_line)
  const message = [
    `Boleto bancário — ${slip.customer_name}`,
    `Valor: ${currency(slip.amount)}`,
    `Vencimento: ${dayText(slip.due_date)}`,
    ...(line ? [`Linha digitável: ${line}`] : []),
    slip.address,
  ].join('\n')
  return openContactWhatsApp({ phone: slip.customer_phone, message })
}

async function save(slip: Slip): Promise<SlipAnswer> {
  const filePath = await state.desktop.chooseTarget({
    title: 'Salvar boleto bancário',
    path: join(state.desktop.folder('documents'), fileName(slip)),
    filter: { name: 'Boleto PDF', extensions: ['pdf'] },
  })
  if (!filePath) return { cancelled: true }
  // The PDF is complete before writeWhole is called, so a failed download leaves the chosen file
  // untouched.
  writeWhole(filePath, await pdfOf(slip))
  return { ok: true, filePath, hint: 'PDF bancário salvo.' }
}

/** A bank's slip is printed by whoever reads PDF files on this computer: its bars must come out as they are. */
async function print(slip: Slip): Promise<SlipAnswer> {
  const path = join(state.desktop.folder('temp'), 'QuorvoOnline-Boletos', fileName(slip))
  writeWhole(path, await pdfOf(slip))
  await state.desktop.openPath(path)
  return {
    ok: true,
    hint: 'Boleto bancário aberto no leitor de PDF. Use Imprimir (Ctrl+P) para escolher a impressora.',
  }
}

/**
 * Characters that could upset a path are dropped from the id: "ab/12.3" with installment 2 gives
 * "Boleto-ab123-2.pdf". The same slip gets the same name each time.
 */
const fileName = ({ booklet_payment_id, installment_number }: Slip): string =>
  `Boleto-${textOf(booklet_payment_id)
    .replace(/[^\w-]/g, '')
    .slice(0, 70)}-${installment_number}.pdf`

async function pdfOf({ address }: Slip): Promise<Uint8Array> {
  const found = await fetchBoletoDocument(state.desktop, address)
  // The page is printed from the address where the redirects ended, not from the stored one.
  const pdf = found.pdf ?? (await slipPageToPdf(found.address))
  if (!isPdf(pdf)) throw new Error('PDF bancário indisponível.')
  return pdf
}
