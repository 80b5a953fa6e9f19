/*
 * Lists the reminders of the current page, with moment, repetition and an empty state. It keeps no
 * state of its own: the rows and the chosen one come from the shared reminders state, and the time
 * by which lateness is judged comes from the parent.
 */
import { AlarmClock } from 'lucide-react'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatDateTimeShort } from '../../shell/words/dates'
import type { Reminders } from './use-reminders'
import { isDone, isLate, type Reminder, repetitionText } from './words'

/**
 * A function because lateness depends on the time: with each new now the columns are made again
 * and a row can turn late while it is on show.
 */
const columnsAt = (now: number): Column<Reminder>[] => [
  {
    key: 'title',
    label: 'Lembrete',
    like: 'O que há para fazer',
    cell: reminder => (
      <span className="two">
        <span>{reminder.title}</span>
        <small className="quiet">{reminder.description || 'Sem observação'}</small>
      </span>
    ),
  },
  {
    key: 'due',
    label: 'Data e horário',
    like: '00/00/0000, 00:00',
    // A done reminder is never marked here, however old, since isLate leaves those out.
    cell: reminder => (
      <span className={isLate(reminder, now) ? 'loss' : undefined}>{formatDateTimeShort(reminder.due_at)}</span>
    ),
  },
  {
    key: 'repeats',
    label: 'Repetição',
    // Once done, the tag takes the place of the repetition.
    cell: reminder => (isDone(reminder) ? <Tag type="success">Concluído</Tag> : repetitionText(reminder)),
  },
]

export const ReminderTable = ({ of: { found, shown, chosen, choose }, now, onEdit }: Props) => (
  <div className="rows fixed" aria-busy={found.busy || undefined}>
    <Table
      columns={columnsAt(now)}
      rows={shown}
      rowKey={({ id }) => id}
      current={chosen?.id}
      onRest={choose}
      onOpen={onEdit}
      empty={
        <EmptyState
          icon={AlarmClock}
          title="Nenhum lembrete"
          text="Crie uma tarefa com data e horário para receber notificação."
        />
      }
    />
  </div>
)

type Props = {
  of: Reminders
  /**
   * Milliseconds since 1970, as isLate compares it with Date.parse.
   */
  now: number
  /** Missing where nothing can be changed. */
  onEdit?: ((reminder: Reminder) => void) | undefined
}
