/*
 * Checks how a set-up is judged, stored and tried out, and how refusals are put into words. Some
 * tests call the judging functions directly with plain objects; the others open a shop with a
 * simulated cloud, send requests through its channels, and then look at the settings or at what
 * the cloud received. The shop variable is shared and closed after each test. It isn't reset, so
 * close also runs again after a later test that opened no shop.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSecureSetting, getSetting, setSecureSetting, setSettings } from '../../frame/settings'
import { fiscalPartyFailure, refreshIssuerReadiness } from './issuer'
import { localFiscalReadiness } from './local'
import { testFiscal } from './test'

let shop: Shop
afterEach(() => shop?.close())

/**
 * Passes all eight checks, and on purpose not in the tidiest form: the state is in small letters,
 * CNPJ and CEP carry punctuation. Only production codes are present. Each test overrides just the
 * fields it is about.
 */
const complete = {
  state: 'sp',
  document: '11.222.333/0001-81',
  legalName: 'Mercearia da Rita Ltda',
  stateRegistration: 'ISENTO',
  city: 'São Paulo',
  cityCode: '3550308',
  address: 'Rua das Flores',
  number: '10',
  neighborhood: 'Centro',
  zipCode: '01001-000',
  certificateConfigured: true,
  nfceEnabled: '1',
  environment: 'production',
  cscProductionConfigured: '1',
  cscIdProduction: '1',
}

// Each row holds a change, the expected score and the labels that must fail. One miss of eight
// rounds to 88, two give 75.
test.each([
  ['everything', {}, 100, []],
  ['no number of its code', { cscIdProduction: '' }, 88, ['CSC da NFC-e (produção)']],
  ['a code of the other environment', { environment: 'homologation' }, 88, ['CSC da NFC-e (homologação)']],
  ['a certificate that the cloud denies', { certificateConfigured: '0' }, 88, ['Certificado A1']],
  ['an unknown state and a CPF', { state: 'XX', document: '12345678909' }, 75, ['UF válida', 'CNPJ do emitente']],
])('a set-up with %s', (_, change, score, missing) => {
  const judged = localFiscalReadiness({ ...complete, ...change })
  expect(judged).toMatchObject({ score, ready: score === 100 })
  // Cuts each warning down to its label. toEqual also fixes the order and rules out further
  // warnings.
  expect(judged.warnings.map(text => text.split(':')[0])).toEqual(missing)
})

// Depends on the NFC-e being enabled in the base set-up; without it every state would give 0.
test('some states ask for more', () => {
  const texts = (state: string) => localFiscalReadiness({ ...complete, state }).regulatoryWarnings.length
  expect(['SC', 'PR', 'PE', 'SP'].map(texts)).toEqual([2, 1, 1, 0])
})

const production = {
  device_fiscal_environment: 'production',
  device_fiscal_mode_selected: '1',
  fiscal_training_mode: '0',
  fiscal_enabled: '1',
}

// The form carries revision 4 while 5 is stored. An answer that arrives late must bring back
// neither the old revision nor the mode that was left meanwhile.
test('a mode chosen while the cloud judges the set-up stays', async () => {
  shop = await openShop({ cloud: true, login: ritaPin, settings: { ...production, fiscal_mode_revision: '5' } })
  shop.cloud.when('/api/fiscal/readiness', { late: 150 })
  // Not awaited yet: the mode has to change during the 150 ms in which the cloud's answer is
  // outstanding.
  const judging = shop.invoke('fiscal:readiness', { config: { ...complete, fiscalModeRevision: 4 } })
  await shop.invoke('fiscal:training-mode:set', { trainingMode: true })
  await judging
  expect([getSetting('fiscal_training_mode'), getSetting('fiscal_mode_revision')]).toEqual(['1', '5'])
})

// The same question is asked twice under a cloud that answers 503. Both times the local judgement
// says ready, but productionReady comes from the stored setting, so it turns true only after the
// owner's question has been stored.
test('without the cloud this computer judges, and only the owner’s question changes its set-up', async () => {
  shop = await openShop({ cloud: true, login: julianaPin, settings: production })
  shop.cloud.when('/api/fiscal/readiness', { status: 503, body: { error: 'Manutenção' } })
  const ask = () => shop.invoke('fiscal:readiness', { config: { ...complete, cscProduction: 'NOVO' } })
  expect(await ask()).toMatchObject({ ready: true, cloudError: 'Manutenção', productionReady: false })
  expect([getSetting('fiscal_readiness_checked_at'), getSecureSetting('nfce_csc_production')]).toEqual(['', ''])

  shop.login(ritaPin)
  expect(await ask()).toMatchObject({ ready: true, productionReady: true })
  expect(getSecureSetting('nfce_csc_production')).toBe('NOVO')
})

test('the page’s empty codes are filled in on their way to the cloud, and emptied on the way back', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  setSecureSetting('nfce_csc_homologation', 'SEGREDO')
  const config = { ...complete, cscHomologation: '', csc: '' }
  // The two channels get the set-up in different shapes, here under config and below as the whole
  // payload. The stored code has to be filled in for both.
  const tested = await shop.invoke('fiscal:test', { action: 'status', config })
  await shop.invoke('fiscal:readiness', config)
  const bodies = shop.cloud.calls.filter(({ method }) => method === 'POST').map(({ body }) => JSON.stringify(body))
  // Without this count, an empty list would let the loop below pass without checking anything.
  expect(bodies).toHaveLength(2)
  for (const body of bodies) expect(body).toContain('SEGREDO')
  expect(JSON.stringify(tested)).not.toContain('SEGREDO')
})

