import { expect, test } from 'vitest'
import type { VaccinationRow } from '../../main/records'
import type { Tutor } from '../../main/records/tutors/read'
import { ageText, awaitedDoses, nearDay } from './pet-words'
import { newTutor, tutorForm, withCategory, withConsent } from './tutor-form'

test.each([
  ['2026-03-15', ''],
  ['2026-02-15', 'menos de 1 mês'],
  ['2025-08-14', '7 meses'],
  ['2025-03-15', '11 meses'],
  ['2025-03-14', '1 ano'],
  ['2022-01-02', '4 anos'],
])('born on %s', (birth, age) => expect(ageText(birth, '2026-03-14')).toBe(age))

test('a day of another year is never taken for one to come', () => {
  expect(nearDay('2026-12-11', '2027-01-01')).toBe('11/12/2026')
  expect(nearDay('2026-12-11', '2026-11-30')).toBe('11/12')
})

test('the dose that is due next is none that was given again since', () => {
  const dose = (vaccine_name: string, application_date: string, next_due_date: string, status = 'applied') =>
    ({ vaccine_name, application_date, next_due_date, status }) as VaccinationRow
  const rabies = dose('Raiva', '2026-01-10', '2027-01-10')
  const renewed = [dose('V10', '2025-02-01', '2026-02-01'), dose('v10', '2026-02-02', '2027-02-02'), rabies]
  expect(awaitedDoses(renewed)[0]).toBe(rabies)
  expect(awaitedDoses([dose('V10', '2026-02-01', ''), dose('V8', '', '2026-03-01', 'cancelled')])).toEqual([])
})

test('consent brings its usual kinds, each once, and keeps what was chosen before', () => {
  const agreed = withConsent(newTutor, true)
  expect(agreed.whatsappCategories).toEqual(['appointment', 'health_reminder'])
  const more = withCategory(withCategory(agreed, 'documents', true), 'documents', true)
  expect(more.whatsappCategories).toEqual(['appointment', 'health_reminder', 'documents'])
  expect(withConsent(withConsent(more, false), true).whatsappCategories).toEqual(more.whatsappCategories)
  const stored = { name: 'Ana', whatsapp_consent: 1, whatsapp_categories: 'all,documents' } as Tutor
  expect(tutorForm(stored).whatsappCategories).toHaveLength(4)
})
