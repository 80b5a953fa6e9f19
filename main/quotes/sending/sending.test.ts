/*
 * Drives the ways in which a quote reaches its customer, by WhatsApp, follow-up, e-mail and plain
 * publishing, against a shop with a simulated cloud and desktop. Each test begins with a newly
 * opened till and one saved quote. What happened is read from three places: the requests that the
 * cloud got, the address that the desktop was asked to open and the quote's own row. Several tests
 * change the quote in the middle of a send, so the order of their steps matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { quoteRecord, quoteRow } from '../records'
import { automaticMessage } from './whatsapp'

let shop: Shop
let id: number
/**
 * The price has cents, so it shows both in the printed form, 987,65, and as 98765 cents.
 */
const items = [{ description: 'Instalação', quantity: 1, unitPrice: 987.65 }]
const asked = { customerName: 'Ana', customerPhone: '(11) 98765-4321', customerEmail: 'ana@example.com', items }
// The till has to be open before the quote can be saved, and the new id belongs to this shop
// alone.
beforeEach(async () => {
  shop = await openTill({ login: ritaPin, cloud: true })
  id = (await shop.invoke('quotes:save', asked)).id
})
afterEach(() => shop.close())

/**
 * A function, so that each call looks at the requests made up to then; polling below depends on
 * it.
 */
const published = () => shop.cloud.calls.filter(({ route }) => route === '/api/quotes/publish')
const cloudGone = () => shop.cloud.when('/api/quotes/publish', { status: 503, body: { error: 'Cloud em manutenção' } })
const opened = () => decodeURIComponent(shop.desktop.opened.at(-1) ?? '')

test('the customer gets a link to the last price, and nobody claims that it was sent', async () => {
  await shop.invoke('quotes:whatsapp', { id })
  // The price changes between two sends, so the second message must not bear the link text or
  // total of the first.
  await shop.invoke('quotes:save', { ...asked, id, items: [{ ...items[0], unitPrice: 900 }] })
  const answer = await shop.invoke('quotes:whatsapp', { id, phone: '11 91234-5678' })
  expect(answer).toMatchObject({ ok: true, automatic: false })
  expect(answer.instruction).toContain('ainda não foi marcado como enviado')
  // The given number has replaced the stored one and carries the country code 55. `\s` also
  // matches a no-break space after the currency sign, and the `s` flag lets the dot run across
  // line breaks.
  expect(opened()).toMatch(/5511912345678.*Instalação: R\$\s900,00/s)
  expect(opened()).toContain(answer.publicUrl)
  // Sending publishes each time, even where a link exists, hence two requests for two sends.
  expect(published()).toHaveLength(2)
  expect(published()[1]!.body).toMatchObject({
    quote: { total: 900, company: { name: 'Mercearia da Rita', logoUrl: '' } },
  })
  // Opening WhatsApp proves no sending, so status and `sent_at` stay; the number used is kept as
  // digits.
  expect(quoteRow(id)).toMatchObject({ status: 'draft', sent_at: null, customer_phone: '11912345678' })
})

test('own words get the link once, and every proposal says what it is not', async () => {
  const { publicUrl } = await shop.invoke('quotes:publish', { id })
  const end = 'Este orçamento não é venda nem comprovante de pagamento.'
  // This publishes once more, and the expected text counts on the cloud giving the same link
  // again.
  await shop.invoke('quotes:whatsapp', { id, message: 'Segue!' })
  expect(opened()).toContain(
    `Segue!\n\nOrçamento ORC-20260731-0001 em PDF, com logo e dados da empresa:\n${publicUrl}\n\n${end}`,
  )
  await shop.invoke('quotes:whatsapp', { id, message: `Veja ${publicUrl}` })
  // The words already hold the link, so the paragraph that would add it is left out and only the
  // closing sentence follows.
  expect(opened()).toContain(`text=Veja ${publicUrl}\n\n${end}`)
})

test('without the cloud the status stays, and an e-mail goes out by the own program', async () => {
  cloudGone()
  const before = quoteRow(id)
  // The follow-up fails as well, because this quote has no published link that it could use
  // instead.
  for (const channel of ['quotes:whatsapp', 'quotes:charge', 'quotes:publish'] as const)
    await expect(shop.invoke(channel, { id, message: 'Segue!' })).rejects.toThrow('Cloud em manutenção')
  // Has to stand before the e-mail, which does open an address.
  expect(shop.desktop.opened).toEqual([])
  expect(await shop.invoke('quotes:email', { id })).toMatchObject({ fallback: true, sent: false })
  expect(opened()).toMatch(
    /^mailto:ana@example\.com\?subject=Orçamento ORC-20260731-0001 - Mercearia da Rita&body=Olá, Ana!/,
  )
  // The fallback notes no contact, so even `updated_at` is as before.
  expect(quoteRow(id)).toEqual(before)
})

