import type { SaleResult } from '../../../common/selling/sale'
import type { Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'

/** A shop that issues real notes: its set-up is whole, here and in its cloud. */
export async function openFiscalTill(): Promise<Shop> {
  const shop = await openTill({ cloud: true })
  const { fiscal } = shop.cloud.state.companies[0]!
  fiscal.mode = { training: false, revision: 3, updatedAt: '2026-07-01T00:00:00.000Z' }
  fiscal.config = {
    document: '11222333000181',
    state: 'SP',
    crt: '1',
    defaultNcm: '09012100',
    certificateConfigured: true,
    cscProductionConfigured: true,
    cscIdProduction: '1',
  }
  setSettings({
    fiscal_enabled: '1',
    fiscal_training_mode: '0',
    fiscal_environment: 'production',
    fiscal_mode_revision: 3,
    fiscal_production_ready: '1',
    fiscal_host_configuration_ready: '1',
  })
  return shop
}

/** A sale whose customer wants a note; gives its id. */
export async function sellWithNote(shop: Shop, product: Parameters<typeof stockProduct>[0] = {}): Promise<number> {
  const productId = stockProduct({ name: 'Café', ...product })
  const sale = (await shop.invoke('sales:create', {
    items: [{ productId, quantity: 2 }],
    payments: [cash(20, 50)],
    fiscalRequired: true,
    requestedDocumentType: 'nfce',
  } as never)) as SaleResult
  return sale.id
}

/** The notes that the tax office knows. */
export const notesOf = (shop: Shop) => [...shop.cloud.state.companies[0]!.fiscal.notes.values()]
