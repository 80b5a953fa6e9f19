import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { pinHashOf, validateAdminPin } from '../../access/operators/pin-hash'
import { hostCopyOf } from '../../database/schema/history-names'
import { audit } from '../../frame/audit'
import { setSetting } from '../../frame/settings'

let shop: Shop
const [rita, juliana] = [1, 2]
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

const people = () => shop.db.prepare('SELECT * FROM users ORDER BY id').all()
const marcos = { name: 'Marcos', username: 'marcos', role: 'cashier', pin: '2580' }

test.each([
  ['25 80', '2580'],
  ['1357', '1357'],
  ['123', /entre 4 e 8/],
  ['123456789', /entre 4 e 8/],
  ['1234', /mais seguro/],
  ['7777', /mais seguro/],
  ['5 6 7 8 9', /sequência crescente/],
  ['8901', /sequência crescente/],
  ['2109', /sequência crescente/],
  ['9a8b7c6', /sequência crescente/],
])('the new PIN "%s"', (typed, result) => {
  if (typeof result === 'string') expect(validateAdminPin(typed)).toBe(result)
  else expect(() => validateAdminPin(typed)).toThrow(result)
})

test('an employee gets the rights of the role, and "finance" from now on only its listed parts', async () => {
  await shop.invoke('operator:save', marcos)
  await shop.invoke('operator:save', {
    name: 'Bia',
    username: 'bia',
    role: 'finance',
    permissions: ['finance'],
    pin: '3691',
    workShift: 'noite',
  })
  const list = await shop.invoke('operator:list', { search: ' BIA' })
  expect(list).toEqual([
    expect.objectContaining({ permissions: ['finance', 'finance_scoped'], workShift: 'night', shiftStart: '18:00' }),
  ])
  expect(JSON.stringify(await shop.invoke('operator:list', { page: 1 }))).not.toContain('pin_hash')
  expect(await shop.invoke('operator:list', { page: 9, pageSize: 500, role: 'cashier' })).toMatchObject({
    page: 1,
    pageSize: 100,
    total: 2,
    rows: [{ name: 'Juliana' }, { name: 'Marcos', permissions: expect.arrayContaining(['cash']) }],
  })
})

test('an edit without a PIN keeps the old one, and the owner at the till sees the new name', async () => {
  const [before] = people() as { pin_hash: string }[]
  const { operator } = (await shop.invoke('operator:save', {
    id: rita,
    name: 'Rita Souza',
    username: 'rita',
    role: 'owner',
  })) as { operator: { name: string } }
  expect(operator.name).toBe('Rita Souza')
  expect(people()[0]).toMatchObject({ pin_hash: before!.pin_hash, permissions_json: '["*"]' })
})

test.each([
  [
    'a PIN that somebody has',
    { ...marcos, pin: '2468' },
    'Este PIN já pertence a Juliana. Cada operador precisa ter um PIN exclusivo.',
  ],
  [
    'a login name that somebody has',
    { ...marcos, username: 'JULIANA' },
    'Este usuário já está em uso. Escolha outro nome de usuário.',
  ],
  ['nobody’s name', { ...marcos, name: ' ' }, 'Informe o nome do funcionário.'],
  ['no PIN', { ...marcos, pin: '' }, 'Informe um PIN'],
  ['somebody who was deleted', { ...marcos, id: 99 }, /^Funcionário excluído ou não encontrado/],
])('refuses %s and changes nothing', async (_, request, message) => {
  await shop.invoke('operator:save', {
    id: juliana,
    name: 'Juliana',
    username: 'juliana',
    role: 'cashier',
    pin: '2468',
  })
  const before = people()
  await expect(shop.invoke('operator:save', request)).rejects.toThrow(message)
  expect(people()).toEqual(before)
})

const owner = { id: rita, name: 'Dona Rita', username: 'rita', role: 'owner' }
const users = { table: 'users' } as const

test('the last owner or administrator stays one, whatever is saved by whatever road', async () => {
  const before = people()
  const roads = [
    () => shop.invoke('operator:save', { ...owner, role: 'cashier' }),
    () => shop.invoke('operator:save', { ...owner, active: 0 }),
    () => shop.invoke('db:update', { ...users, id: rita, data: { role: 'manager' } }),
    () => shop.invoke('db:update', { ...users, id: rita, data: { active: 0 } }),
    () => shop.invoke('db:bulk', { ...users, ids: [rita, juliana], action: 'deactivate' }),
    () => shop.invoke('db:update', { ...users, id: rita, data: { pin_hash: 'x' } }),
    () => shop.invoke('db:update', { ...users, id: rita, data: { pin_hash: pinHashOf(julianaPin) } }),
  ]
  for (const road of roads) await expect(road()).rejects.toThrow(/^A loja precisa de ao menos um proprietário/)
  await expect(shop.invoke('db:remove', { ...users, id: rita })).rejects.toThrow()
  expect(people()).toEqual(before)

  await shop.invoke('operator:save', { ...marcos, role: 'admin' })
  await shop.invoke('operator:save', { ...owner, role: 'cashier' })
  await expect(shop.invoke('operator:save', owner)).rejects.toThrow(/^Sem permissão/)
})

test('an owner who switches themselves off is at the PIN screen', async () => {
  await shop.invoke('operator:save', { ...marcos, role: 'admin' })
  await shop.invoke('operator:save', { id: rita, name: 'Rita', username: 'rita', role: 'owner', active: 0 })
  expect(await shop.invoke('operator:current')).toBeNull()
  await expect(shop.invoke('operator:list')).rejects.toThrow('Entre com o seu PIN')
})

