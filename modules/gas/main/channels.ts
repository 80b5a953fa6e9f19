/*
 * Binds the delivery requests of the screens to the functions that answer them, each behind the
 * right it needs. Most handlers are passed on as they are; the few written here add a check or a
 * preparation before they hand over. Report and export take the same path: bring the orders up to
 * date, check the period, then have the figures read beside. The export goes on to ask for a
 * target and writes the text there.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Fields, idOf } from '../../../common/fields'
import { byAnybody, byRight } from '../../../main/access/guards'
import { currentOperatorHas } from '../../../main/access/rights'
import { assertHostMasterWrite, deviceRoleState } from '../../../main/computer/role'
import { statement } from '../../../main/database/statements'
import { replaceChosen } from '../../../main/frame/chosen-file'
import { businessDate } from '../../../main/frame/clock'
import { namingFields } from '../../../main/frame/field-refusal'
import { state } from '../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../main/frame/tenant-context'
import { answerBeside, readBeside } from '../../../main/reports/reading/beside'
import { noRight } from './access'
import { saveCheckout } from './checkout/save'
import { validateCheckout } from './checkout/validate'
import { saveDeliveryCustomer } from './customers/save'
import { searchDeliveryCustomers } from './customers/search'
import { cancelOrder } from './money/cancel'
import { receiveOrder } from './money/receive'
import { deliveryMethods } from './orders/methods'
import { endOrdersOfCancelledSales } from './orders/older-files'
import { orderProducts } from './orders/products'
import { customerDeliveries, deliveryOrder } from './orders/read'
import { saveOrder } from './orders/save'
import { updateDelivery } from './orders/update'
import { deliveryOverview } from './report/overview'
import { periodOf } from './report/report'
import { deliveryRoute, dispatch } from './routes/dispatch'
import { driverList, saveDriver } from './routes/drivers'
import { printOrder, printRoute } from './tickets/print'

/**
 * Has to match the columns that the query in `timeline` selects; the statement takes this type on
 * trust.
 */
type Sale = { id: number; number: string; total: number; status: string; created_at: string; payment_method: string }

/** What a customer had delivered, and bought besides. */
const timeline = ({ customerId }: Fields) => ({
  orders: customerDeliveries(customerId),
  sales: statement<Sale>(
    state.db,
    `SELECT id, number, total, status, created_at, payment_method FROM sales WHERE customer_id = ?
     ORDER BY id DESC LIMIT 30`,
  ).all(idOf(customerId)),
})

/** What the till has to know before it offers anything of deliveries; a missing right is an answer, too. */
function capabilities() {
  // Without the right to sell, the methods are not even read: the answer is `enabled: false` with
  // an empty list, and no error.
  const enabled = currentOperatorHas('sell')
  return { enabled, host: deviceRoleState().role !== 'terminal', methods: enabled ? deliveryMethods() : [] }
}

/**
 * Customers are master data, so besides the operator's right the computer itself has to be allowed
 * to write them.
 */
function saveCustomer(input: Fields) {
  assertHostMasterWrite('O cadastro dos clientes')
  return saveDeliveryCustomer(input)
}

/**
 * `periodOf` is called only for its refusal here; its result is dropped, and the input goes on
 * unchanged.
 */
function report(input: Fields) {
  // Has to come before the reading, so that the figures already include what it changes in the
  // orders.
  endOrdersOfCancelledSales()
  periodOf(input)
  return answerBeside('deliveries', input)
}

/**
 * Closing the dialog without a target is an ordinary answer, `{ cancelled: true }`, whereas a bad
 * period or a failed reading rejects.
 */
async function exportReport(input: Fields): Promise<{ ok: true } | { cancelled: true }> {
  // Noted before the first wait, since the company is compared with it after each one that
  // follows.
  const company = tenantRequestContext()
  endOrdersOfCancelledSales()
  // A period that is none is refused before anybody chooses a file for it.
  periodOf(input)
  // Read in full before the dialog opens, so a reading that fails never leaves somebody with a
  // chosen file and nothing to put in it.
  const text = await readBeside('deliverySheet', input)
  assertTenantRequestContext(company)
  const path = await state.desktop.chooseTarget({
    title: 'Exportar relatório de entregas',
    path: join(state.desktop.folder('documents'), `entregas-${businessDate()}.csv`),
    filter: { name: 'Planilha CSV', extensions: ['csv'] },
  })
  // The dialog may stay open for long, so the company is checked once more before its figures are
  // written.
  assertTenantRequestContext(company)
  if (!path) return { cancelled: true }
  // The text goes to the path that `replaceChosen` hands over, not straight to the chosen one.
  await replaceChosen('sheet', path, unfinished => writeFile(unfinished, text, 'utf8'))
  return { ok: true }
}

/**
 * A new channel belongs in the group of its right; those outside the 'sell' group name their own.
 * Only the capabilities are open to anybody, as the till asks for them before it knows what the
 * operator may do.
 */
export const gasChannels = {
  'gas:capabilities': byAnybody(capabilities),
  ...byRight(
    'sell',
    {
      'gas:overview': deliveryOverview,
      'gas:detail': ({ id }: Fields) => deliveryOrder(id),
      'gas:save': saveOrder,
      'gas:products': ({ search }: Fields) => orderProducts(search),
      'gas:drivers': () => driverList(),
      'gas:dispatch': dispatch,
      'gas:route': ({ id }: Fields) => deliveryRoute(id),
      'gas:receive': receiveOrder,
      'gas:history': ({ customerId }: Fields) => customerDeliveries(customerId),
      'gas:updateDelivery': updateDelivery,
      'gas:checkoutValidate': validateCheckout,
      'gas:checkoutSave': saveCheckout,
      'gas:customerTimeline': timeline,
      'gas:customers': searchDeliveryCustomers,
      'gas:print': printOrder,
      'gas:printRoute': printRoute,
    },
    noRight,
  ),
  // The dialog leads back to the PIN that did not do.
  ...namingFields({ 'gas:cancel': byRight('sell', cancelOrder, noRight) }),
  'gas:saveCustomer': byRight('customers', saveCustomer, noRight),
  'gas:saveDriver': byRight('delivery_drivers', saveDriver, noRight),
  'gas:report': byRight('reports', report, noRight),
  'gas:export': byRight('reports', exportReport, noRight),
}
