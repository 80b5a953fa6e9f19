import { expect, test } from 'vitest'
import { fiscalRequirements484 } from './requirements'

const config = { environment: 'production', cscProductionConfigured: '1', cscIdProduction: '000001' }
const good = { checks: { certificate: true } }

test.each([
  ['training', { trainingMode: true }, config, good, ['local-training']],
  ['no mode at all', {}, { environment: 'homologation' }, {}, ['local-training']],
  ['all there', { trainingMode: false }, config, good, ['csc', 'csc-id', 'certificate']],
  ['an id of zeros', { trainingMode: false }, { ...config, cscIdProduction: '000' }, good, ['csc', '', 'certificate']],
  [
    'an expired certificate',
    { trainingMode: false },
    { ...config, certificateConfigured: '1' },
    { ...good, certificate: { status: 'expired' } },
    ['csc', 'csc-id', ''],
  ],
  ['NF-e', {}, { ...config, preferredDocumentType: 'nfe' }, good, ['certificate']],
])('%s', (_, device, setUp, status, ready) => {
  expect(fiscalRequirements484(device, setUp, status).map(row => (row.ready ? row.key : ''))).toEqual(ready)
})
