/*
 * Checks which source wins when the fiscal set-up is read: the cloud's answer, this computer's
 * settings or the certificate summary kept here. The first three tests go through the channels of
 * an open shop with scripted cloud replies; the last calls the merge directly. Settings are given
 * at opening, so each test opens its own shop into the shared variable and the hook closes it.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { setSecureSetting, setSetting, setSettings } from '../../frame/settings'
import { saveLocalCertificateSummary } from '../certificate/summary'
import { mergeLocalNfseConfig } from './cloud-config'
import { localNfseConfig } from './local-config'

let shop: Shop
afterEach(() => shop.close())

test('without the cloud the screens show what this computer knows', async () => {
  shop = await openShop({
    cloud: true,
    login: julianaPin,
    settings: { company_city_code: '3550308', nfse_api_token: 'x' },
  })
  // A reply of status 200 that says ok: false has to count as no answer, just like the status 500
  // below.
  shop.cloud.when('/api/fiscal/config', { status: 200, body: { ok: false, error: 'Manutenção' } })
  shop.cloud.when('/api/fiscal/status', { status: 500, body: { error: 'Manutenção' } })
  // The token comes back empty while its mark stays true: the filter empties names that end in
  // "token", and nfseApiTokenConfigured doesn't.
  expect(await shop.invoke('fiscal:config:get')).toMatchObject({
    offlineFallback: true,
    warning: 'Manutenção',
    config: { nfseCityCode: '3550308', nfseApiToken: '', nfseApiTokenConfigured: true },
  })
  expect(await shop.invoke('fiscal:cloud-status')).toMatchObject({ ok: false, errors: ['Manutenção'] })
})

test('a terminal shows the Host’s set-up and misses no certificate', async () => {
  shop = await openShop({
    cloud: true,
    login: julianaPin,
    settings: { device_role: 'terminal', fiscal_certificate_cloud_configured: '1' },
  })
  // The setting alone makes the certificate count as configured. No file name is known here, so
  // the general label takes its place.
  expect(await shop.invoke('fiscal:cloud-status')).toMatchObject({
    readOnly: true,
    errors: [],
    checks: { certificate: true },
    certificate: { configured: true, fileName: 'Certificado A1 protegido na Central Fiscal' },
  })
  expect(await shop.invoke('fiscal:config:get')).toMatchObject({ readOnly: true, config: { readOnly: true } })
})

test('whose certificate it is says the file itself', async () => {
  shop = await openShop({ cloud: true, login: julianaPin })
  // The cast lets a summary with just these two fields stand for a complete one.
  saveLocalCertificateSummary({ subjectCnpj: '11222333000181', subjectCnpjSource: '' } as never)
  shop.cloud.when('/api/fiscal/status', { fields: { certificate: { valid: true, subjectCnpj: '99888777000100' } } })
  // The number read on this computer wins, and the cloud's differing one stays visible beside it
  // as serverSubjectCnpj.
  expect(await shop.invoke('fiscal:cloud-status')).toMatchObject({
    certificate: {
      valid: true,
      subjectCnpj: '11222333000181',
      serverSubjectCnpj: '99888777000100',
      localVerified: true,
    },
  })
})

test('the cloud’s word counts, but for this computer’s issue mode and codes', async () => {
  shop = await openShop({ settings: { fiscal_issue_mode: 'ask', company_im: '77', fiscal_training_mode: '1' } })
  setSecureSetting('nfce_csc_production', 'A1')
  setSettings({ nfce_csc_configured_production: '0', nfce_csc_id_production: '3' })
  // The stored mark says '0', but a code in protected storage outweighs it.
  expect(localNfseConfig()).toMatchObject({ cscProduction: 'A1', cscProductionConfigured: '1' })

  const cloud = { issueMode: 'automatic', trainingMode: false, enabled: '1', cscProductionConfigured: false, crt: '3' }
  // Local values win for the issue mode and the code, the cloud's for training and crt, and the
  // registration that the cloud leaves out is filled in from here.
  expect(mergeLocalNfseConfig({ ok: true, config: cloud })).toMatchObject({
    ok: true,
    config: {
      issueMode: 'ask',
      trainingMode: false,
      crt: '3',
      cscProduction: 'A1',
      cscIdProduction: '3',
      cscProductionConfigured: '1',
      municipalRegistration: '77',
    },
  })
  // Without a stored issue mode there is nothing local to prefer, so the cloud's 'automatic' gets
  // through. This call also passes the bare configuration without its envelope, and the result is
  // then just as flat.
  shop.db.exec("DELETE FROM settings WHERE key IN ('fiscal_issue_mode', 'fiscal_auto_issue')")
  setSetting('fiscal_enabled', '1')
  expect(mergeLocalNfseConfig(cloud)).toMatchObject({ issueMode: 'automatic' })
})
