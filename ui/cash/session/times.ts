import { onShopClock } from '../../shell/words/shop-clock'

const shortMoment = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
})

/** "14/03/2026, 06:58" */
export function formatDateTimeShort(moment: unknown): string {
  const date = moment ? onShopClock(moment as string) : null
  return date && !Number.isNaN(date.getTime()) ? shortMoment.format(date) : '—'
}

/** "7h 38min": how long a cash session has been open. */
export function formatSessionElapsed(start: unknown, end: unknown = new Date()): string {
  const [from, to] = [start, end].map(moment => (moment ? new Date(moment as string).getTime() : Number.NaN))
  const minutes = Math.floor((to! - from!) / 60_000)
  if (!(to! >= from!)) return '—'
  const days = Math.floor(minutes / 1440)
  const hours = Math.floor((minutes % 1440) / 60)
  const rest = `${minutes % 60}min`
  if (days) return `${days}d ${hours}h ${rest}`
  return hours ? `${hours}h ${rest}` : rest
}
