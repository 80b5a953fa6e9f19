/*
 * Decides whether a sale's note is to wait until its debt is paid, and checks beforehand that such
 * a note could be issued. It gives null if this wasn't chosen, the policy if all conditions hold,
 * and otherwise throws with a message for the operator.
 */
import type { Fields } from '../../../common/fields'
import { isTruthySetting } from '../../../common/fiscal/mode'
import { assertProductionFiscalRequest } from '../issue/request-guard'

export type GoodsDocument = 'nfce' | 'nfe'

type Asked = {
  choice: string
  hasCredit: boolean
  documentType: GoodsDocument
  config: Fields
  goodsCount: number
  serviceCount: number
}
export type SettlementPolicy = { policy: 'after_payment'; documentType: GoodsDocument; environment: 'production' }

/** The document of a sale on store credit that is issued once the debt is paid. */
export function selection(asked: Asked): SettlementPolicy | null {
  const { choice, hasCredit, documentType, config, goodsCount, serviceCount } = asked
  if (choice !== 'paid') return null
  if (!hasCredit) throw new Error('Emissão ao quitar exige boleto, carnê ou fiado vinculado à venda.')
  // A single service refuses the whole sale: three goods and one service throw here.
  if (serviceCount)
    throw new Error(
      'Serviço exige NFS-e. A integração municipal ainda não está habilitada; o recebimento do boleto não autoriza uma nota de serviço.',
    )
  if (!goodsCount) throw new Error('A venda precisa ter mercadorias para agendar NFC-e ou NF-e.')
  assertProductionFiscalRequest(config)
  // Both the general switch and that of the chosen model must be on; nfceEnabled doesn't help an
  // nfe.
  if (
    !isTruthySetting(config.enabled) ||
    !isTruthySetting(documentType === 'nfce' ? config.nfceEnabled : config.nfeEnabled)
  )
    throw new Error(`${documentType === 'nfce' ? 'NFC-e 65' : 'NF-e 55'} está desativada na Central Fiscal.`)
  return { policy: 'after_payment', documentType, environment: 'production' }
}
