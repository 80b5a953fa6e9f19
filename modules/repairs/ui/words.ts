import type { NoticeType } from '../../../ui/shell/kit/notices/Notice'
import { isRepairStatus, type RepairStatus, STATUS_LABELS } from '../common/states'
import type { ShownOrder } from '../main/records'

/** Shorter than on paper: many of them stand among each other. */
const shortLabels: Record<RepairStatus, string> = { ...STATUS_LABELS, diagnosis: 'Diagnóstico', ready: 'Pronto' }

export const statusChoices = Object.entries(shortLabels)

export const statusText = (status: string): string => (isRepairStatus(status) ? shortLabels[status] : status)

/** Only where somebody waits: the shop for a word, or the device for its customer. */
export const statusTones: Partial<Record<string, NoticeType>> = { awaiting_approval: 'warning', ready: 'success' }

export const priorityChoices = [
  ['normal', 'Normal'],
  ['high', 'Alta'],
  ['urgent', 'Urgente'],
] as const

type Device = Pick<ShownOrder, 'device_type' | 'brand' | 'model'>

export const deviceText = ({ device_type, brand, model }: Device): string =>
  [device_type, brand, model].filter(Boolean).join(' • ') || 'Aparelho não informado'

/** What the customer has paid in the end, or is to pay. */
export const amountOf = ({ net_total, total }: Pick<ShownOrder, 'net_total' | 'total'>): number => net_total ?? total
