import type { Fields } from '../../../common/pricing/fields'
import { setSetting } from '../../frame/settings'
import { productSurchargeConfig, surchargeSettingKey } from '../product-surcharge'

/** Only for a form that offers the surcharge. Switched off, it keeps its percent for the next time. */
export function saveProductSurchargeConfig(product: Fields, form: Fields): void {
  if (!('pos_surcharge_enabled' in form) && !('pos_surcharge_percent' in form)) return
  const stored = productSurchargeConfig(product)
  const enabled = Number(form.pos_surcharge_enabled ?? stored.pos_surcharge_enabled) === 1 ? 1 : 0
  const percent = Number(form.pos_surcharge_percent ?? stored.pos_surcharge_percent)
  if (!(percent >= 0 && percent <= 1000) || (enabled && percent === 0))
    throw new Error('Informe um acréscimo maior que zero e de até 1000%, ou desative esta opção.')
  setSetting(surchargeSettingKey(product), JSON.stringify({ enabled, percent }))
}
