/*
 * The reminders screen: list and counts on one side, the chosen reminder on the other, and one
 * main key in the corner. A single useReminders call feeds the table, the aside and the editor, so
 * a change made in one shows in the others. Choosing a row decides what the aside shows and what
 * the corner key does. On a managed terminal nothing can be edited, completed or created, and the
 * corner leads to the till instead.
 */
import '../../../assets/styles/office.css'
import './tasks.css'
import { Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Check } from '../../shell/kit/choices/Check'
import { Head } from '../../shell/kit/figures/Head'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { Notice } from '../../shell/kit/notices/Notice'
import { OpenTill } from '../../shell/layout/OpenTill'
import { useShell } from '../../shell/layout/shell'
import { useNow } from '../../shell/use-now'
import { formatDateTimeShort } from '../../shell/words/dates'
import { ChosenReminder } from './ChosenReminder'
import { ReminderEditor } from './ReminderEditor'
import { ReminderTable } from './ReminderTable'
import { useReminders } from './use-reminders'
import { isDone, isLate, keptByHost, type Reminder } from './words'

/** What the shop has to think of, and when. */
export function RemindersScreen() {
  const { managedTerminal } = useShell('managedTerminal')
  // Passed on whole to the children. A second call of the hook in one of them would have its own
  // choice, page and last answer, and the two would drift apart.
  const tasks = useReminders()
  const { found, chosen, paging, busy } = tasks
  // Three cases: undefined keeps the editor closed, an empty object opens it blank, and one with a
  // reminder opens it filled. A bare Reminder or undefined could not tell closed from new.
  const [editing, setEditing] = useState<{ reminder?: Reminder }>()
  // Shared by the two forms of the corner key, of which one at most is drawn. On a managed
  // terminal neither is, and this stays null.
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    next: corner,
    turn: { page: paging.page, pages: paging.pages, go: paging.onPage },
    onClear: tasks.leave,
  })
  // One clock for the table's marks and the late count in the footer, so the two agree with each
  // other.
  const now = useNow(30_000)
  // Counted over all rows that were read, not only the page on show: 45 rows with 5 done give 40
  // open while the table shows 20. Before the first answer it is undefined, and the footer shows a
  // dash instead of a zero.
  const open = tasks.rows?.filter(reminder => !isDone(reminder))
  const startNew = () => setEditing({})
  // Left undefined, not made a function that does nothing: the aside takes its absence as the sign
  // to hide its keys and explain why.
  const edit = managedTerminal ? undefined : (reminder: Reminder) => setEditing({ reminder })

  // If the first reading fails, the error takes the table's place. Once there are rows they stay,
  // and a later failure is only a notice above them. The button for a new reminder stands in the
  // header only while one is chosen, because the corner key then completes that one; with none
  // chosen the corner itself creates.
  return (
    <main className="split office tasks-screen">
      <div className="work listing">
        <header className="tools">
          <Head above="AGENDA DO COMÉRCIO" title="Lembretes com data e horário" />
          <Check checked={tasks.withDone} onChange={tasks.showDone}>
            Mostrar concluídos
          </Check>
          {chosen && !managedTerminal && (
            <Button icon={Plus} aria-label="Novo lembrete" onClick={startNew}>
              <span data-extra>Novo lembrete</span>
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={found.busy} onClick={found.reload} />
        </header>
        {tasks.rows && <Notice of={found} />}
        {!tasks.rows && found.error ? (
          <RequestFailed error={found.error} onRetry={found.reload} />
        ) : (
          <ReminderTable of={tasks} now={now} onEdit={edit} />
        )}
        <footer className="foot">
          <dl>
            <div>
              <dt>Abertos</dt>
              <dd>{open?.length ?? '—'}</dd>
            </div>
            <div>
              <dt>Atrasados</dt>
              <dd>{open?.filter(reminder => isLate(reminder, now)).length ?? '—'}</dd>
            </div>
          </dl>
          {paging.pages > 1 && <Pagination {...paging} loading={found.busy} />}
        </footer>
      </div>
      {chosen ? (
        <ChosenReminder reminder={chosen} of={tasks} onEdit={edit && (() => edit(chosen))} />
      ) : (
        <section className="aside" aria-label="Lembrete escolhido">
          <div className="empty">
            <p className="quiet">Contas, pedidos, fornecedores, cobranças, validade e tarefas importantes.</p>
            {managedTerminal && <p className="quiet">{keptByHost}</p>}
          </div>
        </section>
      )}
      {managedTerminal ? (
        <OpenTill />
      ) : chosen ? (
        // Whoever presses twice has done one task: the next one waits until it is chosen.
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          busy={busy === 'complete'}
          disabled={!!busy || isDone(chosen)}
          hint={
            isDone(chosen)
              ? `Concluído em ${formatDateTimeShort(chosen.completed_at)}`
              : chosen.repeat_rule !== 'none' && 'o próximo é criado em seguida'
          }
          onClick={() => tasks.complete(chosen)}
        >
          Concluir
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" hint="tarefa, data e horário" onClick={startNew}>
          Novo lembrete
        </NextStep>
      )}
      {editing && <ReminderEditor reminder={editing.reminder} of={tasks} onClose={() => setEditing(undefined)} />}
    </main>
  )
}
