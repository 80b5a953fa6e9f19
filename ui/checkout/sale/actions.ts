import { serviceMessage } from '../../../common/fiscal/routing'
import { checkoutFigures } from '../../pos/figures'
import { quickPayments } from '../../pos/payments/quick-payments'
import { pos, setPos, updateDraft } from '../../pos/state'
import { openWindow, setWindows, windows } from '../../pos/windows'
import { notify } from '../../shell/kit/notices/notify'
import { warn } from '../../shell/kit/notices/warn'
import { paymentKindOf } from '../../shell/layout/menu/quick-actions'
import { tablePartials } from '../charge/table-partials'
import { fiscalRoute, fiscalState } from './fiscal'
import { neighbours } from './neighbours'
import { loadCheckoutParties } from './parties'
import { activeMethods, isExpress } from './payment/methods'
import { chooseMethod } from './payment/rows'
import { startReceiving } from './receiving'

/** The payment is open and nothing of it is on its way. */
const canChoose = () => pos().checkoutOpen && pos().paying.at === 'choosing'

/** One of the till's keys. False when it is none of the payment's. */
export function runCheckoutAction(actionId: string): boolean {
  const kind = paymentKindOf(actionId)
  if (kind) payBy(kind)
  else if (Object.hasOwn(actions, actionId)) actions[actionId]!()
  else return false
  return true
}

const actions: Record<string, () => unknown> = {
  finish_sale: finishSale,
  clear_sale: clearSale,
  open_deliveries524: () => neighbours.gas?.openOrders(),
  open_tables: () => neighbours.tables?.openBoard('open'),
  select_customer: selectCustomer,
  cpf_invoice: askForInvoice,
}

/** Money of guests who paid ahead is never thrown away with the goods. */
function clearSale(): void {
  if (!pos().draft.cart.length || pos().checkoutOpen) return
  if (checkoutFigures(pos()).tablePaidAmount > 0)
    return void warn('A mesa possui pagamento parcial. Use Limpar conta, com autorização.')
  openWindow('clear-sale')
}

let showMethodsAfterStart = false

/** "Receber": pressed again it offers the ways of paying. */
async function finishSale(): Promise<void> {
  if (pos().checkoutOpen) return showMethods()
  if (pos().paying.at === 'opening') {
    showMethodsAfterStart = true
    return
  }
  if (!pos().draft.cart.length && !pos().lookups) return
  setPos({ preparationAfterPayment: false })
  showMethodsAfterStart = false
  await startReceiving()
  if (showMethodsAfterStart) setTimeout(showMethods, 40)
}

function showMethods(): void {
  // The form of a table's part has them in sight; the others would divide the whole bill behind it.
  if (!canChoose() || tablePartials.form?.()) return
  setPos({ checkoutStep: 'payment', expressCheckout: false })
  // Whoever pays at the door is asked there.
  if (pos().draft.collectionMode === 'now') openWindow('quick-payment')
}

/** One key from the sale to its payment. */
function payBy(kind: string): void {
  // A product that is still being looked up counts: receiving waits for it.
  if (!pos().draft.cart.length && !pos().lookups) return void warn('Adicione um produto antes de escolher o pagamento.')
  const methods = activeMethods()
  // The key stands on the button of one of them.
  const method =
    quickPayments(methods).find(button => button.kind === kind)?.method ?? methods.find(known => known.kind === kind)
  if (!method) return void warn('Esta forma de pagamento não está ativa em Configurações > Pagamentos.')
  if (pos().checkoutOpen) {
    const { activeRowIndex } = checkoutFigures(pos())
    if (canChoose() && !tablePartials.choose?.(method))
      chooseMethod(method, activeRowIndex, pos().draft.fulfillmentType !== 'delivery')
    return
  }
  setPos({ preparationAfterPayment: false })
  startReceiving(method.id, false, { express: isExpress(method), autoProcess: kind === 'pix' })
}

function selectCustomer(): void {
  loadCheckoutParties()
  openWindow('customer', { customerMode: 'select' })
}

/** The first goods of a sale that gets an invoice: whose name stands on it? */
export function askRecipient(): void {
  const { production, defaultType } = fiscalState()
  if (!production) return
  updateDraft({ documentType: defaultType, cpfRequested: false, fiscalChoiceConfirmed: false })
  // Read while somebody weighs other goods or looks for the customer: it is asked before the sale is concluded.
  if (!pos().question && !windows().window) openWindow('recipient')
}

/** CPF or CNPJ on the invoice: asked for before the payment, because the document needs it. */
async function askForInvoice(): Promise<void> {
  if (!fiscalState().production) return warn('Conclua a validação da produção fiscal antes de emitir.')
  if (!pos().draft.cart.length) return warn('Adicione um produto antes de informar CPF/CNPJ na nota.')
  const whyNot = serviceMessage(fiscalRoute())
  if (whyNot) return notify(whyNot, 'warning', 9000)
  if (!pos().checkoutOpen) await startReceiving(null, true)
  if (!pos().checkoutOpen) return
  updateDraft({ cpfRequested: true, fiscalChoiceConfirmed: false })
  setWindows({ window: null })
  setTimeout(() => openWindow('recipient'), 60)
}
