/*
 * Offers the exchange of pieces to the windows: search, detail, quote, create and print. Each
 * channel passes the same gate, which checks the kind of shop and the right to take goods back,
 * and then calls the function that does the work. Detail and quote trim the answer on its way out,
 * so that internal figures stay in this process.
 */
import { byOperator } from '../../access/guards'
import { businessModule } from '../../business/profile'
import { namingFields } from '../../frame/field-refusal'
import { authorizeProductReturn } from '../rights'
import { printExchange } from './paper'
import { quoteExchange } from './quote'
import { recordExchange } from './record'
import { exchangesOfSale, saleOfPieces, searchExchangeSales } from './sale'
import type { ExchangeConfirmation, ExchangeDetail, ExchangeQuote, ExchangeRequest } from './types'

type WithPin = { pin?: string }

/** Only a clothes shop exchanges pieces, and only who may take goods back does it. */
const inFashion =
  <Asked extends WithPin, Answer>(answer: (asked: Asked) => Answer) =>
  (asked: Asked): Answer => {
    // Checked before the PIN, so another kind of shop gets this message whatever PIN is sent. Both
    // checks run on each call, as nothing is remembered from the one before.
    if (businessModule() !== 'fashion') throw new Error('Troca de peças está disponível no módulo Moda.')
    authorizeProductReturn('returns', asked.pin)
    return answer(asked)
  }

export const exchangeChannels = byOperator(
  namingFields({
    'fashion:exchange:search': inFashion(({ search }: { search: string } & WithPin) => searchExchangeSales(search)),
    'fashion:exchange:detail': inFashion(({ saleId }: { saleId: number } & WithPin): ExchangeDetail => {
      // The fields are picked by name, so whatever else `saleOfPieces` keeps on a line does not
      // reach the window.
      const { sale, items } = saleOfPieces(saleId)
      return {
        sale,
        items: items.map(
          ({ id, product_id, variant_id, description, variant_name, quantity, remaining, lineCents }) => ({
            ...{ id, product_id, variant_id, description, variant_name, quantity, remaining, lineCents },
          }),
        ),
        history: exchangesOfSale(sale.id),
      }
    }),
    'fashion:exchange:quote': inFashion((request: ExchangeRequest): ExchangeQuote => {
      // Stock changes, debt and the cost of each returned piece are left out of the answer. The
      // rest goes through, with the hash that the window sends back to confirm this very quote.
      const { stockChanges, debt, returns, ...quote } = quoteExchange(request)
      return { ...quote, returns: returns.map(({ cost, ...piece }) => piece) }
    }),
    'fashion:exchange:create': inFashion((request: ExchangeConfirmation) => recordExchange(request)),
    'fashion:exchange:print': inFashion(({ returnId }: { returnId: number } & WithPin) => printExchange(returnId)),
  }),
)
