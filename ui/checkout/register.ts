import { checkoutPort } from '../pos/checkout-port'
import { CheckoutDialogs } from './CheckoutDialogs'
import { agreeBeforeCards } from './charge/agree-ahead'
import { ChargeDock } from './charge/parked/PendingPixDock'
import { keepChargesStored } from './charge/parked/storage'
import { keepCreditReserved } from './charge/reserved-credit'
import { showParkedCharge } from './charge/state'
import { CreditWindow } from './credit/CreditWindow'
import { releaseLeftCredit } from './credit-picker/apply'
import { CustomerWindow } from './customer/CustomerWindow'
import { RecipientWindow } from './customer/RecipientWindow'
import { CheckoutPanel } from './dialog/CheckoutPanel'
import { keepQuoteDiscount } from './documents/quote/discount'
import { runCheckoutAction } from './sale/actions'
import { keepRowsTrue } from './sale/payment/rows'
import { startReceiving } from './sale/receiving'
import { keepSettingsKnown } from './sale/service-mode'
import { guestWindows } from './sale/windows'

/** The one place where the payment plugs into the selling screen. */
Object.assign(checkoutPort, {
  startReceiving,
  runAction: runCheckoutAction,
  Panel: CheckoutPanel,
  Dialogs: CheckoutDialogs,
  Dock: ChargeDock,
  openParkedCharge: showParkedCharge,
} satisfies Partial<typeof checkoutPort>)

Object.assign(guestWindows, {
  credit: CreditWindow,
  customer: CustomerWindow,
  recipient: RecipientWindow,
} satisfies Partial<typeof guestWindows>)

keepSettingsKnown()
keepRowsTrue()
keepQuoteDiscount()
agreeBeforeCards()
keepChargesStored()
keepCreditReserved()
releaseLeftCredit()
