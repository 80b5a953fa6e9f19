import { checkoutPort } from '../pos/checkout-port'
import { CheckoutDialogs } from './CheckoutDialogs'
import { CheckoutPanel } from './dialog/CheckoutPanel'
import { runCheckoutAction } from './sale/actions'
import { startReceiving } from './sale/receiving'
import { keepRowsTrue } from './sale/rows'

/** The one place where the payment plugs into the selling screen. */
Object.assign(checkoutPort, {
  startReceiving,
  runAction: runCheckoutAction,
  Panel: CheckoutPanel,
  Dialogs: CheckoutDialogs,
} satisfies Partial<typeof checkoutPort>)

keepRowsTrue()
