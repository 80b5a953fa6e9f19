/*
 * Checks the way from scale text to reading in three stages: one text decoded alone, raw chunks
 * cut into frames, and decoded weights followed over time. The first two stages work on literal
 * control characters. The last feeds plain "kg" lines through the real decoder into a tracker,
 * with invented times instead of waiting, so its expectations depend on both.
 */
import { expect, test } from 'vitest'
import { decodeFrame } from './decode'
import { FrameDecoder } from './frames'
import { WeightTracker } from './tracker'

const framed = (text: string, end = '\x03') => `\x02${text}${end}`
/**
 * The weight sits between 10 and 27 filler characters, so its position counts as well as its text.
 * Cases below cut this record by index: dropping one character removes the leading escape, and
 * cutting after two splits the first escape sequence.
 */
const escRecord = `\x1bT2\x1bB\x1bN0${'.'.repeat(10)} 1.250kg${'.'.repeat(27)}\x1bP1`

// Expected is [weight in kilos, explicitStable, protocol] for a weight, [status, protocol] for a
// state without one, and null where nothing may be recognised. The same text can change meaning
// with its ending or profile: "01250" is 1.25 between \x02 and \x03, but null when \r ends it.
test.each([
  ['five digits', framed('01250'), 'auto', [1.25, true, 'p05a']],
  ['five digits of a line', framed('01250', '\r'), 'auto', null],
  ['a comma', framed(' 1,250'), 'auto', [1.25, true, 'p07']],
  ['a point', framed('1.250'), 'auto', [1.25, true, 'p05b']],
  ['a line', framed('1.250', '\r'), 'auto', [1.25, true, 'p06']],
  ['an empty plate', framed('      '), 'urano_std', [0, true, 'p05b']],
  ['blanks of another scale', framed('      '), 'auto', null],
  ['a frame where lines are spoken', framed('1.250'), 'ascii', null],
  ['still moving', framed('IIIII'), 'auto', ['unstable', 'framed']],
  ['below zero', framed('NNNNN'), 'auto', ['negative', 'framed']],
  ['finding its zero', framed('CCCCC'), 'auto', ['zeroing', 'framed']],
  ['too heavy', framed('SSSSS'), 'auto', ['overload', 'framed']],
  ['a stable line', 'ST,GS,+  1.250kg\r\n', 'auto', [1.25, true, 'ascii']],
  ['a moving line in grams', 'US 500 g', 'ascii', [0.5, false, 'ascii']],
  ['a line without a word on stability', '1,5 kg', 'auto', [1.5, null, 'ascii']],
  ['a line to a scale of frames', '1,5 kg', 'prix_8217', null],
  ['its overload all the same', 'OL 0.000 kg', 'prix_8217', ['overload', 'ascii']],
  ['a negative line', '-0.500 kg', 'auto', ['negative', 'ascii']],
  ['ten tons', '10000.000 kg', 'auto', [10_000, null, 'ascii']],
  ['more than that', '12000.000 kg', 'auto', ['overload', 'ascii']],
  ['half a gram', '1.0005 kg', 'auto', [1.001, null, 'ascii']],
  ['a bare number', '01250', 'generic', [1.25, null, 'numeric']],
  ['a bare number with a point', '12.5', 'generic', [12.5, null, 'numeric']],
  ['a bare number where none is expected', '12.5', 'auto', null],
  ['a record', escRecord, 'urano_pop', [1.25, null, 'urano_pop']],
  ['a record to another scale', escRecord, 'ascii', null],
  ['a short record', escRecord.slice(1), 'auto', null],
  ['noise', '\xff\x00kg'.repeat(100), 'auto', null],
])('a frame: %s', (_, frame, profile, expected) => {
  const seen = decodeFrame(frame, { profile })
  const { status, protocol } = seen ?? {}
  const told = seen?.valid ? [seen.weight, seen.explicitStable, protocol] : seen && [status, protocol]
  expect(told).toEqual(expected)
})

