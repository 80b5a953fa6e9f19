import { documentOf } from '../../../common/documents'
import { type Fields, idOf } from '../../../common/fields'
import { firstFilled } from '../../../common/fiscal/credentials'
import { noteStanding } from '../../../common/fiscal/standing'
import { digitsOf } from '../../../common/text'
import { checkoutCustomer } from '../../customers/picker'
import { sales } from '../../database/schema/sales'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { realNotesOf } from '../issue/documents'
import { isNoteInDoubt } from '../issue/doubt'

/* Who a later note is made out to: a customer as recorded now, or nobody but the typed number. Never a mixture. */

/** A customer's record as a sale holds it. What the record leaves empty is empty: nothing older shines through. */
export function snapshot(customer: Fields = {}): Partial<SaleRow> {
  const text = (...names: string[]) => firstFilled(customer, ...names)
  const indicator = Number(text('taxpayer_indicator', 'taxpayerIndicator'))
  return {
    customer_id: idOf(customer.id) || null,
    customer_name: text('name'),
    customer_document: documentOf(text('document')),
    customer_phone: text('whatsapp', 'phone'),
    customer_email: text('email'),
    customer_address: text('address'),
    customer_number: text('number'),
    customer_complement: text('complement'),
    customer_neighborhood: text('neighborhood'),
    customer_city: text('city'),
    customer_city_code: digitsOf(text('city_code', 'cityCode')),
    customer_state: text('state').toUpperCase(),
    customer_zip_code: digitsOf(text('zip_code', 'zipCode')),
    customer_state_registration: text('state_registration', 'stateRegistration'),
    customer_taxpayer_indicator: [1, 2, 9].includes(indicator) ? indicator : 9,
  }
}

/** `customerId` undefined keeps the sale's customer; null or 0 takes them off the note. */
export function recipientForRequest(sale: SaleRow, document: string, customerId: unknown): Partial<SaleRow> {
  const id = idOf(customerId === undefined ? sale.customer_id : customerId)
  if (!id) return { ...snapshot(), customer_document: document }
  const recipient = snapshot(checkoutCustomer({ id }))
  if (document && document !== recipient.customer_document)
    throw new Error(
      'O CPF/CNPJ do cliente mudou ou não corresponde ao cadastro. Selecione o cliente novamente e confira antes de emitir.',
    )
  return { ...recipient, customer_document: document }
}

export const namesAnother =
  'A nota já foi autorizada. Não é possível trocar o CPF/CNPJ ou cliente nela. Consulte o cancelamento permitido e a regularização no Fiscal.'

/** Nobody changes the recipient of a note that exists, or that may exist. */
export function assertRecipientEditable(saleId: number): void {
  const notes = realNotesOf(saleId)
  if (notes.some(({ status }) => ['authorized', 'cancelled'].includes(noteStanding(status))))
    throw new Error(
      'Esta venda já possui documento autorizado ou cancelado. O destinatário da nota não pode ser alterado; confira o Fiscal antes de prosseguir.',
    )
  if (isNoteInDoubt(saleId, notes))
    throw new Error(
      'Existe uma nota aguardando confirmação. Consulte a autorização da mesma chave antes de trocar o cliente ou CPF/CNPJ.',
    )
}

export const saveSnapshot = (saleId: number, recipient: Partial<SaleRow>): void =>
  updateRow(state.db, sales, saleId, { ...recipient, synced_at: null })
