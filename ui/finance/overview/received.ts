import type { FinanceDashboard } from '../../../common/finance/dashboard'

/** Ways of paying that bring nothing yet. */
const onCredit = /fiado|conv[eê]nio|credi[aá]rio|credit.?store/i

/** The money that came in: the sales that were paid, and other income. */
export const receivedIn = ({ payments, summary }: Pick<FinanceDashboard, 'payments' | 'summary'>): number =>
  payments.reduce((sum, { name, amount }) => (onCredit.test(name) ? sum : sum + amount), 0) + summary.other_income
