/*
 * Checks that binding PINs ignores case and outer spaces in a company's id, stores the trimmed id
 * as given, and throws for another company.
 */
import { expect, test } from 'vitest'
import { openShop } from '../../../tests/shop'
import { bindOperatorPinTenant } from './pin-company'

test('a company keeps its PINs however its id is typed; another company gets none of them', async () => {
  const shop = await openShop({ settings: { tenant_id: 'LOJA-1', operator_pin_tenant_id: 'Loja-1' } })
  expect(bindOperatorPinTenant(' loja-1 ')).toMatchObject({ pinTenant: 'loja-1' })
  expect(() => bindOperatorPinTenant('loja-2')).toThrow('pertence a outra empresa')
  await shop.close()
})
