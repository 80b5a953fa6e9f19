/*
 * Checks which receipts remain listed, and in which order, after a series of states. Each state is
 * fed through the reducer in turn, starting from an empty list, and only the sale ids are
 * compared.
 */
import { expect, test } from 'vitest'
import { type ReceiptJob, withJob } from './receipt-jobs'

const job = (saleId: number, status: ReceiptJob['status']): ReceiptJob => ({
  saleId,
  saleNumber: `V-${saleId}`,
  status,
})
const after = (...states: [number, ReceiptJob['status']][]) =>
  states.reduce<ReceiptJob[]>((jobs, [id, status]) => withJob(jobs, job(id, status)), []).map(({ saleId }) => saleId)

// In the first case sale 2 replaces its own queued entry while the failed sale 1 stays. In the
// last one seven failures arrive and the oldest drops out.
test.each<[string, [number, ReceiptJob['status']][], number[]]>([
  [
    'a missing receipt stays until somebody sees to it',
    [
      [1, 'error'],
      [2, 'queued'],
      [2, 'printed'],
    ],
    [1, 2],
  ],
  [
    'a printed one goes with the next sale',
    [
      [1, 'printed'],
      [2, 'queued'],
    ],
    [2],
  ],
  [
    'a sale has one notice, and a new state brings it to the end',
    [
      [1, 'error'],
      [2, 'error'],
      [1, 'printing'],
    ],
    [2, 1],
  ],
  ['six at most', [1, 2, 3, 4, 5, 6, 7].map(id => [id, 'error']), [2, 3, 4, 5, 6, 7]],
])('%s', (_, states, shown) => expect(after(...states)).toEqual(shown))
