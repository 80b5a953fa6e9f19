import { fiscalModeOf } from '../../../common/fiscal/mode'
import { plan, serviceMessage } from '../../../common/fiscal/routing'
import type { SalePayload } from '../../../common/selling/sale'
import { assertProductionFiscalRequest, requiresFiscalForSale } from '../../fiscal/issue/request-guard'
import { deviceFiscalConfiguration } from '../../fiscal/mode/status'
import { selection } from '../../fiscal/settlement/selection'
import type { SaleLine } from '../sale-line'
import type { Payment } from './balance'
import type { Checkout } from './checkout'

/** Which fiscal document a sale gets, and when. */
export function fiscalRequestOf(
  payload: SalePayload,
  lines: readonly SaleLine[],
  payments: readonly Payment[],
  hasCredit: boolean,
  trusted: boolean,
): Checkout['fiscal'] {
  const choice = payload.creditFiscalChoice492 ?? 'now'
  const asked = payload.fiscalRequired === true
  const device = deviceFiscalConfiguration()
  // Who has paid was promised a document. Training that was switched on meanwhile lets it wait and refuses no sale.
  const promised = (asked || choice === 'paid') && payments.some(payment => payment.externalId)
  const config = promised ? { ...device, ...fiscalModeOf(false) } : device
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
  const required = !deferred && !(trusted && !asked) && requiresFiscalForSale(config, goods, asked)
  if (!required) return { required, documentType: 'non_fiscal', settlement }
  if (payload.requestedDocumentType === 'nfe')
    throw new Error('Emissão de NF-e modelo 55 desativada. Selecione NFC-e modelo 65 antes de concluir a venda.')
  assertProductionFiscalRequest(config)
  if (services) throw new Error(serviceMessage(plan(lines, config)))
  return { required, documentType: 'nfce', settlement }
}
