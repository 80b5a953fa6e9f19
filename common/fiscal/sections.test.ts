/*
 * Follows a fiscal page through its round trip: what a save sends, what is refused before it, and
 * how the stored page returns to the form.
 */
import { expect, test } from 'vitest'
import { mergeDraft, select, validate } from './sections'

const form = {
  zipCode: '89.202-000',
  cscProduction: '',
  cscIdProduction: ' ',
  cscHomologation: 'H1',
  nfceSeries: 1,
  defaultNcm: '09012100',
}

test('a page sends its own fields, and secrets only when they were typed', () => {
  // The blank production code and its id of one space are left out, and the postal code belongs to
  // another page.
  expect(select(form, 'nfce')).toEqual({ saveScope: 'nfce', nfceSeries: 1, cscHomologation: 'H1' })
  const file = { certificateFileName: 'a.pfx', certificatePassword: 'x', certificateBase64: '' }
  // Without file content the file name is not sent either, but a typed password still is.
  expect(select(file, 'certificate')).toEqual({ saveScope: 'certificate', certificatePassword: 'x' })
  expect(() => select(form, 'stock')).toThrow('Página fiscal inválida')
})

test.each([
  [{ zipCode: '8920200' }, 'company', 'exatamente 8 dígitos'],
  [{ certificateBase64: 'AA==' }, 'certificate', 'Informe a senha do certificado A1'],
])('%o is refused on the page %s', (record, page, message) => {
  expect(() => validate(record, page)).toThrow(message)
  expect(() => validate(record, 'tax')).not.toThrow()
})

test('a saved page goes back into the form without its secrets', () => {
  const typed = { ...form, defaultNcm: 'being typed' }
  const saved = { nfceSeries: 2, cscHomologation: 'H1', cscHomologationConfigured: '1', defaultNcm: 'stored' }
  // The secret is emptied even though the answer carries "H1"; `defaultNcm` belongs to the tax
  // page, so the typed text stays.
  expect(mergeDraft(typed, saved, 'nfce')).toMatchObject({
    nfceSeries: 2,
    cscHomologation: '',
    cscHomologationConfigured: '1',
    defaultNcm: 'being typed',
  })
})