test('a change while the paper was on its way publishes it again', async () => {
  // Only the first answer is late, which leaves time for a save while the request is under way.
  shop.cloud.when('/api/quotes/publish', { late: 300, once: true })
  const sending = shop.invoke('quotes:publish', { id })
  // Waits until the first request has arrived. A save before that could already be in the first
  // paper, and nothing would be published twice.
  await expect.poll(published).toHaveLength(1)
  await shop.invoke('quotes:save', { ...asked, id, items: [{ ...items[0], unitPrice: 900 }] })
  const { publicUrl } = await sending
  expect(published().map(({ body }) => (body.quote as { total: number }).total)).toEqual([987.65, 900])
  expect(quoteRow(id).cloud_public_url).toBe(publicUrl)
})

test.each([
  [true, 'sent', 'Orçamento enviado ao e-mail ana@example.com.'],
  [false, 'draft', 'Orçamento colocado na fila de e-mail para ana@example.com; envio ainda não confirmado.'],
])('an e-mail counts as sent when the cloud says so: %s', async (sent, status, note) => {
  shop.cloud.state.sendsMail = sent
  const answer = await shop.invoke('quotes:email', { id })
  expect(answer).toMatchObject({ sent, fallback: false })
  const { events, sent_at, ...quote } = quoteRecord(quoteRow(id))
  expect([quote.status, Boolean(sent_at), events.at(-1)!.note]).toEqual([status, sent, note])

  // What was published is sent again, unless the sale behind it changed.
  await shop.invoke('quotes:email', { id })
  // Noting the contact leaves `cloud_synced_at` alone, so the second e-mail finds the link still
  // valid.
  expect(published()).toHaveLength(1)
  // Puts the row in the state that a changed sale leaves: the link is still there, but without its
  // time it no longer counts.
  shop.db.exec("UPDATE service_quotes SET cloud_synced_at = '', status = 'paid', sale_id = 7")
  await shop.invoke('quotes:email', { id })
  expect(published()).toHaveLength(2)
  // With a `sale_id` the status `sent` is not taken over, even when the cloud confirms the e-mail.
  expect(quoteRow(id).status).toBe('paid')
})

test('a follow-up asks how things stand, but not for what was sold', async () => {
  await shop.invoke('quotes:charge', { id, note: 'Fechamos hoje?' })
  // The own note ends the message in place of the standard question.
  expect(opened()).toMatch(/no valor de R\$\s987,65\.\n\nPDF: http.*\n\nFechamos hoje\?$/)
  expect(quoteRow(id)).toMatchObject({ status: 'negotiation', negotiation_at: expect.any(String) })
  await shop.invoke('quotes:status', { id, status: 'approved' })
  await shop.invoke('quotes:charge', { id })
  // A follow-up does not put an approved quote back into negotiation.
  expect(quoteRow(id).status).toBe('approved')
  // No sale with this number is needed, as the follow-up only looks whether one is set.
  shop.db.exec('UPDATE service_quotes SET sale_id = 7')
  await expect(shop.invoke('quotes:charge', { id })).rejects.toThrow('já virou venda')
})

test.each(['quotes:whatsapp', 'quotes:charge'] as const)('%s keeps what was decided while it waited', async channel => {
  // Approves the quote at the very moment WhatsApp would open, between building the message and
  // noting the contact.
  vi.spyOn(shop.desktop, 'openAddress').mockImplementationOnce(
    async () => void (await shop.invoke('quotes:status', { id, status: 'approved' })),
  )
  await shop.invoke(channel, { id })
  expect(quoteRow(id).status).toBe('approved')
})

test('what nobody could be reached by is refused before anything is published', async () => {
  // The number has eight digits, fewer than the ten required, and the address is blank, so both
  // ways must refuse.
  await shop.invoke('quotes:save', { ...asked, id, customerPhone: '98765-432', customerEmail: '' })
  await expect(shop.invoke('quotes:whatsapp', { id })).rejects.toThrow('Informe um WhatsApp válido com DDD.')
  await expect(shop.invoke('quotes:email', { id })).rejects.toThrow('Cadastre o e-mail do cliente.')
  expect(published()).toEqual([])
})

test('the company’s own WhatsApp is offered the amount in cents', () => {
  const { context, qualifier } = automaticMessage(quoteRecord(quoteRow(id)), '11987654321')
  // The qualifier is the quote's `updated_at`, whose characters are all allowed; its value relies
  // on the shop's clock standing still.
  expect([context.amount, qualifier]).toEqual([98765, '2026-07-31T12:00:00.000Z'])
})
