import { expect, test } from 'vitest'
import { dateTyped, onePartTyped, partTyped } from './typed-dates'

test.each([
  ['5/1/2027', '2027-01-05'],
  ['1/12/2026', '2026-12-01'],
  ['05.01.2027', '2027-01-05'],
  ['05012027', '2027-01-05'],
  ['5/1/2027 9:30', '2027-01-05T09:30'],
  ['5/1/2027 0930', '2027-01-05T09:30'],
  // On the way to 2027.
  ['5/1/20', ''],
  ['5/1', ''],
  // On the way to 16:30.
  ['5/1/2027 163', ''],
  ['0501202716', ''],
  ['31/2/2027', ''],
])('%s is typed for %s', (text, date) => {
  expect(dateTyped(text)).toBe(date)
})

test.each([
  ['5/1/27', '2027-01-05'],
  ['050127', '2027-01-05'],
  ['050127 0930', '2027-01-05T09:30'],
  ['12/3/85', '1985-03-12'],
  // A month and its year.
  ['062027', ''],
])('a field that is left with %s holds %s', (text, date) => {
  expect(dateTyped(text, true)).toBe(date)
})

test.each([
  ['1/2027', false, '2027-01-10'],
  ['1/27', true, '2027-01-10'],
  ['1/2', true, '2026-02-01'],
  // On the way to 1/2/2027.
  ['1/2', false, ''],
  ['12', true, ''],
])('%s is typed into a day that stands there', (text, isLeft, date) => {
  expect(partTyped(text, '2026-05-10', isLeft)).toBe(date)
  expect(partTyped(text, '', isLeft)).toBe('')
})

test.each([
  // Pressed on the month: the browser has put the second half into the year.
  ['0507', '0007-05-10', '2026-07-05'],
  ['0728', '0028-07-10', '2028-07-10'],
  ['2012', '2012-05-10', ''],
])('of %s the browser has made %s, which is %s', (text, read, date) => {
  expect(partTyped(text, '2026-05-10', true, read)).toBe(date)
})

test.each([
  ['27', '0027-05-10', '2027-05-10'],
  // Corrected once the browser had gone on to the month, or to the year.
  ['12', '2026-05-13', '2026-05-12'],
  ['04', '2026-06-10', '2026-04-10'],
  ['062027', '62027-05-10', ''],
  ['1', '0001-05-10', ''],
  // Into the hour.
  ['12', '2026-05-10T12:00', ''],
])('%s was typed where the browser made %s of it, and is %s', (text, read, date) => {
  expect(onePartTyped(text, '2026-05-10', read)).toBe(date)
})

test('the hour behind half a date is no year of it', () => {
  expect(onePartTyped('1010', '', '2027-01-01T10:10')).toBe('')
  expect(onePartTyped('27', '', '0027-01-01')).toBe('2027-01-01')
})
