import type { Fields } from '../../../common/fields'
import type { QuoteVehicle } from '../../../common/selling/quote-extras'
import type { Db } from '../../../main/database/connection'

/** Notes for which vehicle a sale is. Runs inside the sale's transaction. */
export function attachSaleContext(_saleId: number, vehicle: Fields | null | undefined, _stamp: string): void {
  if (!vehicle) return
  // TODO(autoparts): vehicles cannot be stored yet.
  throw new Error('O vínculo de veículo ainda não está disponível neste caixa. Remova o veículo e conclua a venda.')
}

/** For which vehicle a sale is, as its fiscal document tells it. */
export function fiscalAdditionalInfo(_db: Db, _saleId: number): string {
  // TODO(autoparts): no sale has a vehicle yet.
  return ''
}

export function quoteVehicle(_quoteId: number): QuoteVehicle | null {
  // TODO(autoparts): no quote has a vehicle yet.
  return null
}

/** Notes for which vehicle a quote is; none takes it away. Runs inside the quote's transaction. */
export function attachQuoteVehicle(_quoteId: number, vehicle: Fields | null | undefined, _stamp: string): void {
  if (!vehicle) return
  // TODO(autoparts): as above.
  throw new Error('O vínculo de veículo ainda não está disponível neste caixa. Remova o veículo e salve o orçamento.')
}
