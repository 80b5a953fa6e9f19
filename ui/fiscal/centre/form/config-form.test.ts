import { expect, test } from 'vitest'
import { fiscalConfigForEnvironment, normalizeFiscalConfigForm } from './config-form'

test.each([
  ['a code with its marks', { defaultCfop: '51.02' }, { defaultCfop: '5102' }],
  [
    'a maker of its own goods',
    { businessActivity: 'manufacturing', defaultCfop: '510' },
    { defaultCfop: '5101', defaultMerchandiseSource: 'own' },
  ],
  ['an older kind of document', { preferredDocumentType: 'nfe', crt: 5 }, { preferredDocumentType: 'nfce', crt: '1' }],
  ['capitals', { environment: 'PRODUCTION' }, { environment: 'production', trainingMode: false }],
  ['an abbreviation', { environment: 'prod' }, { environment: 'homologation', fiscalMode: 'training' }],
  ['a postcode under another name', { cep: '89.202-000' }, { zipCode: '89202000' }],
  ['a postcode that was just emptied', { zipCode: '', cep: '89202000' }, { zipCode: '' }],
  ['switches as settings have them', { ibsCbsEnabled: '1', enabled: '0' }, { ibsCbsEnabled: true, enabled: false }],
])('the form takes %s', (_, given, shown) => {
  const form = normalizeFiscalConfigForm(given)
  expect(form).toMatchObject(shown)
  expect(normalizeFiscalConfigForm(form)).toEqual(form)
})

test('each environment has its own codes', () => {
  const real = { environment: 'production', csc: 'REAL', cscId: '2', cscConfigured: '1', cscProductionConfigured: '1' }
  const stored = { ...real, cscHomologation: 'TESTE', cscIdHomologation: '1' }
  const tests = fiscalConfigForEnvironment(stored, 'homologation')
  expect(tests).toMatchObject({ csc: 'TESTE', cscId: '1', cscProduction: 'REAL', trainingMode: true })
  expect(fiscalConfigForEnvironment(tests, 'production')).toMatchObject({
    csc: 'REAL',
    cscId: '2',
    cscConfigured: true,
  })
  const without = fiscalConfigForEnvironment(real, 'homologation')
  expect(without).toMatchObject({ csc: '', cscId: '', cscConfigured: false })
})
