import { textOf } from '../../../common/fields'

/** The words under which sales and debts are taken back, by this program, older ones and the cloud. */
const takenBack = ['cancelled', 'canceled', 'cancelada', 'cancelado', 'refund_pending', 'refunded']

export const isTakenBackWord = (status: unknown): boolean => takenBack.includes(textOf(status).toLowerCase())
