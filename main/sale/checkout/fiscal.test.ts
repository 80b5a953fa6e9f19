import { afterEach, expect, test } from 'vitest'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload } from '../../../common/selling/sale'
import type { Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../sale-fixtures'

let shop: Shop
afterEach(() => shop.close())

const waiting = () => shop.db.prepare('SELECT document_type, status FROM fiscal_retry_queue').all()

test('training that begins while the customer pays refuses no sale, and the promised document waits', async () => {
  shop = await openTill({ settings: { fiscal_enabled: '1', fiscal_training_mode: '0' } })
  const items = [{ id: stockProduct({}), quantity: 1 }]
  const pix = (externalPaymentId: string | null) => [{ methodCode: 'pix_manual', amount: 10, externalPaymentId }]
  const asked: SalePayload = { requestId: 'r1', items, payments: pix(null), fiscalRequired: true }
  const { seal } = (await shop.invoke('sales:agree', asked)) as SaleAgreement
  await shop.invoke('fiscal:training-mode:set', { trainingMode: true })

  const stored = { fiscalRequired: true, requestedDocumentType: 'nfce', requested_fiscal_environment: 'production' }
  // The screen has heard of the training by now.
  const agreed = { ...asked, payments: pix('e1'), agreement: seal, fiscalRequired: false }
  expect(await shop.invoke('sales:create', agreed)).toMatchObject(stored)
  const unsealed = { ...asked, requestId: 'r2', payments: pix('e2') }
  expect(await shop.invoke('sales:create', unsealed)).toMatchObject(stored)
  expect(waiting()).toEqual(Array(2).fill({ document_type: 'nfce', status: 'pending' }))

  await expect(shop.invoke('sales:create', { ...asked, requestId: 'r3' })).rejects.toThrow('Treinamento/Homologação')
  const practice = { ...asked, requestId: 'r3', payments: pix('e3'), fiscalRequired: false }
  expect(await shop.invoke('sales:create', practice)).toMatchObject({ fiscalRequired: false })
})