test('a change of one’s own record reaches the page at once', async () => {
  const told = () => shop.pushes.filter(({ channel }) => channel === 'operator:changed').map(({ payload }) => payload)
  await shop.invoke('operator:save', { ...owner, name: 'Rita Souza' })
  expect(told()).toEqual([expect.objectContaining({ name: 'Rita Souza', permissions: ['*'] })])
  await shop.invoke('db:update', { ...users, id: rita, data: { name: 'Rita' } })
  expect(told().at(-1)).toMatchObject({ name: 'Rita' })
})

test('people are changed by the owner, on the Host', async () => {
  shop.login(julianaPin)
  await expect(shop.invoke('operator:save', marcos)).rejects.toThrow(
    'Sem permissão para cadastrar ou editar funcionários.',
  )
  await expect(shop.invoke('operator:delete', { id: rita, confirmed: true })).rejects.toThrow(/^Somente o proprietário/)
  await expect(shop.invoke('audit:list', {})).rejects.toThrow('Sem permissão para consultar a auditoria')
  shop.login(ritaPin)
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('operator:sync-now')).rejects.toThrow(
    /^Funcionários e PINs são gerenciados pelo computador Host/,
  )
  expect(people()).toHaveLength(2)
})

test('a deleted employee loses the access and keeps the history', async () => {
  const remove = (id: number, confirmed = true) => shop.invoke('operator:delete', { id, confirmed })
  await expect(remove(juliana, false)).rejects.toThrow('Confirme a exclusão do funcionário.')
  await expect(remove(rita)).rejects.toThrow('Não é possível excluir o próprio acesso enquanto está conectado.')
  // At this till, or at another one.
  for (const [table, id] of [
    ['cash_sessions', 2],
    [hostCopyOf('cash_sessions'), null],
  ]) {
    shop.db
      .prepare(`INSERT INTO ${table} (operator_id, operator_name, opened_at, status) VALUES (?, 'Juliana', '', 'open')`)
      .run(id)
    await expect(remove(juliana)).rejects.toThrow('Feche ou confira o caixa aberto deste funcionário')
    shop.db.exec(`UPDATE ${table} SET status = 'closed'`)
  }

  await remove(juliana)
  const after = people()
  expect(after[1]).toMatchObject({ name: 'Juliana', active: 0, pin_hash: '', permissions_json: '[]' })
  await remove(juliana)
  expect(people()).toEqual(after)
  // The name is free again, and the one who had it is still told apart.
  await shop.invoke('operator:save', { ...marcos, username: 'juliana' })
  expect(people().slice(1)).toMatchObject([{ name: 'Juliana' }, { name: 'Marcos', username: 'juliana' }])
  // Nor does anything that is written into the old record let the person in again.
  setSetting('tenant_id', 'mercearia')
  await shop.invoke('db:update', { ...users, id: juliana, data: { active: 1, pin_hash: pinHashOf('9753') } })
  await expect(shop.invoke('operator:login', { pin: '9753' })).rejects.toThrow('PIN incorreto')
  expect(await shop.invoke('audit:list', { search: 'employee_deleted', page: 99 })).toMatchObject({
    page: 1,
    rows: [{ action: 'operator.employee_deleted', operator_name: 'Dona Rita' }],
    summary: { actions: 1 },
  })
})

test('what somebody did is found by their name and its details, whatever their accents and capitals', async () => {
  shop.db.exec("UPDATE users SET name = 'Ângela' WHERE id = 2")
  for (const id of [rita, juliana, null]) audit(id, 'sale.cancel')
  for (const search of ['ÂNGELA', 'angela'])
    expect(await shop.invoke('audit:list', { search })).toMatchObject([{ user_id: juliana, operator_name: 'Ângela' }])
  audit(rita, 'sale.cancel', { reason: 'DEVOLUÇÃO', item: 'Pao' })
  for (const search of ['devolucao', 'Devolução', 'pão'])
    expect(await shop.invoke('audit:list', { search })).toMatchObject([{ user_id: rita }])
  audit(juliana, 'sale.created')
  expect(await shop.invoke('audit:list', { search: 'registrou uma Venda' })).toMatchObject([{ action: 'sale.created' }])
})

test('what was done late in the evening stands on that day of the shop', async () => {
  audit(rita, 'cash.close')
  shop.db.exec("UPDATE audit_logs SET created_at = '2026-03-11T01:30:00.000Z' WHERE action = 'cash.close'")
  for (const [day, actions] of [
    ['2026-03-10', ['cash.close']],
    ['2026-03-11', []],
  ] as const)
    expect(await shop.invoke('audit:list', { dateFrom: day, dateTo: day })).toMatchObject(
      actions.map(action => ({ action })),
    )
})

test('the hours of the shifts are set for everybody at once, or not at all', async () => {
  setSetting('work_shift_schedule_configured', '0')
  const shifts = ['morning', 'afternoon', 'night', 'dawn'].map(code => ({ code, start: '08:00', end: '14:00' }))
  for (const wrong of [shifts.slice(1), shifts.with(3, { code: 'dawn', start: '7:00', end: '24:00' })])
    await expect(shop.invoke('work-shifts:save', { shifts: wrong })).rejects.toThrow()
  expect(await shop.invoke('work-shifts:get')).toMatchObject({ configured: false, requiresSetup: true })

  expect(await shop.invoke('work-shifts:save', { shifts })).toMatchObject({
    shiftStart: '08:00',
    needsWorkShiftSetup: false,
  })
  expect(people()[1]).toMatchObject({ shift_start: '08:00', shift_end: '14:00' })
})
