/*
 * Loads in two stages: the stored snapshot is awaited alone, then set-up, status, queue and states
 * are asked side by side, with readiness following the set-up. Each answer goes to the listener of
 * its name, and a failed request becomes an error text, so one channel can't hold up the others.
 * Two variables span the calls: running lets overlapping loads share one promise, and disposed
 * silences what arrives late.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import type { ChannelName, PayloadOf } from '../../../../main/program/channels'
import type { Ask } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'

const answers = ['snapshot', 'config', 'status', 'queue', 'states', 'readiness'] as const
/**
 * The never parameter lets each listener declare the answer it expects; the shape is not checked
 * at run time.
 */
type CentreAnswers = { [Name in (typeof answers)[number]]?: (answer: never) => void } & {
  progress?(loading: boolean): void
  /** An empty text ends the last one. */
  error?(message: string): void
}

/**
 * Fills the fiscal centre: first with what this computer has stored, then with each live answer as it comes. It never
 * fails; what does not come is told, and what is in sight stays.
 */
export function loadFiscalCenter(ask: Ask, hear: CentreAnswers) {
  let running: Promise<void> | null = null
  let disposed = false
  const tell = (message: string) => disposed || hear.error?.(message)

  async function fetch<Channel extends ChannelName>(
    name: (typeof answers)[number],
    channel: Channel,
    payload?: PayloadOf<Channel>,
  ): Promise<unknown> {
    try {
      const answer = await ask(channel, payload)
      // The screen may have closed during the wait. The undefined also keeps readiness from being
      // asked.
      if (disposed) return undefined
      hear[name]?.(answer as never)
      if (name !== 'snapshot' && isRecord(answer) && (answer.offlineFallback || answer.warning))
        tell(textOf(answer.warning) || 'Consulta indisponível. Exibindo os dados salvos.')
      return answer
    } catch (failure) {
      tell(errorMessage(failure))
      return undefined
    }
  }

  async function configAndReadiness() {
    const answer = await fetch('config', 'fiscal:config:get')
    if (isRecord(answer) && !answer.offlineFallback && !disposed)
      await fetch('readiness', 'fiscal:readiness', (answer.config ?? answer) as Fields)
  }

  async function run() {
    hear.progress?.(true)
    tell('')
    await fetch('snapshot', 'fiscal:snapshot472')
    if (disposed) return
    await Promise.all([
      configAndReadiness(),
      fetch('status', 'fiscal:cloud-status'),
      fetch('queue', 'fiscal:queue', { limit: 200 }),
      fetch('states', 'fiscal:uf-catalog'),
    ])
    // Cleared before the end is told, so a load started by that listener begins anew instead of
    // joining the finished one.
    running = null
    if (!disposed) hear.progress?.(false)
  }

  return {
    load(): Promise<void> {
      running ??= run()
      return running
    },
    dispose(): void {
      disposed = true
    },
  }
}
