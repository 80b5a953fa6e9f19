import type { NoticeType } from '../../../../ui/shell/kit/notices/Notice'
import { ORDER_STATUSES, WARRANTY_STATUSES } from '../../common/workshop'

const textIn = (names: Readonly<Record<string, string>>) => (status: string) =>
  Object.hasOwn(names, status) ? names[status]! : status

export const orderStatusText = textIn(ORDER_STATUSES)
export const warrantyStatusText = textIn(WARRANTY_STATUSES)

/** Only where somebody waits: the shop for a word, or the car for its owner. */
export const orderStatusTones: Partial<Record<string, NoticeType>> = {
  awaiting_approval: 'warning',
  finished: 'success',
}
