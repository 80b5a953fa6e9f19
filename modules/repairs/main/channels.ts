import { type Fields, idOf } from '../../../common/fields'
import { byRight } from '../../../main/access/guards'
import { requirePermission } from '../../../main/access/rights'
import { audit } from '../../../main/frame/audit'
import { namingFields } from '../../../main/frame/field-refusal'
import { quietly } from '../../../main/frame/quietly'
import { state } from '../../../main/frame/state'
import { answerBeside, type Known } from '../../../main/reports/reading/beside'
import { chargeableOrder } from './money/chargeable'
import { cancelOrder } from './orders/cancel'
import { readDeviceCode } from './orders/device-code'
import { dashboard, listOrders } from './orders/list'
import { tellCustomer } from './orders/message'
import { readOptions, saveOptions } from './orders/options'
import { knownDetail, knownOrder } from './orders/read'
import { saveOrder } from './orders/save'
import { printOrder, printReport, saveOrderPdf, saveReportPdf } from './papers/hand-over'
import type { RepairOrder } from './records'

/** Whether an order can be charged, and all that the till sells of it. */
function checkout({ id }: Fields): RepairOrder | null {
  requirePermission('sell')
  return idOf(id) ? knownDetail(chargeableOrder(id).id) : null
}

function saveOptionsForAll(options: Fields) {
  const stored = saveOptions(options)
  quietly('Auditoria da assistência', () => audit(state.currentOperator?.id, 'technical_options_saved', stored))
  return stored
}

export const repairChannels = byRight('customers', {
  'technical:options:get': readOptions,
  'technical:options:save': saveOptionsForAll,
  'technical:dashboard': dashboard,
  'technical:orders:list': listOrders,
  'technical:orders:detail': ({ id }: Fields) => knownDetail(id),
  ...namingFields({ 'technical:orders:save': saveOrder }),
  'technical:orders:cancel': cancelOrder,
  'technical:orders:checkout': checkout,
  'technical:orders:print': printOrder,
  'technical:orders:pdf': saveOrderPdf,
  'technical:orders:whatsapp': tellCustomer,
  'technical:orders:device-password': ({ id }: Fields) => ({
    devicePassword: readDeviceCode(knownOrder(id).device_password),
  }),
  'technical:reports': (request: Fields & Known) => answerBeside('repairs', request),
  'technical:reports:print': printReport,
  'technical:reports:pdf': saveReportPdf,
})
