/*
 * Checks that supplierChanges sends only what differs from the loaded supplier, and when the phone
 * follows the WhatsApp number.
 */
import { expect, test } from 'vitest'
import { editableSupplier, supplierChanges } from './supplier'

/**
 * With whatsapp empty, editableSupplier fills it from the phone, so the last case really takes a
 * number out.
 */
const stored = { id: 4, name: 'Atacado', whatsapp: '', phone: '1130004411', city: 'Santos', note: null }

test.each([
  ['nothing', {}, {}],
  ['a field that was typed', { city: 'Santos ', note: 'Entrega às terças' }, { note: 'Entrega às terças' }],
  ['a new number, for both', { whatsapp: '11988887777' }, { whatsapp: '11988887777', phone: '11988887777' }],
  ['a number that was taken out, but not the phone', { whatsapp: '' }, { whatsapp: '' }],
])('of a supplier who was opened is sent: %s', (_, typed, sent) => {
  const loaded = editableSupplier(stored)
  expect(supplierChanges(loaded, { ...loaded, ...typed })).toEqual(sent)
})
