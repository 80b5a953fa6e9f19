/*
 * Tests the way of a slip from the operator's request to the provider's document and back. Most of
 * the larger cases sell on credit in a test shop, prepare the booklet and call the channel, then
 * look at what the desktop opened, wrote or showed. The address and download cases call boletoUrl
 * and fetchBoletoDocument directly with a made-up fetch, so they depend on nothing that was sold.
 * The last one goes through openBankCredit501, where an installment has to be chosen.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShopWithPhotos } from '../../../tests/photo-shop'
import type { Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { page } from '../booklet/booklet-fixtures'
import { prepareCreditBooklet } from '../booklet/prepare'
import { boletoUrl } from './address'
import { fetchBoletoDocument } from './fetch-document'
import { openBankCredit501 } from './of-sale'
import type { SlipAction } from './types'

let shop: Shop
let cloud: Shop['cloud']
/** Ana owes 80 on one bank slip, and the cloud serves the providers' documents. */
beforeEach(async () => {
  ;({ shop, cloud } = await openShopWithPhotos())
  // Slips fall due ten days after the sale, so this date is what makes the message below say
  // 10/08/2026.
  shop.clock.set('2026-07-31T12:00:00.000Z')
  vi.stubEnv('QUORVO_CLOUD_URL', cloud.secureUrl)
  setSettings({ pix_mp_connected_cache: 1, pix_pagbank_connected_cache: 1 })
  await shop.invoke('cash:open', { openingAmount: 0 })
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await shop.close()
  await cloud.close()
})

async function sellOnSlip(bookletProvider: string): Promise<void> {
  const terms = { boletoStandalone: true, dueDays: 10, interestPercent: 0, bookletProvider }
  await sellOnCredit(shop, { creditTerms: terms })
  // The sending case needs a number to write to, and it must be there before the slip is asked
  // for.
  shop.db.exec("UPDATE customers SET whatsapp = '11987654321'")
  await prepareCreditBooklet(1)
}
const slip = (action: SlipAction) =>
  shop.invoke('credit:boleto:document', { creditSaleId: 1, installmentId: 1, action })

test('a slip is opened, saved, printed and sent as its provider made it', async () => {
  await sellOnSlip('mercadopago')
  const { booklet_payment_url: address, booklet_boleto_line: line, booklet_payment_id: id } = page(shop)
  await slip('open')
  await slip('whatsapp')
  expect(shop.desktop.opened[0]).toBe(address)
  // The desktop's list keeps the order of the calls: entry 0 is the slip itself, entry 1 the
  // WhatsApp address with the message in its query. The amount is written with a no-break space,
  // which is made plain for the comparison.
  const message = new URL(shop.desktop.opened[1]!).searchParams
    .get('text')!
    .replace(/\u00a0/g, ' ')
    .split('\n')
  expect(message).toEqual([
    'Boleto bancário — Ana',
    'Valor: R$ 80,00',
    'Vencimento: 10/08/2026',
    `Linha digitável: ${line}`,
    address,
  ])

  // Taken after the slip was prepared, opened and sent: saving and printing must add no call to
  // this list.
  const asked = cloud.calls.length
  // No answer was queued for the file dialog yet, so this stands for an operator who closes it.
  // The next save takes the queued path.
  expect(await slip('save')).toEqual({ cancelled: true })
  const chosen = join(shop.desktop.root, 'boleto.pdf')
  shop.desktop.answers.push(chosen)
  expect(await slip('save')).toMatchObject({ ok: true, filePath: chosen })
  expect(readFileSync(chosen, 'latin1')).toMatch(/^%PDF-[\s\S]*Boleto bancário/)
  expect(await slip('print')).toMatchObject({ ok: true })
  // Saving opens nothing, so the printed file is the third entry.
  expect(shop.desktop.opened[2]).toBe(join(shop.desktop.folder('temp'), 'QuorvoOnline-Boletos', `Boleto-${id}-1.pdf`))
  expect(cloud.calls).toHaveLength(asked)
})

