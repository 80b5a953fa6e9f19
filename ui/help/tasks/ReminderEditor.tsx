/*
 * The dialog in which a reminder is written or changed. The stored row is turned once into plain
 * form values, each field merges its own change into them, and submitting joins day and time again
 * and hands everything to save. The dialog closes only when save answers true; after a failure it
 * stays open with what was typed and shows the message of that failure.
 */
import { useState } from 'react'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { DateInput } from '../../shell/kit/fields/DateInput'
import { Field } from '../../shell/kit/fields/Field'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Notice } from '../../shell/kit/notices/Notice'
import { localIsoDate } from '../../shell/words/dates'
import { onShopClock } from '../../shell/words/shop-clock'
import type { Reminders } from './use-reminders'
import { type Reminder, repetitions, taskScreens } from './words'

/**
 * Empty values for a new reminder, otherwise those of the row. An empty repeat rule becomes 'none'
 * and an empty route '/', so both choice fields start with a value that is among their choices.
 */
function formOf(reminder: Reminder | undefined) {
  // The moment is moved to the shop's clock before day and time are read from it, since the
  // computer may be set to another zone. toTimeString gives text such as '14:30:00 GMT-0300', of
  // which the first five characters, '14:30', are kept.
  const due = reminder && onShopClock(reminder.due_at)
  return {
    title: reminder?.title ?? '',
    description: reminder?.description ?? '',
    day: due ? localIsoDate(due) : '',
    time: due ? due.toTimeString().slice(0, 5) : '',
    repeatRule: reminder?.repeat_rule || 'none',
    route: reminder?.route || '/',
  }
}

/** A new task, or one that is put right. */
export function ReminderEditor({
  reminder,
  of: { busy, failure, save },
  onClose,
}: {
  reminder: Reminder | undefined
  of: Reminders
  onClose(): void
}) {
  // The row is read only at the first drawing, so a list that is read again meanwhile does not
  // overwrite what is being typed. Day and time are taken out so that the rest can be spread into
  // save as it is; they travel as one dueAt, '2030-05-04' and '14:30' becoming '2030-05-04T14:30'
  // with no zone in it.
  const [{ day, time, ...form }, setForm] = useState(() => formOf(reminder))
  // Merges into the latest state and not into the one last drawn, so two changes in quick
  // succession both count.
  const edit = (change: Partial<ReturnType<typeof formOf>>) => setForm(before => ({ ...before, ...change }))
  // Another version, or the program itself, may have named another screen.
  const screens = taskScreens.some(([route]) => route === form.route)
    ? taskScreens
    : [...taskScreens, [form.route, form.route] as const]
  return (
    <Dialog
      wide
      keepsTyped
      title={`${reminder ? 'Editar' : 'Criar'} lembrete`}
      busy={busy === 'save'}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={async () => {
        // What the shop's clock is to show, wherever this computer believes to be.
        if (await save({ id: reminder?.id ?? null, ...form, dueAt: `${day}T${time}` })) onClose()
      }}
      actions={
        <DialogActions busy={busy === 'save' && 'Salvando…'} onCancel={onClose}>
          Salvar lembrete
        </DialogActions>
      }
    >
      {failure.of === 'save' && <Notice type="error">{failure.message}</Notice>}
      <div className="fields task-form">
        <Field label="Título" full>
          <input
            className="input"
            required
            autoFocus
            value={form.title}
            onChange={({ target }) => edit({ title: target.value })}
          />
        </Field>
        <Field label="Data e horário">
          <span className="task-moment">
            <DateInput className="input" required value={day} onDate={day => edit({ day })} />
            <ClockInput aria-label="Horário" value={time} onChange={time => edit({ time })} />
          </span>
        </Field>
        <ChoiceField
          label="Repetição"
          value={form.repeatRule}
          choices={repetitions}
          onChange={repeatRule => edit({ repeatRule })}
        />
        <ChoiceField label="Abrir tela" value={form.route} choices={screens} onChange={route => edit({ route })} />
        <Field label="Descrição" full>
          <textarea
            className="input"
            rows={4}
            value={form.description}
            onChange={({ target }) => edit({ description: target.value })}
          />
        </Field>
      </div>
    </Dialog>
  )
}
