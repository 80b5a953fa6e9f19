import { checkoutQuote } from './checkout'
import { quotePage } from './records'
import { saveQuote } from './save'

export const quoteChannels = {
  'quotes:list': quotePage,
  'quotes:save': saveQuote,
  'quotes:checkout': checkoutQuote,
}
