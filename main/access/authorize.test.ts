/*
 * Checks whose PIN may approve what, in a shop opened before each test and closed after it. Three
 * tables call the functions directly and compare the refusals; the last test goes through the
 * 'operator:authorize' channel and then reads audit_logs. The additional people are written
 * straight into the users table with the roles and rights that the cases need.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { authorizeAdminPin, authorizeCashClosePin, authorizeOwnerAdminPin } from './authorize'
import { pinHashOf } from './operators/pin-hash'

let shop: Shop
/**
 * The cashier's id in the opened shop: cash sessions below name it as their owner, and the last
 * test expects it as operatorId.
 */
const juliana = 2
const biaPin = '2580'
const leoPin = '246813'

beforeEach(async () => {
  shop = await openShop()
  const employ = shop.db.prepare(
    `INSERT INTO users (name, username, pin_hash, role, permissions_json, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, '', '')`,
  )
  employ.run('Bia', 'bia', pinHashOf(biaPin), 'finance', '["finance"]')
  // Léo has no rights at all, so whatever he may approve rests on his spelled-out role.
  employ.run('Léo', 'leo', pinHashOf(leoPin), 'Proprietário', '[]')
  // Differs from Bia by 'finance_scoped' alone: with it 'finance' no longer brings
  // 'finance_settle', which her PIN approves and his does not.
  employ.run('Caio', 'caio', pinHashOf('9753'), 'finance', '["finance","finance_scoped"]')
})
afterEach(() => shop.close())

test.each([
  ['an owner, whatever is asked', ritaPin, 'cancel_sale', null],
  ['an owner by a spelled-out role, without any right', leoPin, 'settings', null],
  ['"finance" for a finance right that it includes', biaPin, 'finance_settle', null],
  [
    '"finance" whose parts were chosen one by one',
    '9753',
    'finance_settle',
    'Este PIN não possui a permissão “Receber, pagar e baixar contas”. Libere-a no cadastro do funcionário.',
  ],
  [
    'a cashier',
    julianaPin,
    'cancel_sale',
    'Este PIN não possui a permissão “Cancelar venda”. Libere-a no cadastro do funcionário.',
  ],
  [
    'a cashier, for what only comes with all rights',
    julianaPin,
    'print_sale',
    'Este PIN não possui a permissão “administrativa”. Libere-a no cadastro do funcionário.',
  ],
  ['nobody', '0000', 'finance', 'PIN inválido. Confira o PIN pessoal do autorizador.'],
  [
    'a PIN with blanks, which counts as typed',
    '25 80',
    'finance',
    'PIN inválido. Confira o PIN pessoal do autorizador.',
  ],
])('a right is approved by %s', (_, pin, right, refusal) => {
  if (refusal) expect(() => authorizeAdminPin(pin, right)).toThrow(refusal)
  else expect(authorizeAdminPin(pin, right).id).toBeGreaterThan(0)
})

// Here blanks are dropped, so '24 68 13' is read as 246813, while '25 80' fails above. '12' has
// fewer than four digits and is refused before anybody is looked up.
test.each([
  ['24 68 13', null],
  ['12', 'Informe o PIN do proprietário ou administrador para restaurar o backup.'],
  ['0000', 'PIN do proprietário ou administrador inválido.'],
  [julianaPin, 'Este usuário não possui autorização administrativa.'],
])('the PIN "%s" for what only the owner may approve', (pin, refusal) => {
  if (refusal) expect(() => authorizeOwnerAdminPin(pin, 'restaurar o backup')).toThrow(refusal)
  else expect(authorizeOwnerAdminPin(pin).name).toBe('Léo')
})

// The name ' JULIANA ' matches after trimming and lower-casing, as that session has no id. In the
// last case the PIN belongs to the session's owner, but Rita is logged in, which leads to the
// second refusal.
test.each([
  ['its operator, logged in', julianaPin, julianaPin, { operator_id: juliana }, null],
  ['its operator by name, from before ids', julianaPin, julianaPin, { operator_name: ' JULIANA ' }, null],
  ['an owner while the cashier is logged in', julianaPin, ritaPin, { operator_id: juliana }, null],
  ['a colleague', biaPin, biaPin, { operator_id: juliana }, /^Cada funcionário pode fechar somente o próprio caixa/],
  [
    'its operator while somebody else is logged in',
    ritaPin,
    julianaPin,
    { operator_id: juliana },
    /^Entre com o funcionário responsável/,
  ],
])('a cash session is closed by %s', (_, loggedIn, pin, session, refusal) => {
  shop.login(loggedIn)
  if (refusal) expect(() => authorizeCashClosePin(pin, session)).toThrow(refusal)
  else expect(authorizeCashClosePin(pin, session)).toMatchObject({ administrator: pin === ritaPin })
})

test('a dialog confirms for who holds the right, asks for a PIN when strict, and writes down who approved', async () => {
  const confirm = (request: object) =>
    shop.invoke('operator:authorize', { permission: 'discount_sale', message: 'Desconto', ...request })
  shop.login(ritaPin)
  await confirm({})
  // Rita holds the right, but strict skips the confirmation by login, and without a PIN there is
  // no approver.
  await expect(confirm({ strict: true })).rejects.toThrow('PIN inválido ou sem permissão para autorizar esta operação.')
  shop.login(julianaPin)
  // This PIN finds Juliana, who lacks the right.
  await expect(confirm({ pin: julianaPin })).rejects.toThrow('PIN inválido ou sem permissão')
  expect(await confirm({ pin: ritaPin })).toEqual({ ok: true, user: { id: 1, name: 'Dona Rita' } })
  // The list is compared as a whole, so the two refused attempts must leave no entry. In the
  // approval, user_id is Rita, who approved, and operatorId is Juliana, who was logged in.
  expect(shop.db.prepare('SELECT user_id, action, details FROM audit_logs').all()).toEqual([
    expect.objectContaining({ user_id: 1, action: 'authorization.self_confirmed' }),
    {
      user_id: 1,
      action: 'authorization.approved',
      details: '{"permission":"discount_sale","message":"Desconto","operatorId":2}',
    },
  ])
})
