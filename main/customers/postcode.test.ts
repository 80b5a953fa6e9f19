import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'

let shop: Shop
let asked: string[]
/** What the services answer, by a part of their address; whoever is missing never answers. */
let answers: Record<string, () => Response>

/**
 * The spaces around the street must be gone from the result.
 */
const street = { logradouro: ' Praça da Sé ', bairro: 'Sé', localidade: 'São Paulo', uf: 'SP', ibge: '3550308' }
const other = { street: 'Praça da Sé', neighborhood: 'Sé', city: 'São Paulo', state: 'SP' }

beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
  asked = []
  shop.desktop.fetch = async (address, { signal }) => {
    asked.push(address)
    const known = Object.keys(answers).find(part => address.includes(part))
    if (known) return answers[known]!()
    return new Promise((_, fail) => {
      // A signal that is already aborted fires no further event, so without this check the promise
      // would stay open for ever.
      if (signal!.aborted) fail(signal!.reason)
      else signal!.addEventListener('abort', () => fail(signal!.reason))
    })
  }
})
afterEach(() => shop.close())

const find = (cep: string) => shop.invoke('address:postcode', { cep })

test('an address is asked for once, however often and however it is typed', async () => {
  answers = { '/ws/01001000/json/': () => Response.json(street) }
  const found = {
    address: 'Praça da Sé',
    neighborhood: 'Sé',
    city: 'São Paulo',
    state: 'SP',
    city_code: '3550308',
    zip_code: '01001000',
  }
  // Both spellings come down to the same eight digits, so the second call joins the request that
  // the first has under way.
  expect(await Promise.all([find('01001-000'), find('01001000')])).toEqual([found, found])
  expect(await find('01001000')).toEqual(found)
  expect(asked).toHaveLength(1)
  // Exactly one day later the kept address no longer counts as fresh.
  shop.clock.advance(86_400_000)
  await find('01001000')
  expect(asked).toHaveLength(2)
})

test.each<[string, string, () => Response]>([
  ['does not know it', '20000001', () => Response.json({ erro: true })],
  ['is broken', '20000002', () => new Response('<html>', { status: 200 })],
  ['refuses', '20000003', () => Response.json(street, { status: 503 })],
  ['names no state', '20000004', () => Response.json({ ...street, uf: 'São Paulo' })],
])('the second service helps when the first %s', async (_, cep, answer) => {
  answers = { '/ws/': answer, '/api/cep/v1/': () => Response.json(other) }
  expect(await find(cep)).toEqual({
    address: 'Praça da Sé',
    neighborhood: 'Sé',
    city: 'São Paulo',
    state: 'SP',
    zip_code: cep,
  })
})

test('with both services silent a sentence comes within five seconds', async () => {
  answers = {}
  // The signal is aborted from the start, so nothing really waits. The spy still records the
  // patience asked for: twice 2200 ms is 4400, below the limit.
  const patience = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort())
  await expect(find('30000000')).rejects.toThrow('Confira ou preencha o endereço manualmente.')
  expect(asked).toHaveLength(2)
  expect(patience.mock.calls.reduce((sum, [ms]) => sum + ms, 0)).toBeLessThan(5000)
  patience.mockRestore()
})

test('nobody is asked for a wrong number, or by somebody who registers no customers', async () => {
  answers = {}
  await expect(find('0100100')).rejects.toThrow('Informe os 8 números do CEP.')
  shop.db.exec(`UPDATE users SET role = 'stock', permissions_json = '["products"]' WHERE username = 'juliana'`)
  shop.login(julianaPin)
  await expect(find('01001000')).rejects.toThrow('Entre com um funcionário autorizado.')
  expect(asked).toEqual([])
})
