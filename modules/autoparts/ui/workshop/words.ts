import type { NoticeType } from '../../../../ui/shell/kit/notices/Notice'

/** Only where somebody waits: the shop for a word, or the car for its owner. */
export const orderStatusTones: Partial<Record<string, NoticeType>> = {
  awaiting_approval: 'warning',
  finished: 'success',
}
