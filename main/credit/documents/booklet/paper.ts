/*
 * Gathers what all panels of a booklet have in common, so that they can be drawn without further
 * reads of the sale. bookletPaper loads the sale and its installments and combines them with the
 * shop's data, the balance and the payment instructions. The WhatsApp message uses the balance and
 * the instructions from here as well, which keeps paper and message in agreement.
 */
import { normalizeHexColor } from '../../../../common/company/tenant-colors'
import { documentText } from '../../../../common/documents'
import { textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { roundCurrency } from '../../../../common/money'
import { phoneText } from '../../../../common/text'
import { brandingSettings } from '../../../company/branding'
import { formatBusinessDateTime } from '../../../frame/clock'
import { getSetting } from '../../../frame/settings'
import { joined } from '../../../quotes/paper/texts'
import { creditBookletInstallments, creditBookletRow } from '../../booklet/booklet'
import { bookletCode } from '../../booklet/provider'
import { creditBookletSettingsData } from '../../booklet/settings'
import type { BookletInstallment, BookletRow } from '../../booklet/types'
import { isOwed, openBalance } from '../../open-balance'

/** The shop as its booklets name it. */
function creditBookletCompanyData() {
  // The shop's data is read from the settings on each call, so a booklet printed again shows the
  // shop as it is now. The trade name steps in where company_name is empty.
  const { tradeName, secondaryColor } = brandingSettings()
  const text = (key: Parameters<typeof getSetting>[0]) => textOf(getSetting(key))
  const { supportPhone, socials } = creditBookletSettingsData()
  return {
    name: text('company_name') || tradeName,
    legalName: text('company_legal_name'),
    document: documentText(text('company_document')),
    phone: phoneText(supportPhone),
    email: text('company_email'),
    address: joined(
      ' • ',
      text('company_address'),
      text('company_number'),
      text('company_complement'),
      text('company_neighborhood'),
      joined(' / ', text('company_city'), text('company_state')),
      text('company_zip'),
    ),
    socials,
    register: text('cash_register_code') || text('device_register_code') || 'CAIXA',
    color: normalizeHexColor(secondaryColor, '#00936e'),
  }
}

/** Still to be paid on all pages together. */
export const bookletBalance = (pages: readonly BookletInstallment[]): number =>
  roundCurrency(pages.filter(isOwed).reduce((sum, page) => sum + openBalance(page), 0))

/**
 * Neither field is sure to be in the stored record, whatever the type says. Readers have to allow
 * for a missing one, as paymentInstructions does by passing on to the next source.
 */
type Stored = { instructions: string; sendWhatsapp: boolean }
/** What was agreed for this booklet when it was sold. */
export const agreedSettings = ({ booklet_settings_json }: BookletRow) => storedRecord<Stored>(booklet_settings_json)

/** How this customer pays: as agreed with the sale, as always, or as everybody does. */
export const paymentInstructions = (credit: BookletRow, otherwise: string): string =>
  [
    agreedSettings(credit).instructions,
    credit.customer_booklet_payment_instructions,
    getSetting('credit_booklet_instructions'),
  ]
    .map(textOf)
    .find(Boolean) || otherwise

/** Everything that the pages of one booklet say alike. */
export function bookletPaper(creditSaleId: unknown) {
  const credit = creditBookletRow(creditSaleId)
  // Loaded by the id of the row just found, not by the raw argument, so sale and pages belong
  // together.
  const pages = creditBookletInstallments(credit.id)
  // The balance counts owed pages only: with 50.00 and 20.00 open on two pages and a third one
  // paid, it is 70.00. Missing customer data is replaced by words here, so the panels needn't test
  // for it. The texts are still plain and have to be escaped when they are put into HTML.
  return {
    credit,
    pages,
    company: creditBookletCompanyData(),
    code: bookletCode(credit),
    sale: textOf(credit.sale_number),
    balance: bookletBalance(pages),
    instructions: paymentInstructions(
      credit,
      'Após efetuar o pagamento, envie o comprovante para que possamos identificar e registrar o pagamento.',
    ),
    issued: formatBusinessDateTime(credit.sale_date),
    operator: textOf(credit.operator_name) || 'Operador do PDV',
    customer: {
      name: credit.customer_name,
      document: documentText(credit.customer_document) || 'Documento não informado',
      address:
        joined(
          ' • ',
          credit.customer_address,
          credit.customer_number,
          credit.customer_complement,
          credit.customer_neighborhood,
          joined(' / ', credit.customer_city, credit.customer_state),
          credit.customer_zip,
        ) || 'Endereço não informado',
    },
  }
}

/**
 * Taken from the function itself, so a field added to or removed from its result is checked at
 * once wherever the panels use it.
 */
export type BookletPaper = ReturnType<typeof bookletPaper>
