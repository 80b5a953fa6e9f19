import { isValidCpfCnpj } from '../../../common/documents'
import { type Fields, textOf } from '../../../common/fields'
import { plan } from '../../../common/fiscal/routing'
import { canIssueFiscalInProduction } from '../../../common/fiscal/status'
import { isServiceLine } from '../../../common/pricing/catalog-price'
import type { CartLine, DocumentType, SaleCheckoutSnapshot, SalePayload } from '../../../common/selling/sale'
import { pos } from '../../pos/state'
import type { PaymentRow } from '../../pos/types'

/** Goods and services go on documents of their own, so a cart with both gets neither. */
export function cartKind(cart: readonly CartLine[]) {
  const services = cart.some(isServiceLine)
  const goods = cart.some(line => !isServiceLine(line))
  return { goods, services, goodsOnly: goods && !services, mixed: goods && services }
}

const saysNo = (value: unknown) => ['0', 'false', 'no', 'off'].includes(textOf(value).toLowerCase())

const configOf = (fiscal: Fields | null) => (fiscal?.config ?? {}) as Fields

export const isNfceEnabled = (fiscal: Fields | null): boolean => !saysNo(configOf(fiscal).nfceEnabled)

/** An NF-e is always somebody's choice. */
export const defaultDocumentType = (fiscal: Fields | null): DocumentType =>
  isNfceEnabled(fiscal) ? 'nfce' : 'non_fiscal'

function posFiscalDecision(asked: {
  fiscalProductionEnabled: boolean
  deferFiscal: boolean
  goodsOnlyCart: boolean
  mixedFiscalCart: boolean
}) {
  const possible = asked.fiscalProductionEnabled && !asked.deferFiscal
  return {
    willIssueFiscal: possible && asked.goodsOnlyCart,
    mustSeparateItems: possible && asked.mixedFiscalCart,
  }
}

export const isStoreCredit = (row: PaymentRow): boolean => row.methodKind === 'credit'

/** What the sale on the screen means for its document. */
export function fiscalState({ fiscal, draft, paymentRows, creditFiscalChoice } = pos()) {
  const production = canIssueFiscalInProduction(fiscal)
  const kind = cartKind(draft.cart)
  const creditFiscal = production && kind.goodsOnly && paymentRows.some(isStoreCredit)
  const deferred = creditFiscal && (creditFiscalChoice === 'paid' || creditFiscalChoice === 'later')
  return {
    production,
    ...kind,
    defaultType: defaultDocumentType(fiscal),
    /** A sale on store credit: its document may wait until it is paid. */
    creditFiscal,
    deferred,
    /** Somebody has to say who stands on the document. */
    recipientAsked: production && kind.goodsOnly && !deferred,
    ...posFiscalDecision({
      fiscalProductionEnabled: production,
      deferFiscal: deferred,
      goodsOnlyCart: kind.goodsOnly,
      mixedFiscalCart: kind.mixed,
    }),
  }
}

/** Which documents the cart asks for, and why services get none. */
export const fiscalRoute = ({ fiscal, draft } = pos()) => plan(draft.cart, configOf(fiscal), draft.documentType)

type Asked = {
  sale: SaleCheckoutSnapshot
  onCredit: boolean
  production: boolean
  defaultType: DocumentType
}

type FiscalFields = Pick<
  SalePayload,
  | 'creditFiscalChoice492'
  | 'fiscalAfterPaymentDocumentType497'
  | 'fiscalRequired'
  | 'includeCustomerDocument'
  | 'requestedDocumentType'
>

/** The document that a sale is stored with. Refuses what the main process would refuse after the payment. */
export function fiscalRequest({ sale, onCredit, production, defaultType }: Asked): FiscalFields {
  const valid = isValidCpfCnpj(sale.customer.document)
  if (sale.cpfRequested && !valid)
    throw new Error('Digite um CPF ou CNPJ válido, ou escolha emitir o cupom sem CPF/CNPJ.')

  const choice = sale.creditFiscalChoice492
  const deferred = onCredit && (choice === 'later' || choice === 'paid')
  const chosen = sale.documentType === 'non_fiscal' ? defaultType : sale.documentType
  if (deferred && choice === 'paid' && chosen === 'nfe' && !valid)
    throw new Error('Para agendar NF-e 55, informe o CPF/CNPJ do destinatário. O modelo escolhido será preservado.')

  const { goodsOnly } = cartKind(sale.cart)
  const fiscalRequired = !deferred && (sale.fiscalRequired || production) && goodsOnly && chosen !== 'non_fiscal'
  if (fiscalRequired && chosen === 'nfe' && !valid)
    throw new Error('Para NF-e, informe um CPF/CNPJ válido. Para venda de balcão sem documento, selecione NFC-e.')
  const named = chosen === 'nfe' && (fiscalRequired || (deferred && choice === 'paid'))
  return {
    fiscalRequired,
    requestedDocumentType: fiscalRequired ? chosen : 'non_fiscal',
    includeCustomerDocument: valid && (sale.cpfRequested || named),
    fiscalAfterPaymentDocumentType497: chosen,
    creditFiscalChoice492: deferred ? choice! : 'now',
  }
}
