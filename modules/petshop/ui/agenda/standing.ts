import { onShopClock } from '../../../../ui/shell/words/shop-clock'
import { petStatusLabel } from '../../common/status-labels'
import type { AppointmentRow, AppointmentStatus, StayStatus } from '../../main/records'

type Booked = Pick<AppointmentRow, 'status' | 'starts_at' | 'checked_in_at'>

const minuteMs = 60_000

/** "25 min", "3 h", "2 dias". */
function spanText(ms: number): string {
  const minutes = Math.floor(ms / minuteMs)
  if (minutes < 60) return `${minutes} min`
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return `${hours} h`
  const days = Math.floor(hours / 24)
  return days === 1 ? '1 dia' : `${days} dias`
}

/** For how long somebody stands at the counter, or how long ago an hour passed at which nobody came. Below 1 for neither. */
function waitOf({ status, starts_at, checked_in_at }: Booked, now: number): number {
  if (status === 'checked_in') return Math.max(minuteMs, now - Date.parse(checked_in_at || '') || 0)
  const isDue = status === 'scheduled' || status === 'confirmed'
  // The agenda is written on the shop's clock.
  return isDue ? onShopClock(new Date(now)).getTime() - onShopClock(starts_at).getTime() : 0
}

/** How an appointment stands. Only who is late and who waits is coloured. */
export function standingOf(booked: Booked, now: number): { text: string; type?: 'error' | 'warning' } {
  const wait = waitOf(booked, now)
  if (wait < minuteMs) return { text: petStatusLabel(booked.status) }
  return booked.status === 'checked_in'
    ? { text: `Espera há ${spanText(wait)}`, type: 'warning' }
    : { text: `Atrasado ${spanText(wait)}`, type: 'error' }
}

export const isOver = (status: string): boolean => ['completed', 'cancelled', 'no_show', 'checked_out'].includes(status)

/** Whom to look at first: who has waited longest at the counter. */
export const firstToServe = <Row extends Booked & { id: number }>(rows: readonly Row[], now: number): Row | undefined =>
  rows.filter(({ status }) => status === 'checked_in').sort((one, other) => waitOf(other, now) - waitOf(one, now))[0]

export type Step<Status> = { words: string; to: Status }

const receive = { words: 'Recepcionar', to: 'checked_in' } as const

/** The one next step of an appointment. */
export const appointmentSteps: Readonly<Partial<Record<AppointmentStatus, Step<AppointmentStatus>>>> = {
  scheduled: receive,
  confirmed: receive,
  checked_in: { words: 'Iniciar', to: 'in_service' },
  in_service: { words: 'Concluir', to: 'completed' },
  pickup_ready: { words: 'Concluir', to: 'completed' },
}

export const stayKind = (type: string): string => ({ daycare: 'Creche', hotel: 'Hotel' })[type] ?? 'Observação'

export const staySteps: Readonly<Partial<Record<StayStatus, Step<StayStatus>>>> = {
  reserved: receive,
  checked_in: { words: 'Pronto para retirada', to: 'pickup_ready' },
  in_stay: { words: 'Pronto para retirada', to: 'pickup_ready' },
  pickup_ready: { words: 'Finalizar', to: 'checked_out' },
}
