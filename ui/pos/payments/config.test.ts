import { expect, test, vi } from 'vitest'
import { loadPaymentConfig } from './config'

const invoke = vi.hoisted(() => vi.fn())
vi.mock('../../shell/client', () => ({ rendererApi: { invoke } }))

const paymentMethods = [{ id: 1, code: 'pix_mp', name: 'PIX', kind: 'pix', provider: 'mercado_pago' }]

test('whoever charges while the till still starts gets the ways of paying, too', async () => {
  invoke.mockResolvedValue({ pixMode: 'mercado_pago', paymentMethods })
  const [overtaken] = await Promise.all([loadPaymentConfig(), loadPaymentConfig()])
  expect(overtaken.methods).toEqual(paymentMethods)
})

test('a program that did not answer once is not taken for silent ever after', async () => {
  invoke.mockRejectedValue(new Error('sem resposta'))
  expect((await loadPaymentConfig()).config).toMatchObject({ offline: true, cloudPaymentOffline: true })

  invoke.mockResolvedValue({ pixMode: 'mercado_pago', mercadoPagoConnected: true, paymentMethods })
  await loadPaymentConfig()
  // Two parts of the till ask at once.
  const [{ config }] = await Promise.all([loadPaymentConfig(), loadPaymentConfig()])
  expect(config).toMatchObject({ pixMode: 'mercado_pago', cloudPaymentOffline: false })
  expect(config.offline).toBeFalsy()
})
