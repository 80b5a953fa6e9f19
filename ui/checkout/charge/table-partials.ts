import type { PaymentRow, PosPaymentMethod, TablePartial } from '../../pos/types'

/** What the restaurant tables do for a guest who pays a part of the bill. They fill it in. */
export const tablePartials: {
  /** Books the part; the bill stays open with the rest. */
  pay: ((partial: TablePartial, row: PaymentRow) => Promise<unknown>) | null
  /** Shows the form of the part again, as it was filled in. */
  openForm: ((partial: TablePartial) => void) | null
  /** The part whose form is open. */
  form: (() => TablePartial | null) | null
  /** True where the way of paying is meant for the part. */
  choose: ((method: PosPaymentMethod) => boolean) | null
} = { pay: null, openForm: null, form: null, choose: null }
