import { isHexColor, type TenantColors } from '../../../common/company/tenant-colors'
import { rebaseDraft } from '../words/settings'

export type AppearanceAnswer = {
  values: TenantColors
  branding: Record<string, unknown>
  customized: boolean
}

type Options = {
  invoke(channel: 'appearance:local:save', payload: object): Promise<AppearanceAnswer>
  /** Unless `latest`, colours were changed meanwhile: `draft()` has them over the answer. */
  onSaved(answer: AppearanceAnswer, latest: boolean, reset: boolean): void
  onError(error: unknown): void
  onBusy(busy: boolean): void
  /** How long a picker must rest before its colour is saved. */
  delay?: number
}

/**
 * Saves this register's colours while they are being chosen: one request at a time, only what changed, and only over
 * the colours that were there before, so that two windows never overwrite each other.
 */
export function createAppearanceSaver508({ invoke, onSaved, onError, onBusy, delay = 350 }: Options) {
  let baseline: TenantColors | undefined
  let draft: TenantColors | undefined
  let revision = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let pending: Promise<AppearanceAnswer | undefined> | undefined

  const isValid = (colors: TenantColors | undefined) => !!colors && Object.values(colors).every(isHexColor)

  function changes(): Partial<TenantColors> {
    const keys = Object.keys(draft ?? {}) as (keyof TenantColors)[]
    return Object.fromEntries(keys.filter(key => draft![key] !== baseline![key]).map(key => [key, draft![key]]))
  }

  async function send(reset: boolean): Promise<AppearanceAnswer | undefined> {
    const sent = revision
    const sentDraft = draft!
    const patch = changes()
    const expected = Object.fromEntries(Object.keys(patch).map(key => [key, baseline![key as keyof TenantColors]]))
    onBusy(true)
    try {
      const answer = await invoke('appearance:local:save', reset ? { reset: true } : { patch, expected })
      baseline = { ...answer.values }
      const latest = revision === sent
      // What another window changed meanwhile comes in; what was chosen here since stays.
      draft = latest ? { ...baseline } : rebaseDraft(draft!, sentDraft, baseline).draft
      onSaved(answer, latest, reset)
      return answer
    } catch (error) {
      onError(error)
      return undefined
    } finally {
      onBusy(false)
    }
  }

  async function flush(reset = false): Promise<AppearanceAnswer | undefined> {
    clearTimeout(timer)
    if (pending) {
      await pending
      return flush(reset)
    }
    if (!baseline || (!reset && (!isValid(draft) || Object.keys(changes()).length === 0))) return undefined
    const sent = revision
    pending = send(reset)
    const answer = await pending
    pending = undefined
    if (answer && revision !== sent) await flush()
    return answer
  }

  return {
    load(values: TenantColors): void {
      clearTimeout(timer)
      baseline = { ...values }
      draft = { ...values }
      revision++
    },
    draft: (): TenantColors | undefined => draft && { ...draft },
    /** A colour that is still being typed is no colour yet, and waits. */
    update(values: TenantColors): void {
      clearTimeout(timer)
      draft = { ...values }
      revision++
      if (isValid(draft)) timer = setTimeout(flush, delay)
    },
    flush,
    /** The editor closes: what was chosen is kept. */
    dispose: (): Promise<AppearanceAnswer | undefined> => flush(),
  }
}
