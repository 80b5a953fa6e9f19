/*
 * Checks links and asks the cloud for the shop's store. A request is stored locally first and then
 * sent in turn with the other pending storefront work, so a broken line only delays it: a later
 * pass or retryCreate sends it again. Once the store exists, the first publishing of the goods
 * starts in the background and the caller gets the provisioning record without waiting for it. The
 * link check is advice for the page; creation doesn't rely on it.
 */
import { type Fields, textOf } from '../../common/fields'
import { now } from '../frame/clock'
import { failureCode, messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import { isAnswered, isRefused, mayHaveArrived } from '../server/outcome'
import { serverRequest } from '../server/request'
import { syncStorefront } from './catalog/publish'
import { askForStore, creationWaits, sendCreation } from './creation'
import { validateStorefrontSlug } from './link'
import { flushStorefrontPending, inTurn } from './pending'
import { cachedStorefrontProvisioning } from './provisioning'
import type { NewStore, SlugAnswer, StoreCreation, StoreRetry } from './types'

/** Whether a link is still free, while one types. */
export async function checkSlug({ slug: typed }: { slug: string }): Promise<SlugAnswer> {
  const slug = validateStorefrontSlug(typed)
  const { created, slug: own, config } = cachedStorefrontProvisioning()
  // To the cloud it is taken: by this very store.
  if (created && [own, config.slug].includes(slug))
    return { ok: true, slug, available: true, message: 'Este é o endereço da sua loja.' }
  const unknown = { ok: true, slug, available: null, offline: true }
  if (!getSetting('auth_token'))
    return { ...unknown, message: 'A disponibilidade será confirmada quando a internet voltar.' }
  try {
    const answer = await serverRequest(`/api/storefront/slug-availability?slug=${encodeURIComponent(slug)}`, {
      ...{ timeout: 3500, retries: 0, cacheTtl: 0, routeMode: 'direct-only', priority: 'interactive' },
    })
    setSetting('storefront_last_online_at', now())
    // Anything but a clear yes or no counts as unknown, so an odd answer never shows a link as
    // taken.
    const available = typeof answer.available === 'boolean' ? answer.available : null
    return { ...answer, available, slug: textOf(answer.slug) || slug, message: textOf(answer.message) }
  } catch (error) {
    // An answer that can't be read says no more than none.
    if (failureCode(error) === 'ACCOUNT_SWITCHED' || (isAnswered(error) && !mayHaveArrived(error))) throw error
    return {
      ...unknown,
      message: 'A conexão oscilou. O link será confirmado automaticamente antes da criação.',
      warning: messageOf(error),
    }
  }
}

const isUnheard = (error: unknown) => ['SERVER_TIMEOUT', 'SERVER_NETWORK_ERROR'].includes(failureCode(error))

/** The request is kept before anybody is asked, so that a store which was asked for once comes, and comes once. */
export async function createStore(asked: NewStore & Fields): Promise<StoreCreation> {
  // The link and the template are checked before askForStore, so that bad input leaves no request
  // waiting.
  const slug = validateStorefrontSlug(asked.slug)
  const templateKey = textOf(asked.templateKey) || textOf(asked.template_key)
  if (!templateKey) throw new Error('Selecione o modelo da loja antes de criar.')
  const { vertical } = cachedStorefrontProvisioning()
  const waits = askForStore({ vertical, source: 'pdv', slug, templateKey, resetVisual: asked.resetVisual === true })
  try {
    // Asked again when the turn comes: a pass ahead of this one may have sent the request already,
    // and sending it twice would get the shop's own link refused as taken.
    const { reconciled } = await inTurn(async () => (waits() ? sendCreation(10_000) : { reconciled: false }))
    const provisioning = cachedStorefrontProvisioning()
    // A pass that was under way has sent it, and was refused.
    if (!provisioning.created) throw new Error(provisioning.creationError || 'Não foi possível criar a loja.')
    publishFirstCatalog()
    return { ...provisioning, queued: false, ...(reconciled && { reconciled }) }
  } catch (error) {
    // Only a request that still waits may be reported as queued. A taken link is refused and
    // thrown; a cut line leaves the request in place and gives queued: true.
    if (failureCode(error) === 'ACCOUNT_SWITCHED' || isRefused(error) || !creationWaits()) throw error
    appendRuntimeLog(`Criação da loja aguardando internet: ${messageOf(error)}`)
    // Here offline is true only for a timeout or a network error; another failure can leave the
    // request queued with offline false.
    return {
      ...cachedStorefrontProvisioning(),
      queued: true,
      offline: isUnheard(error),
      warning:
        'Solicitação protegida e endereço bloqueado. O PDV tentará novamente automaticamente em poucos segundos.',
    }
  }
}

export async function retryCreate(): Promise<StoreRetry> {
  if (!creationWaits()) return cachedStorefrontProvisioning()
  try {
    await flushStorefrontPending()
  } catch (error) {
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    // What failed may have been something else that waited.
    if (creationWaits())
      return { ...cachedStorefrontProvisioning(), retryError: messageOf(error), offline: isUnheard(error) }
  }
  // Reached also when the request was refused during the pass: then created is false, and the
  // record tells the page why.
  const provisioning = cachedStorefrontProvisioning()
  if (provisioning.created) publishFirstCatalog()
  return provisioning
}

/** Photos follow with the next publishing: a new store shows its goods at once. */
function publishFirstCatalog(): void {
  // Taken before the publishing starts, to compare when it ends: after a change of company, the
  // page must not hear of the former one's goods.
  const company = tenantRequestContext()
  // Not awaited, so a failure here is only logged and can't turn a created store into an error. If
  // a publishing that wants photos is already next in line, this joins it and the photos stay
  // included.
  syncStorefront({ includeImages: false }).then(
    result => {
      if (!tenantContextChanged(company)) push('storefront:catalog-synced', { ...result, at: now() })
    },
    error => appendRuntimeLog(`Catálogo inicial aguardando sincronização: ${messageOf(error)}`),
  )
}
