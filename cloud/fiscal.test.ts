/*
 * Drives the played tax office over HTTP: each test gets a fresh cloud with one company and a
 * session token, and closes it afterwards. A test sets with `nextNote` how the next issuing goes,
 * asks through `ask`, and checks the JSON that comes back. State carries on within a test, so the
 * order of its requests matters: later numbers and repeated sales build on the earlier steps.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Cloud, startCloud } from './server'

let cloud: Cloud
let ask: (route: string, body?: object) => Promise<Record<string, unknown>>
beforeEach(async () => {
  cloud = await startCloud({ https: false })
  const token = cloud.openSession(cloud.addCompany())
  // The HTTP status isn't looked at, so a refusal comes back as its JSON body; the promise rejects
  // when the connection breaks or the answer isn't JSON.
  ask = async (route, body = {}) => {
    const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/json' }
    const answer = await fetch(`${cloud.url}/api/fiscal${route}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    })
    return (await answer.json()) as Record<string, unknown>
  }
})
afterEach(() => cloud.close())

const sale = (id: string) => ({
  environment: 'production',
  sale: { id, total: 10 },
  company: { document: '11222333000181' },
})

test('the tax office answers as it is told, once, and a sale has one note', async () => {
  cloud.nextNote('rejected')
  expect(await ask('/issue', sale('a'))).toMatchObject({ ok: false, cStat: '778' })
  const note = await ask('/issue', sale('a'))
  expect(note).toMatchObject({ status: 'autorizada', number: 1, accessKey: expect.stringMatching(/^\d{20}65\d{22}$/) })

  cloud.nextNote('contingency')
  const waiting = await ask('/issue', sale('b'))
  expect(waiting).toMatchObject({ status: 'pending_confirmation', accessKey: expect.stringMatching(/^\d{34}9/) })
  expect(await ask('/issue', sale('b'))).toMatchObject({ status: 'autorizada', accessKey: waiting.accessKey })

  cloud.nextNote('late')
  await expect(ask('/issue', sale('c'))).rejects.toThrow()
  // The first request for sale c failed, yet this one gets 3, right after 1 for a and 2 for b:
  // neither the rejection nor the lost answer leaves a gap.
  expect(await ask('/issue', sale('c'))).toMatchObject({ number: 3 })
  cloud.nextNote('blocked')
  expect(await ask('/issue', sale('d'))).toMatchObject({ error: 'Rejeição: 656 - Consumo Indevido' })
  expect(await ask('/issue', sale('a'))).toEqual(note)
  expect(await ask('/documents/search', { search: String(note.accessKey) })).toMatchObject({ pagination: { total: 1 } })
})

test('a fresh note can be cancelled, an old one no more', async () => {
  const { accessKey } = await ask('/issue', sale('a'))
  const [note] = cloud.state.companies[0]!.fiscal.notes.values()
  note!.authorizedAt = '2026-01-01T00:00:00.000Z'
  expect(await ask('/cancel', { accessKey })).toMatchObject({ error: expect.stringContaining('501') })
  note!.authorizedAt = new Date().toISOString()
  expect(await ask('/cancel', { accessKey })).toMatchObject({ status: 'cancelada' })
})

test('secrets leave a mark and nothing else; the next number never goes back', async () => {
  await ask('/config', { nfceNumber: 40, cscProduction: 'SECRET', cscIdProduction: '1' })
  // 3 is below the 40 already kept, so 40 stays, and a secret that isn't sent again still counts
  // as configured.
  const { config } = await ask('/config', { nfceNumber: 3 })
  expect(config).toMatchObject({ nfceNumber: 40, cscProductionConfigured: true, cscIdProduction: '1' })
  expect(JSON.stringify(config)).not.toContain('SECRET')
})
