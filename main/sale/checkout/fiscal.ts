import type { SalePayload } from '../../../common/selling/sale'
import {
  assertProductionFiscalRequest,
  deviceFiscalConfiguration,
  requiresFiscalForSale,
  selection,
  serviceMessage,
} from '../../fiscal/sale-request'
import type { SaleLine } from '../sale-line'
import type { Checkout } from './checkout'

/** Which fiscal document a sale gets, and when. */
export function fiscalRequestOf(
  payload: SalePayload,
  lines: readonly SaleLine[],
  hasCredit: boolean,
  trusted: boolean,
): Checkout['fiscal'] {
  const choice = payload.creditFiscalChoice492 ?? 'now'
  const config = deviceFiscalConfiguration()
  const goods = lines.filter(line => line.fiscal_item_type === 'goods').length
  const services = lines.length - goods
  const later = choice === 'paid' ? payload.fiscalAfterPaymentDocumentType497 : payload.requestedDocumentType
  const settlement = selection({
    choice,
    hasCredit,
    documentType: later === 'nfe' ? 'nfe' : 'nfce',
    config,
    goodsCount: goods,
    serviceCount: services,
  })
  const deferred = hasCredit && choice !== 'now'
  const asked = payload.fiscalRequired === true
  const required = !deferred && !(trusted && !asked) && requiresFiscalForSale(config, goods, asked)
  if (!required) return { required, documentType: 'non_fiscal', settlement }
  if (payload.requestedDocumentType === 'nfe')
    throw new Error('Emissão de NF-e modelo 55 desativada. Selecione NFC-e modelo 65 antes de concluir a venda.')
  assertProductionFiscalRequest(config)
  if (services) throw new Error(serviceMessage(goods))
  return { required, documentType: 'nfce', settlement }
}
