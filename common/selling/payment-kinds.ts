/**
 * What a way of paying is, whatever the shop calls it. Whoever tells kinds apart has a line for each: where one of them is
 * missing, it doesn't compile.
 */
const paymentKinds = ['cash', 'pix', 'debit_card', 'credit_card', 'voucher', 'credit', 'custom'] as const
export type PaymentKind = (typeof paymentKinds)[number]

/** The kind of a stored method. One that this version doesn't know is received like any way of the shop's own. */
export const asPaymentKind = (kind: unknown): PaymentKind => paymentKinds.find(known => known === kind) ?? 'custom'

/**
 * Words by what stores, phones and stored sales call a way of paying; null leaves it its own name. They have the kinds'
 * names for it, too, except for "credit": there it is a card, here it is what a customer owes.
 */
export type PaymentWords = Record<Exclude<PaymentKind, 'credit'>, string | null> & Record<string, string | null>
