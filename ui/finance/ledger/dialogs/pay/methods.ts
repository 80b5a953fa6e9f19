import { Barcode } from 'lucide-react'
import type { LedgerEntry } from '../../../../../common/finance/ledger'
import { toCents } from '../../../../../common/money'
import { receiptMethods } from '../../../../credit/dialogs/receiving/methods'

const slip = { name: 'Boleto', icon: Barcode, action: undefined }

/** How a bill is paid. */
export const payMethods = [...receiptMethods.slice(0, 4), slip, ...receiptMethods.slice(4)]

/** What came as bank slips is paid as such; all else usually in cash. */
export const usualMethod = (entries: readonly LedgerEntry[]): string =>
  entries.every(({ origin, payment_method }) => origin === 'Boleto bancário' || payment_method?.startsWith('Boleto'))
    ? slip.name
    : 'Dinheiro'

/** The whole balance, then the round sums that somebody may pay of it. */
export function roundAmounts(owed: number): number[] {
  const cents = toCents(owed)
  const round = [100, 50, 10].map(step => Math.floor((cents - 1) / (step * 100)) * step * 100)
  return [...new Set([cents, ...round])]
    .sort((one, other) => other - one)
    .filter(value => value > 0)
    .map(value => value / 100)
}
