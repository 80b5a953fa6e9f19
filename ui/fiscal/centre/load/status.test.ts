/*
 * Pins how certificate, errors and pause are read from a status of the cloud. The time is passed
 * in as one fixed moment, so the results don't depend on the day the tests run. Expected texts are
 * compared whole, since they are what the screen shows.
 */
import { expect, test } from 'vitest'
import { activeCooldown, certificateOf, isFiscalReady, normalizeFiscalStatus } from './status'

const now = Date.parse('2026-03-14T12:00:00Z')

// Each row gives the certificate, the set-up, whether the cloud confirmed it, and the text. The
// first one ended two days before now, which gives -2 days left.
test.each([
  ['vencido', { expiresAt: '2026-03-12T12:00:00Z' }, {}, true, 'Certificado vencido'],
  ['not yet', { validFrom: '2026-04-01T00:00:00Z' }, {}, true, 'Certificado ainda não válido'],
  [
    'somebody else’s',
    { subjectCnpj: '99888777000166' },
    { document: '11.222.333/0001-81' },
    true,
    'Certificado válido, mas pertence a outro CNPJ',
  ],
  [
    'of a company with the same digits',
    { subjectCnpj: '12ABC34501DE35' },
    { document: '12.345.01X/YZ00-35' },
    true,
    'Certificado válido, mas pertence a outro CNPJ',
  ],
  ['its own', { document: '11222333000181' }, { document: '11.222.333/0001-81' }, true, 'Certificado válido'],
  [
    'read here alone',
    { localVerified: true, error: 'x' },
    {},
    false,
    'Certificado A1 lido localmente; servidor ainda não confirmou',
  ],
  ['none', {}, {}, false, 'Não configurado'],
])('a certificate that is %s', (_, certificate, config, confirmed, text) => {
  expect(certificateOf({ certificate, checks: { certificate: confirmed } }, config, now).text).toBe(text)
})

test('one open error keeps the company from being ready; advice that was followed is no error', () => {
  const status = { ready: true, checks: { library: true }, errors: ['Execute composer install', 'CSC ausente'] }
  // The status comes wrapped here and bare in the next lines, as both shapes are accepted.
  expect(normalizeFiscalStatus({ status })).toMatchObject({ errors: ['CSC ausente'], checks: { composer: true } })
  expect(isFiscalReady(normalizeFiscalStatus(status))).toBe(false)
  expect(isFiscalReady(normalizeFiscalStatus({ ...status, errors: [] }))).toBe(true)
})

test('a pause of the tax office ends by itself', () => {
  const status = { globalBlock: { until: '2026-03-14T13:00:00Z' } }
  expect(activeCooldown(status, now)?.until).toBe('2026-03-14T13:00:00Z')
  // 3,600,000 ms is one hour, exactly the end of the pause: at that moment it no longer holds.
  expect(activeCooldown(status, now + 3_600_000)).toBeUndefined()
  expect(activeCooldown({ globalBlock: null }, now)).toBeUndefined()
})
