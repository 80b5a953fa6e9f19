import { ritaPin, type Shop, type ShopOptions } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import type { BookletInstallment } from './types'

/** Ana owes 80 on a booklet of two pages, due on 30 August and 29 September, and the shop is connected to a provider. */
export async function sellBooklet(terms: object = {}, options: ShopOptions = {}): Promise<Shop> {
  const shop = await openTill({ login: ritaPin, cloud: true, ...options })
  const settings = { pix_preferred_mode: 'mercado_pago', pix_mp_connected_cache: '1', ...options.settings }
  const set = shop.db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)')
  for (const [key, value] of Object.entries(settings)) set.run(key, value)
  await sellOnCredit(shop, {
    customerWhatsapp: '11987654321',
    creditTerms: { generateBooklet: true, installments: 2, dueDays: 30, interestPercent: 0, ...terms },
  } as object)
  return shop
}

export const page = (shop: Shop, id = 1) =>
  shop.db.prepare('SELECT * FROM credit_installments WHERE id = ?').get(id) as BookletInstallment

/** What the provider has, oldest first. */
export const chargesOf = (shop: Shop) => shop.cloud.state.companies[0]!.charges
