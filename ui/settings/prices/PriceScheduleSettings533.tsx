/*
 * Edits the price increase by hour as a draft laid over the stored schedule. The stored answer
 * supplies the schedule, the right to edit and what applies at this moment; it is asked for again
 * each minute and when a push announces changed settings. The first edit copies the schedule into
 * the draft, which then covers the stored one until it is saved or discarded. The fields are drawn
 * in place, while the state line and the two buttons go through a portal into the foot element
 * that the caller hands in, and are left out while that is null.
 */
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import type { PriceSchedule } from '../../../common/pricing/schedule'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Check } from '../../shell/kit/choices/Check'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { leadToNextField } from '../../shell/kit/fields/next-field'
import { Tag } from '../../shell/kit/figures/Tag'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useAction, useRequest } from '../../shell/request'

/**
 * The position is the day's number in schedule.days: 0 is Sunday and 6 is Saturday. Reordering the
 * names would tie them to other days.
 */
const weekdays = ['Dom', 'Seg', 'Ter', 'Qua', 'Qui', 'Sex', 'Sáb']

/** Dearer hours: from when to when, on which days, and by how much. Its next step stands in the foot of the screen. */
export function PriceScheduleSettings533({ foot }: { foot: HTMLElement | null }) {
  const stored = useRequest('pricing:schedule:get')
  // Null means that nothing is unsaved: the save button is off and the title is not marked as
  // changed. The percent field reports a change only when the number differs from the one shown,
  // so an equal value creates no draft.
  const [draft, setDraft] = useState<PriceSchedule | null>(null)
  const { reload } = stored
  // Dropping the draft lets the stored schedule show through again, and the reload fetches what
  // was saved. This callback is the success path; the outcome of the action itself is shown by the
  // Notice further down.
  const save = useAction('pricing:schedule:save', () => {
    setDraft(null)
    reload()
    notify('Preço por horário salvo.')
  })
  usePush('settings:host-managed-changed', reload)
  // What holds now changes with the clock.
  useEffect(() => {
    // A reload replaces the stored answer and leaves the draft alone, so the tag with the current
    // increase stays fresh without wiping what is being typed.
    const timer = setInterval(reload, 60_000)
    return () => clearInterval(timer)
  }, [reload])

  // The draft wins over the stored schedule. Everything below, saving included, reads this one
  // value.
  const schedule = draft ?? stored.data?.config
  // Even with a draft the stored answer is needed, because the edit right, the current percent and
  // the time zone come from it. The error is looked at only when there is nothing to show.
  if (!schedule || !stored.data) {
    return stored.error ? <RequestFailed error={stored.error} onRetry={reload} /> : <Loading />
  }
  const { canEdit, activeNow, percentNow, timezone } = stored.data
  // The revision stays the one that the first change was made from: a faster window is noticed.
  const change = (part: Partial<PriceSchedule>) => setDraft({ ...schedule, ...part })
  // Taken from the schedule on screen, so toggling several days in turn builds on the draft.
  const days = new Set(schedule.days)
  // A day stays when it was chosen and is not the toggled one, or joins when it was not chosen and
  // is. With days 1 and 2, toggling 2 leaves [1], and toggling 0 gives [0, 1, 2]. Filtering the
  // fixed list keeps the result sorted and without duplicates.
  const toggle = (day: number) => change({ days: [0, 1, 2, 3, 4, 5, 6].filter(one => days.has(one) !== (one === day)) })

  return (
    <>
      <fieldset className="settings" disabled={!canEdit} onKeyDown={leadToNextField}>
        <Setting
          wide
          title="Aumentar os preços neste horário"
          hint={`Horário da empresa (${timezone}). Fora dele, os produtos voltam ao preço normal.`}
          changed={draft !== null}
        >
          <OnOff on={schedule.enabled} onChange={enabled => change({ enabled })}>
            <Tag type={activeNow ? 'warning' : undefined}>
              {activeNow ? `AGORA +${percentNow.toLocaleString('pt-BR')}%` : 'AGORA PREÇO NORMAL'}
            </Tag>
          </OnOff>
        </Setting>
        <Setting wide title="Aumento (%)" hint="O preço aumentado termina sempre em 50 centavos ou em um real inteiro.">
          <NumberInput
            ariaLabel="Aumento (%)"
            value={schedule.percent}
            decimals={2}
            max={1000}
            onValueChange={percent => percent !== schedule.percent && change({ percent })}
          />
        </Setting>
        <Setting title="Início">
          <ClockInput value={schedule.start} onChange={start => change({ start })} />
        </Setting>
        <Setting title="Fim" hint={schedule.end < schedule.start ? 'No dia seguinte.' : undefined}>
          <ClockInput value={schedule.end} onChange={end => change({ end })} />
        </Setting>
        <div className="setting wide">
          <span className="two">
            Dias da semana
            <small>Depois da meia-noite ainda vale o dia em que o horário começou.</small>
          </span>
          <span className="weekdays">
            {weekdays.map((name, day) => (
              <Check key={name} checked={days.has(day)} onChange={() => toggle(day)}>
                {name}
              </Check>
            ))}
          </span>
        </div>
      </fieldset>
      <Notice of={save} />
      {foot &&
        createPortal(
          <>
            <p className="two">
              <strong>{draft ? 'Preço por horário ainda não salvo' : 'Preço por horário em dia'}</strong>
              <small className="quiet">Vale em todos os caixas assim que for salvo.</small>
            </p>
            <Button
              disabled={save.busy}
              onClick={() => {
                // Without this the draft would go on covering whatever the reload brings.
                setDraft(null)
                reload()
              }}
            >
              Recarregar salvos
            </Button>
            <NextStep
              busy={save.busy && 'Salvando...'}
              disabled={!draft || !canEdit}
              onClick={() => save({ config: schedule })}
            >
              Salvar preço por horário
            </NextStep>
          </>,
          foot,
        )}
    </>
  )
}
