/*
 * Synchronizes and then compares counts, for up to four rounds, until the catalog is whole. A
 * terminal measures itself against the number stored in its settings, a Host against its own count
 * of shared products. A round that falls short sets a flag for the next one; after the last round
 * an error carries the counts and the latest failure noted.
 */
import { deviceRoleState } from '../../../../computer/role'
import { messageOf } from '../../../../frame/failure'
import { getSetting, setSetting } from '../../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../frame/tenant-context'
import { emitPinLoginSyncState } from '../../../cycle/login-state'
import { sharedCatalogDeferredActiveCount } from '../../download/conflicts'
import { sharedCatalogPreflight } from '../preflight'
import { percentOf } from '../push-all'
import { sharedProductCount } from '../stats'
import { syncSharedCatalog } from '../sync'
import { replicaCompleted } from './finalize'

/**
 * Stands for success only, as an incomplete catalog is thrown. Where there is nothing to wait for,
 * empty is set and the optional counts are left out.
 */
export type WholeCatalog = {
  ok: true
  expected: number
  remote: number
  local: number
  cloudBoundActive?: number
  attempt?: number
  empty?: true
}

const attempts = 4

/**
 * Until a computer's first exchange is complete: a terminal has every product of the Host, and the cloud every product of
 * a Host. Nobody sells from half a catalog.
 */
export async function ensureExactCatalogReadyForPin(): Promise<WholeCatalog> {
  const context = tenantRequestContext()
  const isTerminal = deviceRoleState().role === 'terminal'
  // A function, because a synchronization can change the number. A setting that is missing,
  // negative or not a number gives 0, which ends the wait at once.
  const wanted = () =>
    isTerminal ? Math.max(0, Number(getSetting('host_master_expected_product_count')) || 0) : sharedProductCount()
  let detail = ''
  let had = 0
  for (let attempt = 1; attempt <= attempts; attempt++) {
    const nothing = { ok: true, expected: 0, remote: 0, local: 0, empty: true } as const
    if (!wanted()) return nothing
    const synced = await syncSharedCatalog()
    assertTenantRequestContext(context)
    // A company that shares no catalog has none to wait for.
    if (synced.reason === 'disabled') return nothing
    // A failed synchronization does not end the round: the counts below decide, and the text is
    // kept for the final error.
    if (!synced.ok) detail = synced.error || 'Falha ao copiar o catálogo.'
    // Before the last round a failure is only noted and the next round begins; in the last one it
    // is thrown as it is.
    const seen = await sharedCatalogPreflight().catch(error => {
      assertTenantRequestContext(context)
      if (attempt === attempts) throw error
      detail = messageOf(error)
    })
    if (!seen) continue

    const expected = wanted()
    const remote = seen.remote.active
    const { active, cloudBoundActive } = seen.local
    const held = isTerminal ? sharedCatalogDeferredActiveCount() : 0
    had = isTerminal ? cloudBoundActive : remote
    // Products that wait for another code count as received on a terminal. With 100 expected and
    // 100 in the cloud, 97 active, 97 bound to the cloud and 3 held are whole; with 96 bound they
    // are not. For a Host the cloud's count alone decides.
    const whole =
      remote === expected && (!isTerminal || (active + held === expected && cloudBoundActive + held === expected))
    const shown = Math.min(expected, had)
    emitPinLoginSyncState({
      status: 'syncing',
      message: isTerminal
        ? `Conferindo copia do Host: ${had} de ${expected} produtos...`
        : `Confirmando envio do Host: ${had} de ${expected} produtos...`,
      progress: {
        stage: isTerminal ? 'products_download' : 'products_upload',
        current: shown,
        total: expected,
        percent: percentOf(shown, expected),
      },
    })
    if (whole) {
      if (!isTerminal) replicaCompleted()
      return { ok: true, expected, remote, local: active, cloudBoundActive, attempt }
    }
    // A terminal sets its flag only when the cloud already has the expected number, because then
    // the difference lies in what is here.
    if (!isTerminal) setSetting('host_catalog_exact_sync_active', '1')
    else if (remote === expected) setSetting('catalog_force_reconcile', '1')
  }
  const expected = wanted()
  const why = detail && ` Detalhe: ${detail}`
  throw new Error(
    isTerminal
      ? `A copia do Host ainda nao terminou: ${had} de ${expected} produtos recebidos. O caixa tentara novamente automaticamente.${why}`
      : `O Host ainda nao confirmou todos os produtos no Cloud: ${getSetting('catalog_remote_active_count')} de ${expected}. Os outros caixas permanecem protegidos contra copia incompleta.${why}`,
  )
}
