/*
 * Serves the settings page from what is stored here and lets the cloud catch up. A read answers at
 * once and starts a refresh; a save first records the edit as waiting, then tries to send it
 * through the flush that all storefront work shares. Whatever the outcome, the answer is built by
 * shown() from the local record. Applying a template and opening the public page need a store that
 * exists, and both refresh the settings afterwards.
 */
import { type Fields, textOf } from '../../../common/fields'
import { isRecord, storedRecord } from '../../../common/json'
import { safeHttpUrl } from '../../../common/web-address'
import { activeBusinessProfile } from '../../business/profile'
import { storefrontConfigFor } from '../../business/storefront-config'
import { keepWaiting, sendNow, waits } from '../../delivery/waiting'
import { refreshFastRemote } from '../../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import { flushStorefrontPending } from '../pending'
import {
  cachedStorefrontProvisioning,
  keepStorefrontConfig,
  knownStoreConfig,
  publicStoreBaseUrl,
  requireStorefrontCreated,
  storefrontConfig,
} from '../provisioning'
import type { SavedStoreConfig, StoreConfig, StoreConfigAnswer } from '../types'
import { askForConfig, configChange, editsOf, storeConfigAfter } from './config-change'

/** Edits that wait here stay, whatever the cloud still has. */
const refreshStoreConfig = () => void refreshFastRemote(storefrontConfig, askForConfig, storeConfigAfter)

/**
 * The order of the spreads decides: enabled from the provisioning, as 1 or 0, only fills in where
 * the settings have none, while created, creationPending and queued replace any stored value.
 */
function shown() {
  const { created, creationPending, enabled } = cachedStorefrontProvisioning()
  const businessProfile = activeBusinessProfile()
  return {
    ...{ enabled: Number(enabled), ...knownStoreConfig() },
    ...{ created, creationPending, queued: waits(configChange) },
    ...{ businessProfile, operationSections: businessProfile.online_sections },
  }
}

/**
 * Without a store nothing is asked of the cloud, and refreshing is false.
 */
export function readStoreConfig(): StoreConfigAnswer {
  const provisioning = cachedStorefrontProvisioning()
  if (provisioning.created) refreshStoreConfig()
  return { ...shown(), localFirst: true, refreshing: provisioning.created, provisioning }
}

/** Takes the settings that were edited, and leaves all others as they are in the cloud. */
export async function saveStoreConfig(asked: StoreConfig): Promise<SavedStoreConfig> {
  if (!isRecord(asked)) throw new Error('A configuração não chegou completa. Nada foi alterado; tente de novo.')
  const edits = editsOf(asked)
  // The waiting edit and the settings on show are written in one transaction, so neither is kept
  // without the other.
  state.db
    .transaction(() => {
      // Earlier edits that still wait are merged in, not replaced: a waiting trade_name and a new
      // description both go, and for the same field the later value wins.
      const waiting: Fields = storedRecord(getSetting(configChange.setting))
      keepWaiting(configChange, { ...waiting, ...edits })
      keepStorefrontConfig(storefrontConfigFor({ ...knownStoreConfig(), ...edits }))
      setSetting('storefront_pending_sync', '1')
    })
    .immediate()
  const { warning, ...outcome } = await sendNow([configChange], flushStorefrontPending, message =>
    appendRuntimeLog(`Configuração da loja salva offline: ${message}`),
  ).catch(error => {
    // What was refused isn't shown as if it held.
    refreshStoreConfig()
    throw error
  })
  // Read only after the attempt to send, so that created, queued and the settings tell its result.
  const saved = shown()
  return {
    ...saved,
    ...outcome,
    ...(!saved.created && { pendingCreation: true }),
    ...(warning && { warning: 'Configuração salva no PDV e aguardando sincronização.' }),
  }
}

/** Copies a template's look into the store. */
export async function applyTemplate({ vertical = 'retail', resetVisual = false }: Fields): Promise<Fields> {
  requireStorefrontCreated()
  const answer = await serverRequest('/api/storefront/apply-template', {
    ...{ method: 'POST', body: { vertical, resetVisual }, timeout: 90_000 },
  })
  // The template changed the store in the cloud, so the copy here is out of date. The answer
  // doesn't wait for the new one.
  refreshStoreConfig()
  return answer
}

/** Opens the store as its customers see it. */
export async function openPublicStore(): Promise<{ ok: true; url: string; localFirst: true }> {
  const { slug, publicUrl, module } = requireStorefrontCreated()
  const config = knownStoreConfig()
  // The first slug that isn't empty wins: from the settings, then the provisioning, then its
  // module.
  const link = [config.slug, slug, module.slug].map(textOf).find(Boolean)
  const own = link && `${publicStoreBaseUrl()}/${encodeURIComponent(link)}`
  // Addresses that are already known go before the one built from the slug. Those that safeHttpUrl
  // turns down fall out, and with none left the owner is told to try later.
  const url = [config.public_url, config.publicUrl, publicUrl, own].map(safeHttpUrl).find(Boolean)
  if (!url) throw new Error('O endereço público ainda está sendo preparado. Sincronize novamente em alguns segundos.')
  await state.desktop.openAddress(url)
  refreshStoreConfig()
  return { ok: true, url, localFirst: true }
}
