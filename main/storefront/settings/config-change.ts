import type { Fields } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { wholeStoreSettings } from '../../../common/selling/store-settings'
import { storefrontConfigFor } from '../../business/storefront-config'
import type { Change } from '../../delivery/waiting'
import { saysSomething } from '../../server/answer'
import { confirmed, isAnswered, isRefused } from '../../server/outcome'
import { serverRequest } from '../../server/request'
import {
  cacheStorefrontProvisioning,
  keepStorefrontConfig,
  knownStoreConfig,
  withoutAnswerMarks,
  withWaitingEdits,
} from '../provisioning'

/** What the cloud alone decides. A form that sends it back, or has never heard of it, changes nothing about it. */
const cloudsOwn = new Set([
  ...['created', 'slug', 'public_url', 'publicUrl', 'provisioned_at', 'provisionedAt', 'capabilities', 'commerceMode'],
])

export const editsOf = (asked: Fields): Fields =>
  Object.fromEntries(Object.entries(withoutAnswerMarks(asked)).filter(([field]) => !cloudsOwn.has(field)))

/**
 * The settings in the cloud's answer, which has them by themselves or under a name; null where it says nothing. Taken for
 * settings, a failure would go back with the next edit, in the place of all others.
 */
function configIn(answer: Fields): Fields | null {
  const said = withoutAnswerMarks(recordOf('config' in answer ? answer.config : answer))
  return saysSomething(answer) && saysSomething(said) ? said : null
}

/** What is shown after the cloud's answer. Without any settings in it, that is what was shown before. */
export function storeConfigAfter(answer: Fields): Fields {
  const config = configIn(answer)
  return config ? { ...withWaitingEdits(config), created: true } : knownStoreConfig()
}

export const askForConfig = (): Promise<Fields> =>
  serverRequest('/api/storefront/config', { timeout: 5500, retries: 0, cacheTtl: 0 })

/**
 * The settings travel whole, and somebody else may have changed others of them since they were read here: before an edit
 * goes, the cloud is asked for the rest. Gives why it can't tell now: then the edit waits.
 */
export async function hearStoreConfig(): Promise<unknown> {
  try {
    keepStorefrontConfig(storeConfigAfter(confirmed(await askForConfig())))
  } catch (error) {
    if (!isAnswered(error)) throw error
    if (!isRefused(error)) return error
  }
}

/** The edits of the store's own settings. */
export const configChange: Change<Fields> = {
  setting: 'storefront_pending_config',
  route: '/api/storefront/config',
  name: 'Configuração da loja online',
  read: stored => (isRecord(stored) ? editsOf(stored) : null),
  body(edits) {
    const { created: _, ...known } = knownStoreConfig()
    return storefrontConfigFor(wholeStoreSettings({ ...known, ...edits }))
  },
  keep(answer, edits) {
    const config = configIn(answer) ?? edits
    const publicUrl = config.publicUrl ?? config.public_url
    cacheStorefrontProvisioning({
      config,
      created: true,
      ...(config.slug !== undefined && { slug: config.slug }),
      ...(publicUrl !== undefined && { publicUrl }),
      ...(config.enabled !== undefined && { enabled: Number(config.enabled) !== 0 }),
    })
  },
}
