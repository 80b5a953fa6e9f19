/*
 * Pins that case and outer blanks do not matter, and that unknown words, even "não autorizada",
 * count as waiting.
 */
import { expect, test } from 'vitest'
import { noteStanding } from './standing'

test.each([
  [' Autorizada ', 'authorized'],
  ['ok', 'authorized'],
  ['CANCELADO', 'cancelled'],
  ['denegada', 'refused'],
  ['pending_confirmation', 'maybe'],
  ['pending', 'waiting'],
  ['não autorizada', 'waiting'],
  [null, 'waiting'],
])('"%s" is %s', (status, standing) => expect(noteStanding(status)).toBe(standing))
