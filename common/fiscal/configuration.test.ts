/*
 * Partial records go through normalizeFiscalDefaults, and toMatchObject compares just the fields a
 * row names, so defaults elsewhere in the result can change unnoticed here. The postcode and flag
 * helpers are checked apart from it.
 */
import { expect, test } from 'vitest'
import { normalizeFiscalDefaults } from './configuration'
import { fiscalBooleanServer } from './credentials'
import { normalizeFiscalPayloadZipCodes } from './postcodes'

// The first row asks for production and still gets homologation, because neither field counts as a
// sign of a set-up; a revision of 3 does. In the last row the code moves to production, yet its
// flag stays '0': a missing flag counts as off.
test.each([
  [
    'nothing set up',
    { trainingMode: '0', environment: 'production' },
    { modeConfigured: false, environment: 'homologation' },
  ],
  ['a revision from the cloud', { fiscalModeRevision: 3, environment: 'production' }, { fiscalMode: 'production' }],
  ['a manufacturer', { businessActivity: 'manufacturing' }, { defaultMerchandiseSource: 'own', defaultCfop: '5101' }],
  [
    'an unknown business',
    { businessActivity: 'retail', crt: 3 },
    { businessActivity: 'commerce', defaultCfop: '5102', crt: '3' },
  ],
  [
    'codes of a wrong length',
    { crt: 5, defaultCsosn: '1020', nfseCityCode: '35503080', defaultServiceCnae: '47.11-3/01' },
    { crt: '1', defaultCsosn: '102', nfseCityCode: '', defaultServiceCnae: '4711301' },
  ],
  [
    'a code without its environment',
    { csc: 'A1', cscId: '1', environment: 'production' },
    { cscProduction: 'A1', cscIdProduction: '1', cscHomologation: '', cscProductionConfigured: '0' },
  ],
])('the configuration of %s', (_, given, expected) => {
  expect(normalizeFiscalDefaults(given)).toMatchObject(expected)
})

test('postcodes travel as digits, flags as the cloud says them', () => {
  expect(
    normalizeFiscalPayloadZipCodes({ recipient: { cep: '01.001-000' }, items: [{ zip: 12345678901 }], total: 8.5 }),
  ).toEqual({ recipient: { cep: '01001000' }, items: [{ zip: '12345678' }], total: 8.5 })
  // "talvez" is in neither word list and takes the fallback; undefined reads as an empty word,
  // which means no.
  expect([
    fiscalBooleanServer('SIM'),
    fiscalBooleanServer('talvez', true),
    fiscalBooleanServer(undefined, true),
  ]).toEqual([true, true, false])
})
