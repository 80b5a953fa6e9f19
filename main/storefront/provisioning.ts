import { type Fields, isSet, textOf } from '../../common/fields'
import { isRecord, recordOf, storedRecord } from '../../common/json'
import { activeBusinessProfile, businessModule } from '../business/profile'
import { now } from '../frame/clock'
import { normalizeCloudBaseUrl } from '../frame/cloud-address'
import { readFastRemoteCache, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { confirmed } from '../server/outcome'
import { serverRequest } from '../server/request'
import { publishAllProducts } from './all-goods'
import { isTemplateList, localStorefrontTemplates, type StorefrontVertical, type StoreTemplate } from './templates'

/** How the company's online store stands, as far as this computer knows: what the cloud said, and what waits here. */
export type StorefrontProvisioning = {
  readonly [field: string]: unknown
  ok: true
  /** The store exists. */
  created: boolean
  /** It takes orders. */
  enabled: boolean
  published: boolean
  canCreate: boolean
  creationPending: boolean
  creationError: string
  pendingSlug: string
  pendingTemplateKey: string
  templates: StoreTemplate[]
  selectedTemplateKey: string
  offlineCapable: true
  vertical: StorefrontVertical
  module: Fields
  draft: Fields
  config: Fields
  /** The site under which each store has its link. */
  publicStoreBaseUrl: string
}

/** The store's settings as they were last read or edited here. */
export const storefrontConfig = 'storefront_config'

const storedProvisioning = (): Fields => storedRecord(getSetting('storefront_provisioning_cache'))
export const knownStoreConfig = (): Fields => recordOf(readFastRemoteCache(storefrontConfig, {}))

export const publicStoreBaseUrl = (): string =>
  getSetting('cloud_site_url').trim().replace(/\/+$/, '') || normalizeCloudBaseUrl(getSetting('api_url'))

/** The cloud says it of the store or of its module, or says nothing about it. */
const saysCreated = (record: Fields): boolean | undefined => {
  const said = [record, recordOf(record.module)].find(one => 'created' in one)
  return said && holds(said.created)
}

/** Some answers have their flags as texts. */
const holds = (flag: unknown): boolean => Boolean(flag) && flag !== '0'

/** True when the online store has been created. Pollers ask every few seconds. */
export function storefrontOnlineReady(): boolean {
  const said = saysCreated(storedProvisioning())
  if (said !== undefined) return said
  const config = knownStoreConfig()
  const [provisionedAt, address] = [
    textOf(config.provisioned_at) || textOf(config.provisionedAt),
    textOf(config.slug) || textOf(config.public_url) || textOf(config.publicUrl),
  ]
  return holds(config.created) || provisionedAt !== '' || (isSet(config.enabled) && address !== '')
}

export function cachedStorefrontProvisioning(): StorefrontProvisioning {
  const stored = storedProvisioning()
  const config = knownStoreConfig()
  const created = storefrontOnlineReady()
  const enabled = holds('enabled' in stored ? stored.enabled : config.enabled)
  const vertical = activeBusinessProfile().key === 'delivery' ? 'delivery' : 'retail'
  const templates = isTemplateList(stored.templates)
    ? stored.templates
    : localStorefrontTemplates(vertical, businessModule())
  return {
    ...stored,
    ok: true,
    created,
    enabled,
    published: stored.published === true || enabled,
    canCreate: !created,
    ...waitingCreation(created),
    templates,
    selectedTemplateKey: textOf(stored.selectedTemplateKey) || textOf(templates[0]?.templateKey),
    offlineCapable: true,
    vertical,
    module: { ...recordOf(stored.module), vertical, moduleCode: `online_${vertical}` },
    draft: isRecord(stored.draft) ? stored.draft : config,
    config,
    publicStoreBaseUrl: publicStoreBaseUrl(),
  }
}

/** What the cloud answers to a program that asks for a store by itself: no fault of the owner's. */
const asksForTheButton = /crie a loja pelo bot[aã]o/i

function waitingCreation(created: boolean) {
  if (created) return { creationPending: false, creationError: '', pendingSlug: '', pendingTemplateKey: '' }
  const error = getSetting('storefront_pending_create_error')
  const asked = storedRecord(getSetting('storefront_pending_create_payload'))
  // What the program asks for by itself keeps nobody from asking for a store of their own.
  const creationPending = getSetting('storefront_pending_create') === '1' && asked.source !== 'entitlement_auto'
  return {
    creationPending,
    creationError: creationPending && asksForTheButton.test(error) ? '' : error,
    pendingSlug: textOf(asked.slug),
    pendingTemplateKey: textOf(asked.templateKey) || textOf(asked.template_key),
  }
}

/** Keeps what became known of the store. What was known already is not written again, so that an idle shop writes nothing. */
export function cacheStorefrontProvisioning(patch: Fields): StorefrontProvisioning {
  // The settings lie beside it, once.
  const { fetchedAt, config: _, ...before } = storedProvisioning()
  const { config: __, ...told } = withoutAnswerMarks(patch)
  const known = { ...before, ...told, created: saysCreated(patch) ?? storefrontOnlineReady() }
  if (JSON.stringify(known) !== JSON.stringify(before))
    setSetting('storefront_provisioning_cache', JSON.stringify({ ...known, fetchedAt: now() }))
  const { created } = known
  if (created) {
    if (storedRecord(getSetting('storefront_pending_create_payload')).unheard) publishAllProducts()
    setSettings({
      storefront_pending_create: '0',
      storefront_pending_create_payload: '',
      storefront_pending_create_error: '',
    })
  }

  const config = [patch.config, patch.draft].find(isRecord)
  if (config) keepStorefrontConfig({ ...withWaitingEdits({ ...knownStoreConfig(), ...config }), created })
  return cachedStorefrontProvisioning()
}

/** What was edited here and the cloud hasn't got yet is newer than its answer. */
export const withWaitingEdits = (config: Fields): Fields => ({
  ...config,
  ...withoutAnswerMarks(storedRecord(getSetting('storefront_pending_config'))),
})

export function keepStorefrontConfig(config: Fields): void {
  const kept = withoutAnswerMarks(config)
  if (JSON.stringify(kept) !== JSON.stringify(knownStoreConfig())) writeFastRemoteCache(storefrontConfig, kept)
}

const answerMarks = new Set([
  ...['ok', 'provisioning', 'businessProfile', 'operationSections'],
  ...['localFirst', 'refreshing', 'offline', 'queued', 'warning', 'pendingCreation', 'creationPending'],
  ...['reconciled', 'retryError', 'publicStoreBaseUrl'],
])

/** An answer to the page holds the whole record and says how it came about: stored with it, it would grow with each save. */
export const withoutAnswerMarks = (answer: Fields): Fields =>
  Object.fromEntries(Object.entries(answer).filter(([field]) => !answerMarks.has(field)))

/** Asks the cloud how the store stands; without a login, what is known here. */
export async function refreshStorefrontProvisioning({ timeout = 6500 } = {}): Promise<StorefrontProvisioning> {
  if (!getSetting('auth_token')) return cachedStorefrontProvisioning()
  const answer = await serverRequest('/api/storefront/provisioning', {
    timeout,
    retries: 0,
    cacheTtl: 0,
    routeMode: 'direct-only',
    priority: 'interactive',
  })
  return cacheStorefrontProvisioning(confirmed(answer))
}

/** The record, or why there is no store yet. */
export function requireStorefrontCreated(): StorefrontProvisioning {
  const provisioning = cachedStorefrontProvisioning()
  if (provisioning.created) return provisioning
  throw new Error(
    provisioning.creationPending
      ? 'A criação da loja está aguardando conexão com a internet.'
      : 'Clique em Criar loja online no PDV antes de usar este recurso.',
  )
}
