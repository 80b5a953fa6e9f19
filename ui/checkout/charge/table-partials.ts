import type { PaymentRow, PosPaymentMethod, TablePartial } from '../../pos/types'

/** What the restaurant tables do for a guest who pays a part of the bill. They fill it in. */
export const tablePartials: {
  /** Books the part; the bill stays open with the rest. */
  pay: ((partial: TablePartial, row: PaymentRow) => Promise<unknown>) | null
  /** Shows the form of the part again, as it was filled in. */
  openForm: ((partial: TablePartial) => void) | null
  /** True where the way of paying is meant for the part. */
  choose: ((method: PosPaymentMethod) => boolean) | null
} = { pay: null, openForm: null, choose: null }
