/*
 * Pins down the sums shown while a quote is written and the point at which its discount needs
 * somebody's approval. Both work on plain drafts, so nothing is rendered or stored here.
 */
import { expect, test } from 'vitest'
import { emptyQuote, type QuoteDraft, type QuoteLine } from '../../shell/words/sale/quotes'
import { freeLine } from './offers'
import { quoteSums } from './sums'
import { discountToApprove } from './use-approval'

/**
 * A free line has a list price of 0, so a case about savings has to pass its own.
 */
const priced = (unitPrice: number, more: Partial<QuoteLine> = {}) => ({ ...freeLine('Chapa'), unitPrice, ...more })
const quote = (items: QuoteLine[], more: Partial<QuoteDraft> = {}): QuoteDraft => ({ ...emptyQuote(), items, ...more })

// Only the named sums are compared. In the last case 50% of 80 leaves 40 to pay, and against the
// table's 100 that saves 60.
test.each<[string, QuoteDraft, object]>([
  [
    'a discount above the goods takes no freight along',
    quote([priced(30)], { discountValue: 50, additional: 12 }),
    { discount: 30, total: 12, saving: 0 },
  ],
  ['above the table nothing is saved', quote([priced(100, { listPrice: 80 })]), { listSubtotal: 100, saving: 0 }],
  [
    'each line is rounded by itself',
    quote([priced(0.333, { quantity: 1.5 }), priced(0.333, { quantity: 1.5 })]),
    { subtotal: 1 },
  ],
  [
    'what was negotiated and what was discounted is saved together',
    quote([priced(80, { listPrice: 100 })], { discountType: 'percent', discountValue: 50 }),
    { discount: 40, total: 40, saving: 60 },
  ],
])('%s', (_, draft, sums) => {
  expect(quoteSums(draft)).toMatchObject(sums)
})

test('a discount is allowed once, and no longer for fewer goods', () => {
  const loaded = quote([priced(50), priced(50)], { id: 7, discountValue: 20 })
  const asked = (change: Partial<QuoteDraft>) => discountToApprove({ loaded, draft: { ...loaded, ...change } })
  expect(asked({ notes: 'Entregar' })).toBe(0)
  // The whole 25 is returned, not just the 5 above what was granted.
  expect(asked({ discountValue: 25 })).toBe(25)
  // The 20 granted on goods of 100 doesn't cover 20 on goods of 50; the 10 in the next check, the
  // same share, passes.
  expect(asked({ items: [priced(50)] })).toBe(20)
  expect(asked({ items: [priced(50)], discountValue: 10 })).toBe(0)
  // A loaded quote without an id has granted nothing yet.
  expect(discountToApprove({ loaded: emptyQuote(), draft: { ...loaded, id: 0 } })).toBe(20)
})
