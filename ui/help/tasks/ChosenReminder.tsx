/*
 * Shows one reminder in full beside the list, with the keys for what can be done with it. The keys
 * are gathered in an array first and drawn only if there are some; a press comes back as an id,
 * which is looked up in the same array to run its action. Editing is left to the parent, while
 * removing goes straight to the shared reminders state.
 */
import { ArrowUpRight, Pencil, Trash2 } from 'lucide-react'
import { useNavigate } from 'react-router'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { Head } from '../../shell/kit/figures/Head'
import { useShell } from '../../shell/layout/shell'
import { formatDateTimeShort } from '../../shell/words/dates'
import type { Reminders } from './use-reminders'
import { keptByHost, type Reminder, repetitionText, taskScreens } from './words'

/** The task that was pressed in the list, whole. */
export function ChosenReminder({
  reminder,
  of: { busy, remove },
  onEdit,
}: {
  reminder: Reminder
  of: Reminders
  /** Missing where nothing can be changed. */
  onEdit?: (() => void) | undefined
}) {
  const { menu } = useShell('menu')
  const navigate = useNavigate()
  // Only the part before '?' is compared: '/produtos?x=1' finds '/produtos', yet the press still
  // goes to the whole route. A screen that this menu does not hold gets no key.
  const screen = menu.find(({ route }) => route === reminder.route?.split('?')[0])
  const keys: (KeyChoice & { press(): unknown })[] = []
  if (screen && reminder.route !== '/') {
    // The menu's names are longer than three keys have room for.
    const label = taskScreens.find(([route]) => route === screen.route)?.[1] ?? screen.label
    keys.push({ id: 'open', label, icon: ArrowUpRight, press: () => navigate(reminder.route!) })
  }
  // Without onEdit the remove key goes too, and both are locked while any change is running, not
  // only their own.
  if (onEdit)
    keys.push(
      { id: 'edit', label: 'Editar', icon: Pencil, disabled: !!busy, press: onEdit },
      { id: 'remove', label: 'Excluir', icon: Trash2, disabled: !!busy, press: () => remove(reminder) },
    )
  return (
    <section className="aside" aria-label="Lembrete escolhido">
      <Head above={formatDateTimeShort(reminder.due_at)} title={reminder.title} below={repetitionText(reminder)} />
      <p className="task-words">{reminder.description || 'Sem observação'}</p>
      {!onEdit && <p className="quiet">{keptByHost}</p>}
      {keys.length > 0 && (
        <Keys
          label="O que fazer com o lembrete"
          keys={keys}
          onPress={pressed => keys.find(({ id }) => id === pressed)?.press()}
        />
      )}
    </section>
  )
}
