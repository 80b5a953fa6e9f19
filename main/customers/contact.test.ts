/*
 * Checks the exact addresses that the contact channels hand to the desktop, where the test shop
 * records them instead of opening a program.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
})
afterEach(() => shop.close())

// The first number gets the country code 55 and the standard greeting. The second loses its
// leading 00 and keeps the 55 it has; its message is trimmed and the line break becomes a single
// %0A.
test.each([
  [{ phone: '(11) 98765-4321' }, 'https://wa.me/5511987654321?text=Ol%C3%A1!'],
  [{ phone: '00551198765432', message: ' a&b #1\r\nc ' }, 'https://wa.me/551198765432?text=a%26b%20%231%0Ac'],
])('opens a chat with %o', async (contact, address) => {
  expect(await shop.invoke('contacts:open-whatsapp', contact)).toEqual({ ok: true })
  expect(shop.desktop.opened).toEqual([address])
})

// The ?, & and = typed into a field must arrive encoded, or they would add a cc or bcc to the
// mail.
test('opens a mail whose words add nothing to its address', async () => {
  const mail = { email: ' ana?cc=eva@exemplo.test ', subject: 'Orçamento & nota', body: 'Olá!&bcc=x@y.test' }
  await shop.invoke('contacts:open-email', mail)
  expect(shop.desktop.opened).toEqual([
    'mailto:ana%3Fcc%3Deva%40exemplo.test?subject=Or%C3%A7amento%20%26%20nota&body=Ol%C3%A1!%26bcc%3Dx%40y.test',
  ])
})

test('opens nothing for what is no address', async () => {
  // Eight digits lack the area code.
  await expect(shop.invoke('contacts:open-whatsapp', { phone: '98765432' })).rejects.toThrow(
    'Informe um WhatsApp válido com DDD.',
  )
  for (const email of ['', 'ana', 'ana@exemplo', 'ana silva@exemplo.test'])
    await expect(shop.invoke('contacts:open-email', { email })).rejects.toThrow('Informe um e-mail válido.')
  expect(shop.desktop.opened).toEqual([])
})
