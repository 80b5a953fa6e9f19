/*
 * Tries the update permission on a shop opened afresh for each test. A PIN goes in through the
 * authorize channel and a token comes out, which is then spent directly or through the install
 * channel. The tests ask who gets no token, how often one works, and which events between PIN and
 * launch make it worthless.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { beginTenantRuntimeTransition } from '../database/companies/switch'
import { assertUpdateLaunchAllowed, updateAuthorization } from './authorization'

const askAgain = 'Autorize a atualização com o PIN do administrador novamente.'
const notAllowed = 'Somente o proprietário ou administrador pode atualizar o PDV.'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ at: '2026-03-02T12:00:00Z', settings: { tenant_id: 'loja-1', host_operators_ready: '1' } })
})
afterEach(() => shop.close())

const authorize = (pin: string) => shop.invoke('app:update:authorize', { pin })
const demote = () => shop.db.exec("UPDATE users SET role = 'cashier' WHERE username = 'rita'")

// The last three never reach the search by PIN: only a text of four to eight digits does, and the
// pattern is tied to both ends, so a leading letter spoils a right PIN. The refusal is the same
// throughout.
test.each([
  ['a cashier’s PIN', julianaPin],
  ['nobody’s PIN', '9999'],
  ['a PIN of three figures', '123'],
  ['the owner’s PIN with a letter before it', `a${ritaPin}`],
  ['no PIN', ''],
])('%s updates nothing', async (_, pin) => {
  await expect(authorize(pin)).rejects.toThrow(`${notAllowed} Informe o PIN administrativo.`)
})

test('a PIN that two people share names nobody', async () => {
  // Everybody becomes an administrator here, so the role cannot be the reason for the refusal;
  // only the doubt about who typed the PIN can.
  shop.db.exec("UPDATE users SET pin_hash = (SELECT pin_hash FROM users WHERE username = 'rita'), role = 'admin'")
  await expect(authorize(ritaPin)).rejects.toThrow(notAllowed)
})

test('a permission is for one installation', async () => {
  const { token } = await authorize(ritaPin)
  expect(() => assertUpdateLaunchAllowed('9.0.0', updateAuthorization.consume(token))).not.toThrow()
  expect(() => updateAuthorization.consume(token)).toThrow(askAgain)
})

// The extra millisecond matters: a grant is refused when its end lies before now, so at exactly
// ten minutes it would still pass.
test.each<[string, () => unknown, string]>([
  ['ten minutes', () => shop.clock.advance(10 * 60_000 + 1), askAgain],
  ['a change of company', () => beginTenantRuntimeTransition('loja-2'), askAgain],
  ['a demotion', demote, 'A autorização administrativa não está mais ativa.'],
])('%s ends a permission', async (_, happens, refusal) => {
  const { token } = await authorize(ritaPin)
  happens()
  await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(refusal)
})

test('who is demoted while the installer is checked launches nothing', async () => {
  // The token is spent while rita still has her role, so only the second look at the role,
  // directly before the launch, can refuse her.
  const grant = updateAuthorization.consume((await authorize(ritaPin)).token)
  demote()
  expect(() => assertUpdateLaunchAllowed('9.0.0', grant)).toThrow(notAllowed)
})
