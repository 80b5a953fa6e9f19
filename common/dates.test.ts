/*
 * Checks how the shop's wall clock becomes moments in UTC and back into day limits, how dates from
 * imported sheets are read, and how sales are ordered. Most cases are table rows run through a
 * single assertion, with summer time changes and impossible dates among them.
 */
import { expect, test } from 'vitest'
import { businessLocalDateTimeToIso, businessPeriod } from './dates'
import { customerImportDateOnly, importedDateTime } from './import-dates'
import { compareSalesNewest } from './selling/newest-first'

// At Christmas 2018 São Paulo had summer time, two hours behind UTC, so 10:00 is 12:00Z. Lisbon
// isn't among the known zones and falls back to São Paulo: 10:00 gives 13:00Z.
test.each([
  ['2024-02-29', '23:59', 'America/Sao_Paulo', '2024-03-01T02:59:00.000Z'],
  ['2024-02-29', '10:00:30', 'America/Manaus', '2024-02-29T14:00:30.000Z'],
  ['2018-12-25', '10:00', 'America/Sao_Paulo', '2018-12-25T12:00:00.000Z'],
  ['2024-05-01', '10:00', 'Europe/Lisbon', '2024-05-01T13:00:00.000Z'],
])('%s %s in %s is a moment', (date, time, zone, iso) => {
  expect(businessLocalDateTimeToIso(date, time, zone)).toBe(iso)
})

// On 2018-11-04 the clock went from midnight to one, so the day lasts 23 hours, from 03:00Z to
// 02:00Z.
test.each([
  ['a month', '2026-12-01', '2026-12-31', 'America/Sao_Paulo', '2026-12-01T03:00', '2027-01-01T03:00'],
  ['a day farther west', '2026-02-28', '2026-02-28', 'America/Manaus', '2026-02-28T04:00', '2026-03-01T04:00'],
  ['the day without midnight', '2018-11-04', '2018-11-04', 'America/Sao_Paulo', '2018-11-04T03:00', '2018-11-05T02:00'],
  ['the day of 25 hours', '2018-02-17', '2018-02-17', 'America/Sao_Paulo', '2018-02-17T02:00', '2018-02-18T03:00'],
])('%s lies between two moments', (_, first, last, zone, from, until) => {
  expect(businessPeriod(first, last, zone)).toEqual({ from: `${from}:00.000Z`, until: `${until}:00.000Z` })
})

test.each([
  ['2024-02-30', '10:00', 'A data informada não existe no fuso da empresa.'],
  // The hour that summer time skipped.
  ['2018-11-04', '00:30', 'A data informada não existe no fuso da empresa.'],
  ['2024-13-01', '10:00', 'Informe uma data e um horário válidos.'],
  ['2024-01-01', '24:00', 'Informe uma data e um horário válidos.'],
  ['01/02/2024', '10:00', 'Informe uma data e um horário válidos.'],
])('%s %s is none', (date, time, message) => {
  expect(() => businessLocalDateTimeToIso(date, time)).toThrow(message)
})

// The day comes before the month, so 5/3 is 5 March. A bare 45000 is read as a spreadsheet's day
// number, but 12 is not.
test.each([
  ['5/3/2023', '2023-03-05'],
  ['05-03-23 qualquer', '2023-03-05'],
  ['05.03.2023', '2023-03-05'],
  ['2023-3-5', '2023-03-05'],
  ['45000', '2023-03-15'],
  ['Mar 15, 2023', '2023-03-15'],
  ['31/02/2023', ''],
  ['15/03/202', ''],
  ['Cliente 12', ''],
  ['12', ''],
])('the cell "%s" means the day "%s"', (cell, day) => {
  expect(customerImportDateOnly(cell)).toBe(day)
})

// The Z marks no conversion here: the typed hour is kept as it is. Without a time noon is taken,
// and 0.5 is half a day, 12:00.
test.each([
  ['15/03/2023', '9:05', '2023-03-15T09:05:00.000Z'],
  ['15/03/2023', '', '2023-03-15T12:00:00.000Z'],
  ['2023-03-15', '22:10:09', '2023-03-15T22:10:09.000Z'],
  ['15/03/2023 22:10', '', '2023-03-15T22:10:00.000Z'],
  ['2023-03-15T22:10:09.000Z', '', '2023-03-15T22:10:09.000Z'],
  ['45000', '0.5', '2023-03-15T12:00:00.000Z'],
  ['Mar 15, 2023 23:10', '', '2023-03-15T23:10:00.000Z'],
])('a sale of "%s" at "%s" keeps its wall clock', (date, time, iso) => {
  expect(importedDateTime(date, time)).toEqual({ date: iso.slice(0, 10), time: iso.slice(11, 19), iso })
})

test.each([
  ['31/02/2023', ''],
  ['amanhã', ''],
  ['15/03/2023', '25:00'],
  ['15/03/2023', 'de manhã'],
])('a sale of "%s" at "%s" was never made', (date, time) => {
  expect(() => importedDateTime(date, time)).toThrow(`Data inválida na planilha: ${`${date} ${time}`.trim()}`)
})

test('sales stand newest first, by the day and hour of the shop', () => {
  // Equal times fall back to the higher id, an empty time goes after the day's others, and a row
  // without any date goes last.
  const rows = [
    { id: 10, business_date: '2024-05-01', business_time: '09:00:00' },
    { id: 9, business_date: '2024-05-01', business_time: '09:00:00' },
    { id: 3, business_date: '2024-05-01', business_time: '' },
    { id: 'online:8', created_at: '2024-05-02 08:00:00' },
    { id: 7 },
  ]
  // Reversing makes a copy, so the sort can't disturb the indexes used in the expected order.
  expect(rows.toReversed().sort(compareSalesNewest)).toEqual([rows[3], rows[1], rows[0], rows[2], rows[4]])
})
