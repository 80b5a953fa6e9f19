import { expect, test } from 'vitest'
import { noCertificate, pageToSend } from './page-to-send'

const config = { nfceSeries: '1', nfceNumber: 41, cscProduction: '', cscIdProduction: '2', defaultNcm: '61091000' }

test.each([
  ['nfce', {}, { saveScope: 'nfce', cscIdProduction: '2' }],
  ['nfce', { nfceNumber: '' }, { saveScope: 'nfce', cscIdProduction: '2' }],
  ['nfce', { nfceNumber: '90' }, { saveScope: 'nfce', cscIdProduction: '2', nfceNumber: '90' }],
  ['all', {}, { saveScope: 'all', cscIdProduction: '2', defaultNcm: '61091000' }],
] as const)('the page "%s" with %j typed never takes the next number back', (page, typed, sent) => {
  expect(pageToSend({ ...config, ...typed }, typed, noCertificate, page)).toEqual(sent)
})

test.each([
  [{ defaultNcm: '6109' }, 'tax', 'O NCM padrão precisa ter 8 dígitos.'],
  [{ defaultCest: '28038' }, 'all', 'O CEST padrão precisa ter 7 dígitos.'],
] as const)('half a code, %j, is not saved', (typed, page, refusal) => {
  expect(() => pageToSend({ ...config, ...typed }, typed, noCertificate, page)).toThrow(refusal)
  expect(() => pageToSend({ ...config, ...typed }, typed, noCertificate, 'company')).not.toThrow()
})