test('a test note is an NFC-e without value, whatever the form says', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  // Hides vitest's test within this block.
  const test = (payload: object) => shop.invoke('fiscal:test', { action: 'issue_test', ...payload })
  await expect(test({ document: { model: 55 } })).rejects.toThrow('modelo 55 está desativado')
  await expect(test({ type: 'NFSe' })).rejects.toThrow('NFS-e e emissão de serviços')
  // One item without a sku and one with: the first must get the made-up code TESTE1, the second
  // keeps its own description and sku.
  const items = [{ description: 'Café' }, { description: 'Pão', sku: 'P1' }]
  const config = { environment: 'production', trainingMode: false, zipCode: '01001-000' }
  // Production is asked for twice, beside the config and inside it; both must leave as
  // homologation.
  await test({ environment: 'production', config, testDocument: { items } })
  // The rates 0.1 and 0.9 are also quoted in the advice for refusal 1026 in test-failure.ts, so a
  // change here concerns that text too.
  expect(shop.cloud.calls.at(-1)!.body).toMatchObject({
    environment: 'homologation',
    model: 65,
    config: { environment: 'homologation', zipCode: '01001000', pCBS: 0.9 },
    testDocument: {
      model: 65,
      items: [
        { description: expect.stringContaining('SEM VALOR FISCAL'), code: 'TESTE1', ibsCbs: { pIBSUF: 0.1 } },
        { description: 'Pão', sku: 'P1', cEAN: 'SEM GTIN' },
      ],
    },
  })
})

// Where a row gives no advice, the default applies and the message must contain the same words as
// the error. The second row fits both the discount and the CEP rule, and shows that the discount
// rule comes first.
test.each([
  ['Rejeição: 245 - CNPJ Emitente não cadastrado', 'Rejeição 245 em homologação', undefined],
  ['vDesc e CEP fora do pattern', 'Falha na geração do desconto', undefined],
  ["Element '{nfe}CEP': inválido", 'CEP fiscal inválido', undefined],
  ['Rejeição 1026', 'Rejeição 1026 - alíquota IBS UF inválida', 'O PDV enviou pIBSUF'],
  ['Certificado vencido', 'Certificado vencido', undefined],
])('a test that fails with "%s" says what to do', async (error, told, advice = told) => {
  shop = await openShop({ cloud: true, login: ritaPin })
  // Every row carries a duration of 245, which must not be taken for refusal 245; the last row
  // would show it.
  shop.cloud.when('/api/fiscal/test', { status: 422, body: { error, responseTimeMs: 245 } })
  const result = await shop.invoke('fiscal:test', { action: 'issue_test' })
  expect(result).toMatchObject({ ok: false, statusCode: 422 })
  expect([result.error, result.message]).toEqual([expect.stringContaining(told), expect.stringContaining(advice)])
})

test('the tax office’s pause holds for tests too, but not for what was typed', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  const refusal = { fields: { ok: false, xMotivo: 'Rejeição: 656 - Consumo Indevido' } }
  const free = shop.cloud.when('/api/fiscal/test', refusal)
  expect(await shop.invoke('fiscal:test', { action: 'status' })).toMatchObject({ ok: false })
  const first = await shop.invoke('fiscal:test', { action: 'issue_test' })
  expect(first).toMatchObject({ error: 'Rejeição 656 - Consumo Indevido', nextAttemptAt: expect.any(String) })
  // From here the cloud no longer answers with the refusal, so the 656 below can only come from
  // the pause remembered on this computer.
  free()
  const persistConfig = { saveScope: 'company', legalName: 'Rita Ltda' }
  await expect(shop.invoke('fiscal:test', { action: 'issue_test', persistConfig })).rejects.toThrow('656')
  // The test was turned away, yet the name reached the cloud: what was typed has to be saved
  // before the pause is looked at.
  expect(shop.cloud.state.companies[0]!.fiscal.config.legalName).toBe('Rita Ltda')
})

// Calls testFiscal directly, in a shop opened without a login. Only the request that brings a
// set-up to store is refused; asking for the status still works.
test('a set-up that comes with a test is stored for its owner alone', async () => {
  shop = await openShop({ cloud: true })
  setSettings({ fiscal_production_ready: '1' })
  await expect(testFiscal({ persistConfig: { legalName: 'X' } })).rejects.toThrow(
    'Somente o proprietário ou um administrador pode salvar configurações fiscais.',
  )
  expect(await testFiscal({ action: 'status' })).toMatchObject({ ok: true })
})

test('a complaint about the issuer counts once the cloud has repeated it', async () => {
  const stale = { config: {}, status: { errors: ['Endereço do emitente incompleto'] } }
  // An empty error list takes the complaint back, but only together with a config and checks;
  // otherwise the answer counts as incomplete.
  const fresh = { config: { crt: '1' }, status: { errors: [], checks: {} } }
  expect(await refreshIssuerReadiness({ ...stale, fetchFresh: async () => fresh })).toEqual(fresh)
  // Half an answer and a failed request are treated alike: the remembered pair stays.
  for (const fetchFresh of [async () => ({ config: {} }), () => Promise.reject(new Error('fora do ar'))])
    expect(await refreshIssuerReadiness({ ...stale, fetchFresh })).toEqual(stale)
})

// The rules are tried from recipient to issuer to either party. A text that fits none gives null,
// hence the undefined title in the last row.
test.each([
  ['CPF do destinatário inválido', 'Confira os dados fiscais do destinatário.'],
  ['IBGE inválido para o emitente', 'O cadastro fiscal do emitente precisa de conferência.'],
  ['CEP não existe', 'A validação fiscal não foi concluída.'],
  ['NCM inexistente', undefined],
])('"%s" is about %s', (text, title) => {
  expect(fiscalPartyFailure(text)?.title).toBe(title)
})
