import { todayLocal } from '../../../../ui/shell/words/dates'
import { nearDay } from './pet-words'

/** The day on which a dose is due; one that has passed says so. */
export const DueDay = ({ of: day }: { of: string }) =>
  day < todayLocal() ? <span className="petshop-late">venceu {nearDay(day)}</span> : nearDay(day)
