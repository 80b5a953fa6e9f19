import type { TutorialItem } from './media'

type Live = Pick<TutorialItem, 'liveEnabled' | 'liveStartsAt' | 'liveStatus' | 'liveTimezone'>

export type TutorialLiveState = {
  status: 'invalid' | TutorialItem['liveStatus']
  label: string
  canJoin: boolean
  canWatch: boolean
  /** Seconds until it begins. */
  remaining: number
}

/** How a live session stands at a moment; undefined for what is none. */
export function tutorialLiveState({ liveEnabled, liveStartsAt, liveStatus }: Live, now: number) {
  if (!liveEnabled) return undefined
  const start = Date.parse(liveStartsAt)
  const remaining = Number.isNaN(start) ? 0 : Math.max(0, Math.ceil((start - now) / 1000))
  const is = (status: TutorialLiveState['status'], label: string, canJoin: boolean, canWatch: boolean) =>
    ({ status, label, canJoin, canWatch, remaining }) satisfies TutorialLiveState
  if (Number.isNaN(start)) return is('invalid', 'Horário indisponível', false, false)
  if (liveStatus === 'live') return is('live', 'Ao vivo', true, true)
  if (liveStatus === 'ended') return is('ended', 'Live encerrada', false, true)
  if (liveStatus === 'cancelled') return is('cancelled', 'Live cancelada', false, false)
  return is('scheduled', remaining ? 'Live programada' : 'Horário previsto atingido', true, true)
}

/** As the clocks show it where the session is held. */
export function tutorialLiveStartText({ liveStartsAt, liveTimezone }: Live): string {
  const start = new Date(liveStartsAt)
  return Number.isNaN(start.getTime())
    ? 'Horário indisponível'
    : start.toLocaleString('pt-BR', { dateStyle: 'medium', timeStyle: 'short', timeZone: liveTimezone })
}

const splitCountdown = (seconds: number) => ({
  dias: Math.floor(seconds / 86_400),
  horas: Math.floor(seconds / 3600) % 24,
  min: Math.floor(seconds / 60) % 60,
  seg: seconds % 60,
})

/** Until it begins, with two figures each. */
export const countdown = (seconds: number): [figure: string, unit: string][] =>
  Object.entries(splitCountdown(seconds)).map(([unit, figure]) => [String(figure).padStart(2, '0'), unit])
