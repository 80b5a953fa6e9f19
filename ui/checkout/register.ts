import { bringPartsToTill } from '../../modules/autoparts/ui/finder/register'
import { bringDeliveriesToTill } from '../../modules/gas/ui/till/register'
import { bringPetsToTill } from '../../modules/petshop/ui/till/register'
import { bringPhoneOrdersToTill } from '../delivery/phone/register'
import { checkoutPort } from '../pos/checkout-port'
import { guestWindows } from '../pos/windows'
import { bringTablesToTill } from '../tables/register'
import { CheckoutDialogs } from './CheckoutDialogs'
import { agreeBeforeCards } from './charge/agree-ahead'
import { ChargeDock } from './charge/parked/PendingPixDock'
import { keepChargesStored } from './charge/parked/storage'
import { keepCreditReserved } from './charge/reserved-credit'
import { showParkedCharge } from './charge/state'
import { LeftBooklet } from './credit/booklet/LeftBooklet'
import { CreditWindow } from './credit/CreditWindow'
import { releaseLeftCredit } from './credit-picker/apply'
import { CustomerWindow } from './customer/CustomerWindow'
import { RecipientWindow } from './customer/RecipientWindow'
import { CheckoutPanel } from './dialog/CheckoutPanel'
import { SourceBanner } from './documents/load/SourceBanner'
import { keepQuoteDiscount } from './documents/quote/discount'
import { askRecipient, runCheckoutAction } from './sale/actions'
import { keepKeysForPayment } from './sale/keys-ahead'
import { keepRowsTrue } from './sale/payment/rows'
import { startReceiving } from './sale/receiving'
import { keepSettingsKnown } from './sale/service-mode'

export { PosScreen } from '../pos/PosScreen'

/** The one place where the payment plugs into the selling screen: whoever opens that screen opens it from here. */
Object.assign(checkoutPort, {
  startReceiving,
  runAction: runCheckoutAction,
  askRecipient,
  Panel: CheckoutPanel,
  Document: SourceBanner,
  LeftPaper: LeftBooklet,
  Dialogs: CheckoutDialogs,
  Dock: ChargeDock,
  openParkedCharge: showParkedCharge,
} satisfies Partial<typeof checkoutPort>)

Object.assign(guestWindows, {
  credit: CreditWindow,
  customer: CustomerWindow,
  recipient: RecipientWindow,
} satisfies Partial<typeof guestWindows>)

bringTablesToTill()
bringPhoneOrdersToTill()
bringDeliveriesToTill()
bringPartsToTill()
bringPetsToTill()
keepKeysForPayment()
keepSettingsKnown()
keepRowsTrue()
keepQuoteDiscount()
agreeBeforeCards()
keepChargesStored()
keepCreditReserved()
releaseLeftCredit()
