import { expect, test } from 'vitest'
import { formatDate, formatIsoDate, formatShortDate, isCalendarDate } from './dates'
import { formatDocument, formatPhone, formatQuantityPlain } from './formats'
import { paymentMethodLabel, saleCreditName, statusLabel } from './sale/labels'
import { tenantCacheScope } from './tenant-scope'

test.each([
  [formatPhone, '11987654321', '(11) 98765-4321'],
  [formatPhone, '(11) 3456-7890', '(11) 3456-7890'],
  [formatPhone, '190', '190'],
  [formatPhone, '', '—'],
  [formatDocument, '12345678000195', '12.345.678/0001-95'],
  [formatDocument, '123456789012', '123456789012'],
  [formatQuantityPlain, 1234.5, '1234,5'],
  [formatDate, '2026-01-05', '05/01/2026'],
  [formatDate, null, '—'],
  [formatIsoDate, '2026-01-05T23:30:00Z', '05/01/2026'],
  [formatShortDate, '2026-01', '01/26'],
  [formatShortDate, '2026-01-05', '05/01'],
  [isCalendarDate, '2026-02-29', false],
  [isCalendarDate, '2024-02-29', true],
  [statusLabel, 'OPEN', 'Em aberto'],
  [statusLabel, 'constructor', 'constructor'],
  [statusLabel, '', '—'],
  [paymentMethodLabel, 'Credit Card', 'Maquininha • Crédito'],
  [paymentMethodLabel, 'pix-stone', 'PIX Stone'],
  [saleCreditName, { booklet_enabled: 1, booklet_code: 'BOL-7' }, 'Boleto'],
  [tenantCacheScope, { account: { companyCode: ' Loja Nº 7! ' } }, 'loja-n-7'],
  [tenantCacheScope, {}, 'empresa-local'],
] as [format: (value: unknown) => unknown, value: unknown, text: unknown][])('%o of %j', (format, value, text) => {
  expect(format(value)).toBe(text)
})
