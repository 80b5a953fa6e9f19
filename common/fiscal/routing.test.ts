/*
 * Checks how `plan` sorts items into documents and what `serviceMessage` then says.
 */
import { expect, test } from 'vitest'
import { plan, serviceMessage } from './routing'

test('parts and labour ask for two documents', () => {
  // An item without a type counts as goods, hence two goods here.
  const items = [{ product_type: 'product' }, {}, { productType: 'Serviço' }]
  const mixed = plan(items, { nfseCityCode: '0000000', defaultServiceListCode: '14.01' })
  expect(mixed).toMatchObject({ goodsCount: 2, serviceCount: 1, title: 'NFC-e 65 para peças + NFS-e para serviços' })
  // Seven zeros fail because the code may not begin with 0; the default list code 14.01 covers the
  // service.
  expect(mixed.serviceConfigurationMissing).toEqual([
    'Inscrição municipal do prestador',
    'Código IBGE do município (7 dígitos)',
    'Certificado do prestador confirmado pelo emissor',
  ])
  expect(serviceMessage(mixed)).toMatch(/^Peças e mão de obra.*Confira também no Fiscal: Inscrição/)
  expect(plan(null)).toMatchObject({ documents: [], title: 'Mercadorias: NFC-e 65' })
})
