import { businessModuleOf } from '../../common/company/business-module'
import {
  type BusinessProfileKey,
  type BusinessProfilePreset,
  businessProfileKey,
  businessProfilePresets,
} from '../../common/company/business-profiles'
import { storedRecord } from '../../common/json'
import { statement } from '../database/statements'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'

export type BusinessProfile = {
  [Field in keyof BusinessProfilePreset]: BusinessProfilePreset[Field] extends string ? string : string[]
} & { key: BusinessProfileKey; businessModule: string; revision: string }

const moduleIn = (record: string) => ({ record, module: businessModuleOf(storedRecord(record)) || 'retail' })
let known: ReturnType<typeof moduleIn> | undefined

/** The line of business that the company subscribed to. Asked with every page of goods: its long record is read once. */
export function businessModule() {
  const record = getSetting('subscription_cache')
  if (known?.record !== record) known = moduleIn(record)
  return known.module
}

/** Some lines of business speak of themselves in their own words, whatever the front of the shop. */
const ownWords: { [module: string]: Partial<BusinessProfile> } = {
  gas: {
    label: 'Depósito de gás',
    category: 'GÁS E ENTREGAS',
    description: 'Clientes, pedidos, entregadores, saídas e recebimentos.',
  },
  fashion: {
    label: 'Vestival',
    category: 'MODA E VESTUÁRIO',
    description: 'Peças, variações, fotos, preços à vista e a prazo e estoque por tamanho e cor.',
  },
}

/** How this shop sells: over the counter, or by orders and tables. */
export function activeBusinessProfile(): BusinessProfile {
  const stored = statement<{ value: string }>(
    state.db,
    `SELECT value FROM settings WHERE key IN ('active_business_model', 'business_segment')
     ORDER BY key = 'business_segment' LIMIT 1`,
  ).get()
  const key = businessProfileKey(stored?.value)
  const module = businessModule()
  if (getSetting('active_business_model') !== key) keepProfileKey(key, module)
  const { online_sections, capabilities, ...texts } = businessProfilePresets[key]
  return {
    key,
    ...texts,
    online_sections: [...online_sections],
    capabilities: [...capabilities],
    ...ownWords[module],
    businessModule: module,
    revision: getSetting('data_revision'),
  }
}

/** Older companies stored one of many models. From now on it is one of the two; the trade goes by its segment. */
function keepProfileKey(key: BusinessProfileKey, module: string): void {
  try {
    setSetting('active_business_model', key)
    if (key === 'delivery') setSetting('business_segment', 'restaurant')
    else if (!getSetting('business_segment'))
      setSetting('business_segment', module === 'fashion' ? 'clothing' : 'general')
  } catch (error) {
    appendRuntimeLog(`Perfil de negócio lido sem normalizar: ${messageOf(error)}`)
  }
}
