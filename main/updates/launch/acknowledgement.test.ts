import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { waitForAcknowledgement } from './acknowledgement'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const attempt = { attemptId: 'this one', parentPid: 7, targetVersion: '2.0.0' }
const receipt = { ...attempt, phase: 'awaiting_app_exit', helperPid: 99, lastError: '' }
const marker = { attemptId: 'this one', helperParentPid: 7, targetVersion: '2.0.0', helperPid: 99 }

type Happening = { receipt?: object; marker?: object; failed?: string; ended?: true }

/** What is there from each second on, and when and how the waiting ends. */
async function outcome(happenings: Record<number, Happening>) {
  let seen: Happening = {}
  const heard = new Map<string, (text: string) => void>()
  for (const [second, happening] of Object.entries(happenings))
    setTimeout(() => {
      seen = { ...seen, ...happening }
      if (happening.failed) heard.get('failed')?.(happening.failed)
      if (happening.ended) heard.get('exit')?.('')
    }, Number(second) * 1000)
  const onValidation = vi.fn()
  const waiting = waitForAcknowledgement({
    ...attempt,
    child: {
      on: (event: string, listener: (text: never) => void) => void heard.set(event, text => listener(text as never)),
    },
    readReceipt: () => JSON.parse(seen.receipt ? JSON.stringify(seen.receipt) : '{"half'),
    readMarker: () => seen.marker ?? null,
    isAlive: pid => pid === 99,
    onValidation,
  }).then(
    ({ source }) => source,
    (error: Error) => error.message,
  )
  await vi.advanceTimersByTimeAsync(200_000)
  const text = await waiting
  return { text, validated: onValidation.mock.calls.length }
}

const minute = /^O Windows não confirmou o início da atualização em 60 segundos\./
const threeMinutes = /^A conferência do instalador excedeu três minutos\./
const validating = { ...marker, phase: 'validating' }

test.each<[string, Record<number, Happening>, string | RegExp, number?]>([
  ['its receipt', { 2: { receipt } }, 'receipt-file'],
  ['a marker that says as much', { 2: { marker: { ...marker, phase: 'installing' } } }, 'persistent-marker'],
  ['the receipt of an earlier try', { 2: { receipt: { ...receipt, attemptId: 'old' } } }, minute],
  ['another program’s receipt', { 2: { receipt: { ...receipt, parentPid: 8 } } }, minute],
  ['a receipt for another version', { 2: { receipt: { ...receipt, targetVersion: '2.0.1' } } }, minute],
  ['a receipt of a helper that is gone', { 2: { receipt: { ...receipt, helperPid: 98 } } }, minute],
  ['a receipt with a failure', { 2: { receipt: { ...receipt, phase: 'installing', lastError: 'x' } } }, minute],
  ['nothing', {}, minute],
  ['a check that takes long', { 50: { marker: validating }, 170: { receipt } }, 'receipt-file', 1],
  ['a check without an end', { 50: { marker: validating } }, threeMinutes, 1],
  ['a launcher that never started', { 1: { failed: 'ENOENT' } }, 'O auxiliar do Windows não iniciou: ENOENT'],
  ['a launcher that ends at once', { 2: { ended: true } }, /^O auxiliar do Windows encerrou antes de confirmar/],
  [
    'a launcher that ends during the check',
    { 2: { marker: validating, ended: true }, 90: { receipt } },
    'receipt-file',
    1,
  ],
  ['a failure', { 3: { marker: { ...marker, phase: 'failed', lastError: 'Sem espaço.' } } }, 'Sem espaço.'],
  [
    'an end without a reason',
    { 3: { marker: { ...marker, phase: 'cancelled' } } },
    'A tentativa de atualização foi interrompida.',
  ],
])('the program hears %s', async (_, happenings, expected, validated = 0) => {
  const result = await outcome(happenings)
  expect(result.text).toMatch(expected)
  expect(result.validated).toBe(validated)
})