test('a provider’s page is printed in a window that goes to providers alone', async () => {
  await sellOnSlip('pagbank')
  // The hook below reads this variable on each run, so changing it later changes what the next
  // page says. The missing accent is on purpose for the pattern in slipPageToPdf, which accepts
  // both spellings.
  let text = 'Linha digitavel: 1'
  let options: Parameters<typeof shop.desktop.open>[0] | undefined
  shop.desktop.paper.run = window => {
    options = window.options
    return text
  }
  expect(await slip('print')).toMatchObject({ ok: true })
  expect(options).toMatchObject({ show: false, session: 'boleto-document-isolated' })
  expect(options).not.toHaveProperty('bridge')
  expect(
    ['https://boleto.pagseguro.com.br/1', 'https://exemplo.test/', 'file:///etc/passwd'].map(options!.mayNavigate!),
  ).toEqual([true, false, false])

  text = 'Entre na sua conta'
  await expect(slip('print')).rejects.toThrow(/ainda não disponibilizou o boleto/)
  // Both windows, the printed one and the refused one, must be gone; leaving one open would show
  // up here by its session.
  expect(shop.desktop.windows().filter(({ options }) => options.session)).toEqual([])
})

test.each([
  ['http://www.mercadopago.com.br/1'],
  ['https://ana@www.mercadopago.com.br/1'],
  ['https://www.mercadopago.com.br:8443/1'],
  ['https://mercadopago.com.br.exemplo.test/1'],
  ['https://naomercadopago.com.br/1'],
  ['javascript:alert(1)'],
  [''],
])('the address %s is no slip', async address => {
  expect(() => boletoUrl(address)).toThrow('O provedor não retornou um endereço válido para o boleto.')
  // The same address is tried as the target of a redirect from a good one, since a check of the
  // first address alone would let it through.
  const moved = { fetch: async () => new Response(null, { status: 302, headers: { location: address } }) }
  await expect(fetchBoletoDocument(moved, 'https://www.mercadopago.com.br/1')).rejects.toThrow()
})

/**
 * 16 MiB of zeros lie above the limit of 15 MiB, and the PDF mark in front leaves the size as the
 * one reason to refuse. It is a function because the body of a response can be read just once.
 */
const large = () => new Response(new Blob(['%PDF-', new Uint8Array(16 * 1024 * 1024)]).stream())
test.each<[string, () => Response | Promise<Response>, string]>([
  [
    'moves without end',
    () => new Response(null, { status: 302, headers: { location: '/on' } }),
    'Não foi possível acessar',
  ],
  ['is too large', large, 'Documento excede o tamanho permitido.'],
  ['is no PDF', () => new Response('{}'), 'ainda não disponibilizou o PDF'],
  ['is refused', () => new Response('', { status: 403 }), 'Não foi possível obter o boleto'],
  ['does not come', () => Promise.reject(new Error('fetch failed')), 'Não foi possível obter o boleto'],
])('a document that %s', async (_, answer, refusal) => {
  const fetch = vi.fn(async () => answer())
  await expect(fetchBoletoDocument({ fetch }, 'https://www.mercadopago.com.br/1')).rejects.toThrow(refusal)
  // The endless redirect is the case that reaches this bound; the others end at their first
  // answer.
  expect(fetch.mock.calls.length).toBeLessThanOrEqual(5)
})

test('a sale of several slips asks which one', async () => {
  await sellOnCredit(shop, {
    creditTerms: { generateBooklet: true, bookletChargeType: 'boleto', installments: 2, dueDays: 10 },
  })
  // Three refusals in turn: two installments and no choice, an id that the sale does not have, and
  // a real installment for which no slip was issued.
  await expect(openBankCredit501(1, 'print')).rejects.toThrow(/Abra Boletos e Pix/)
  await expect(openBankCredit501(1, 'print', 9)).rejects.toThrow('Boleto não encontrado.')
  await expect(openBankCredit501(1, 'print', 2)).rejects.toThrow('Este boleto ainda não foi emitido pelo banco.')
})
