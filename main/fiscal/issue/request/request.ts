/*
 * Assembles the NFC-e request for one sale out of its stored details, this till's fiscal
 * configuration and the company's profile. The issuer is settled first because its state is the
 * fallback for payments; then lines and payments are converted, and either can throw, so no
 * partial request is returned. The sale block decides whether the sale counts as local, which sets
 * the address policy. Postal codes are normalized over the finished object at the end.
 */
import { isValidCpfCnpj } from '../../../../common/documents'
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { fiscalModeOf } from '../../../../common/fiscal/mode'
import { normalizeBrazilZip, normalizeFiscalPayloadZipCodes } from '../../../../common/fiscal/postcodes'
import { localRegisterCode } from '../../../computer/register-code'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { saleParts } from '../../../sale/parts'
import type { SaleDetails } from '../../../sales-history/details'
import { fiscalSettings } from '../../settings'
import type { DeviceFiscalConfiguration } from '../../types'
import { fiscalRequestItem } from './item'
import { fiscalRequestPayments } from './payment'

export type FiscalIssueRequest = ReturnType<typeof buildFiscalIssueRequest>

/** All that the emitter needs to make a sale's NFC-e. Refuses a sale whose goods or payments it could not tell. */
export function buildFiscalIssueRequest({ sale, items, payments }: SaleDetails, config: DeviceFiscalConfiguration) {
  // All three come from one call, so they agree with each other; the expected fields below repeat
  // the same values.
  const { environment, trainingMode, fiscalMode } = fiscalModeOf(config.trainingMode)
  // Decides only how the request is labelled: the recipient block carries the customer's document
  // as text either way.
  const withDocument = isValidCpfCnpj(sale.customer_document)
  const company = issuer(config)
  // Items are numbered from 1, in the order of the sale. One line that is refused stops the whole
  // request.
  const lines = items.map((line, index) => fiscalRequestItem(line, index + 1, config))
  const paid = fiscalRequestPayments(payments, sale.total, {
    salePaymentMethod: textOf(sale.payment_method),
    issuerState: company.state,
    terminalConnected: getSetting('tef_enabled') === '1',
  })
  // Parts with nothing to say are dropped before joining, so no stray separators appear. The cut
  // at 500 comes after joining, so the texts of later parts are lost first.
  const additionalInformation = saleParts
    .map(part => part.fiscalText?.(sale.id))
    .filter(Boolean)
    .join(' | ')
    .slice(0, 500)
  // The first payment is repeated as payment; it exists because fiscalRequestPayments throws on an
  // empty list.
  return normalizeFiscalPayloadZipCodes({
    explicitCustomerDocumentRequest: withDocument,
    requestSource: withDocument ? 'checkout_cpf_na_nota' : 'checkout_nfce_consumidor_final',
    type: 'nfce',
    documentType: 'nfce',
    environment,
    trainingMode,
    fiscalMode,
    expectedTrainingMode: trainingMode,
    expectedEnvironment: environment,
    expectedFiscalModeRevision: Math.max(0, numberOf(config.fiscalModeRevision)),
    company,
    config,
    sale: saleBlock(sale),
    additionalInformation,
    additionalInfo: additionalInformation,
    items: lines,
    payments: paid,
    payment: paid[0],
  })
}

/** The company as its fiscal set-up names it, completed from its profile. */
function issuer(config: Fields) {
  const { company } = fiscalSettings()
  // The configuration wins over the profile, and a field that neither fills becomes an empty
  // string.
  const either = (field: string, own = '') => firstFilled(config, field) || own
  // The profile is spread first so that the fields below replace its values. Number, neighborhood
  // and city code are taken from the configuration alone, even if the profile has fields of those
  // names.
  return {
    ...company,
    legalName: either('legalName', company.legalName),
    tradeName: either('tradeName', company.name),
    document: either('document', company.document),
    stateRegistration: either('stateRegistration', company.stateRegistration),
    municipalRegistration:
      firstFilled(config, 'municipalRegistration', 'municipal_registration') || company.municipalRegistration,
    address: either('address', company.address),
    number: either('number'),
    neighborhood: either('neighborhood'),
    city: either('city', company.city),
    cityCode: either('cityCode'),
    state: either('state', company.state),
    zipCode: normalizeBrazilZip(either('zipCode', company.zip)),
    crt: textOf(config.crt),
  }
}

/**
 * Delivery belongs here as well: one entered at the till without an online order is still a local
 * sale.
 */
const atTheCounter = ['in_store', 'takeaway', 'pickup', 'delivery', 'table']

function saleBlock(sale: SaleDetails['sale']) {
  // A sale that states neither channel nor fulfillment counts as a till sale in the store.
  const channel = textOf(sale.sale_channel).toLowerCase() || 'pos'
  const fulfillment = textOf(sale.fulfillment_type).toLowerCase() || 'in_store'
  const onlineOrderId = textOf(sale.online_order_id)
  // An online order id normally makes the sale foreign. The exception is a table's own id:
  // "table:7" passes with fulfillment "table", but not with "delivery".
  const ownOrder = !onlineOrderId || (fulfillment === 'table' && onlineOrderId.startsWith('table:'))
  const localPosSale = channel === 'pos' && atTheCounter.includes(fulfillment) && ownOrder
  const fingerprint = deviceFingerprint()
  // Without a sync_uuid the row id gets the fingerprint in front, since another computer's
  // database can hold the same row id. A gross total of zero falls back to the total.
  return {
    // One name for the sale at every attempt: by it the emitter knows that a note was issued before.
    id: textOf(sale.sync_uuid) || `${fingerprint}:${sale.id}`,
    localDatabaseId: sale.id,
    deviceFingerprint: fingerprint,
    registerCode: sale.originDevice.registerCode || localRegisterCode(),
    number: sale.number,
    subtotal: numberOf(sale.subtotal),
    discount: numberOf(sale.discount),
    total: numberOf(sale.total),
    grossTotal: numberOf(sale.gross_total) || numberOf(sale.total),
    taxTotal: numberOf(sale.tax_total),
    paymentFeeTotal: numberOf(sale.payment_fee_total),
    paymentMethod: sale.payment_method,
    channel,
    fulfillment,
    source: 'pdv',
    localPosSale,
    addressPolicy: localPosSale ? 'establishment_fallback' : 'customer_required',
    onlineOrderId,
    customer: recipient(sale),
  }
}

/**
 * An indicator of zero is replaced by 9, just like a missing one.
 */
const recipient = (sale: SaleDetails['sale']) => ({
  name: textOf(sale.customer_name),
  document: textOf(sale.customer_document),
  email: textOf(sale.customer_email),
  phone: textOf(sale.customer_phone),
  address: textOf(sale.customer_address),
  number: textOf(sale.customer_number),
  complement: textOf(sale.customer_complement),
  neighborhood: textOf(sale.customer_neighborhood),
  city: textOf(sale.customer_city),
  cityCode: textOf(sale.customer_city_code),
  state: textOf(sale.customer_state),
  zipCode: normalizeBrazilZip(sale.customer_zip_code),
  stateRegistration: textOf(sale.customer_state_registration),
  taxpayerIndicator: numberOf(sale.customer_taxpayer_indicator) || 9,
})