test('a tare stands behind the weight', () => {
  expect(decodeFrame(framed('1.250 0.150'))).toMatchObject({ weight: 1.25, tare: 0.15 })
})

test('a line of blanks is read at once, however often it comes', () => {
  const begun = performance.now()
  // The closing x spoils the match only after two long runs of blanks, where a backtracking
  // pattern would try every way of dividing them. Fifty such lines share one second.
  const line = `ST${' '.repeat(120)}GS${' '.repeat(125)}x\r`
  for (let times = 0; times < 50; times++) expect(decodeFrame(line)).toBeNull()
  expect(performance.now() - begun).toBeLessThan(1000)
})

test.each([
  ['noise around a frame', ['xx\x021.250\x03yy\r\n'], ['\x021.250\x03', 'yy\r']],
  ['a frame that never ended', ['\x021.2\x020.500\x03'], ['\x020.500\x03']],
  ['a frame in pieces', ['\x021.', '250', '\x03'], ['\x021.250\x03']],
  ['a record in pieces', [escRecord.slice(0, 2), escRecord.slice(2)], [escRecord]],
  ['an escape that begins nothing', ['\x1bT9\x021.250\x03'], ['\x021.250\x03']],
  ['a megabyte of noise', ['x'.repeat(1e6), '\x021.250\x03'], ['\x021.250\x03']],
])('frames are cut: %s', (_, chunks, frames) => {
  const decoder = new FrameDecoder()
  // One decoder takes all chunks of a row, so a frame begun in one push can end in a later one.
  // With latin1 each character is exactly one byte.
  expect(chunks.flatMap(chunk => decoder.push(Buffer.from(chunk, 'latin1')))).toEqual(frames)
})

const config = { path: 'COM3', autoAdd: true, tolerance: 0.002, pollMs: 500, stableReads: 3 }
/** Weights that say nothing about stability, a tenth of a second apart. */
const follow = (weights: (number | string)[], everyMs = 100) => {
  const tracker = new WeightTracker()
  // These lines carry no word on stability, so explicitStable is null and the tracker's own
  // judgement shows.
  return weights.map((weight, index) => tracker.ingest(decodeFrame(`${weight} kg`), config, 1e12 + index * everyMs)!)
}

// In the first row the third weight has its count but only 200 ms; the fourth reaches 300. In the
// second, 1.003 is 30 tenths of a gram from the first 1.000, above the allowed 20, so a new run
// starts there.
test.each([
  ['within the tolerance', ['1.000', '1.001', '0.999', '1.002', '1.000'], [false, false, false, true, true]],
  [
    'creeping away from the first weight',
    ['1.000', '1.002', '1.002', '1.003', '1.004'],
    [false, false, false, false, false],
  ],
])('a weight stands still after three like ones and 300 ms: %s', (_, weights, stable) => {
  expect(follow(weights).map(reading => reading.stable)).toEqual(stable)
})

test('a silence begins anew', () => {
  // With pollMs 500 the limit is max(2500, 1500), and a gap of exactly 2500 ms already breaks the
  // run.
  expect(follow(['1.000', '1.000', '1.000'], 2500).map(({ stable }) => stable)).toEqual([false, false, false])
})

test('each return to zero opens a weighing, and nothing new is nothing new', () => {
  const readings = follow(['0', '1.2', '1.2', '0', '-1', '0', '1.2'])
  // The count starts at 1 and the first zero makes it 2. The -1 is no valid weight and leaves the
  // zero flag set, so the zero after it opens no third weighing.
  expect(readings.map(({ cycleId }) => cycleId!.split('-')[1])).toEqual(['2', '2', '2', '3', '3', '3', '3'])
  expect(readings.map(({ readingId }) => readingId!.split(':')[1])).toEqual(['1', '2', '2', '3', '4', '5', '6'])
})
