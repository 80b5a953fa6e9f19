import { expect, test } from 'vitest'
import { loginProgress } from './login-progress'

test.each([
  [{ stage: 'master_data', current: 1, total: 1 }, 20, '20% concluído'],
  [{ stage: 'host_catalog_stage', current: 5, total: 10 }, 5, '5% concluído'],
  [{ stage: 'host_catalog_finalize', current: 1, total: 9 }, 98, '98% concluído'],
  [{ stage: 'products_download', current: 600, total: 2500, percent: 100 }, 95, '95% concluído'],
  [
    { stage: 'products_download', current: 2500, total: 2500, percent: 100 },
    96,
    'Produtos recebidos • validação final em andamento',
  ],
  [{}, 0, 'Preparando download seguro...'],
])('%j', (progress, bar, footer) => {
  expect(loginProgress({ progress })).toMatchObject({ bar, footer })
})

test('counts as people write', () => {
  const progress = { stage: 'products_upload', current: 2500, total: 2500 }
  expect(loginProgress({ progress }).detail).toBe('2.500 produtos processados • conferindo a sincronização')
})
