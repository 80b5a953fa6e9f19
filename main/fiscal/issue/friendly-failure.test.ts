/*
 * Feeds failure messages to friendlyFiscalFailure and checks the title chosen and the raw words
 * kept. A shop is opened for each test because some rules read the company's settings.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { friendlyFiscalFailure } from './friendly-failure'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

/**
 * Put before each message that is not empty; the raw text expected back is without it.
 */
const own = 'Venda registrada, aguardando correção fiscal: '

// Several rows fit more than one rule and so pin the order. 'Rejeicao 729 - produto' must stop at
// its number although 'produto' fits the product rule, and the blocked emission names both the
// library and the certificate, of which the certificate wins.
test.each([
  ['Rejeição: 778 - NCM inexistente [nItem:1]', 'Há dados fiscais inválidos em um produto da venda.'],
  ['Rejeicao 729 - produto', 'A NFC-e incluiu a inscrição estadual do cliente (729).'],
  ['Rejeição: 464 - Código de Hash no QR-Code difere', 'O ID e o código CSC da NFC-e não correspondem.'],
  [
    'Emissão em produção bloqueada: biblioteca NFePHP não confirmada pelo diagnóstico; certificado A1 inválido ou não confirmado.',
    'Certificado A1 inválido ou inacessível.',
  ],
  ['Duplicidade, motivo 539', 'Conflito de numeração na SEFAZ.'],
  ['CSC/Token NFC-e não configurado', 'CSC da NFC-e não configurado ou rejeitado.'],
  ['Rejeição: 656 - Consumo Indevido', 'A SEFAZ bloqueou o emissor por consumo indevido.'],
  ['Rejeição: 611 - cEAN inválido', 'Código de barras fiscal inválido.'],
  ['O Host alterou o modo fiscal. Sincronize o caixa.', 'O modo fiscal mudou durante esta emissão.'],
  ['Informe a inscrição municipal', 'O servidor devolveu uma exigência de serviço para a NFC-e modelo 65.'],
  ['CPF do destinatário inválido', 'Confira os dados fiscais do destinatário.'],
  ['Falha ao comunicar com o servidor (HTTP 503)', 'Serviço fiscal temporariamente indisponível.'],
  [
    'Emissão bloqueada: não foi possível carregar a configuração fiscal do servidor. O servidor demorou para responder. O PDV continuará usando o cache local e tentará novamente automaticamente.',
    'Serviço fiscal temporariamente indisponível.',
  ],
  ['Rejeição: 999', 'A SEFAZ não autorizou o documento.'],
  ['', 'Não foi possível emitir a NFC-e modelo 65.'],
])('%s', (raw, title) => {
  // An empty row stays empty instead of becoming a bare prefix, so it tests the default wording.
  const failure = friendlyFiscalFailure(new Error(raw && own + raw), 'nfce')
  expect(failure).toMatchObject({ title, raw: raw || 'Falha fiscal não informada.' })
})

test('Santa Catarina asks for an accreditation of its own', () => {
  const refusal = 'Emitente sem credenciamento na SEF'
  expect(friendlyFiscalFailure(refusal, 'nfce').title).toMatch(/^A autorização do emissor para Santa Catarina/)
  // The same refusal now meets the narrower rule; small letters show that the state is compared
  // regardless of case.
  setSetting('company_state', 'sc')
  expect(friendlyFiscalFailure(refusal, 'nfce').title).toMatch(/^O estabelecimento de Santa Catarina/)
})
