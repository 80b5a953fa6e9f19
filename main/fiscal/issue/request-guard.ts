import { type Fields, textOf } from '../../../common/fields'
import { isTruthySetting } from '../../../common/fiscal/mode'
import { Failure } from '../../frame/failure'

const inProduction = (config: Fields) =>
  !isTruthySetting(config.trainingMode) && textOf(config.environment).toLowerCase() === 'production'

/** An explicit request never silently becomes a sale without a document. */
export const requiresFiscalForSale = (config: Fields, goodsLines: number, requested: boolean): boolean =>
  requested || (inProduction(config) && goodsLines > 0)

/** A document that a customer is owed is never issued as practice. */
export function assertProductionFiscalRequest(config: Fields, requested = true): void {
  if (requested && !inProduction(config))
    throw new Failure(
      'FISCAL_PRODUCTION_REQUIRED',
      'A nota fiscal foi solicitada, mas este caixa está em Treinamento/Homologação. Volte o caixa para Produção e confira os dados antes de emitir. A solicitação fiscal foi preservada; não repita pagamentos já confirmados.',
    )
}
