import { ShieldAlert } from 'lucide-react'
import { useState } from 'react'
import { type CleanupScope, cleanupPhrases } from '../../../common/company/cleanup'
import { digitsOf } from '../../../common/text'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../shell/kit/dialogs/SecureNote'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import { isCalendarDate } from '../../shell/words/dates'
import { type CleanupChoice, type noCounts, scopes } from './actions'

type Period = { startDate: string; endDate: string }

export function CleanupDialog({
  choice,
  counts,
  period,
  onPeriod,
  onClose,
  onDone,
}: {
  choice: CleanupChoice
  counts: typeof noCounts
  period: Period
  onPeriod(period: Period): void
  onClose(): void
  onDone(detail: string): void
}) {
  const { action, title, text } = choice
  const phrase = cleanupPhrases[action]
  const [chosen, setChosen] = useState<CleanupScope[]>(action === 'selected_data' ? ['products'] : [])
  const [pin, setPin] = useState('')
  const [confirmation, setConfirmation] = useState('')
  const [dates, setDates] = useState(period)
  const clean = useAction('data:cleanup-execute', ({ detail }) => onDone(detail))

  const byDate = action === 'sales_period' || chosen.includes('sales')
  const ready =
    (action !== 'selected_data' || chosen.length > 0) &&
    pin.length >= 4 &&
    confirmation.trim() === phrase &&
    (!byDate || (dates.startDate !== '' && dates.endDate !== ''))

  function changeDates(change: Partial<Period>) {
    const next = { ...dates, ...change }
    setDates(next)
    if (isCalendarDate(next.startDate) && isCalendarDate(next.endDate)) onPeriod(next)
  }

  return (
    <Dialog
      wide
      title={title}
      busy={clean.busy}
      onClose={onClose}
      onSubmit={() => ready && clean({ action, scopes: chosen, pin, confirmation, ...dates })}
      actions={
        <DialogActions
          danger
          busy={clean.busy && 'Criando restauração e apagando...'}
          disabled={!ready}
          onCancel={onClose}
        >
          Confirmar {title.toLowerCase()}
        </DialogActions>
      }
    >
      <header>
        <SecureNote danger icon={ShieldAlert} title="OPERAÇÃO PROTEGIDA">
          {text}
        </SecureNote>
      </header>
      {action === 'selected_data' && (
        <fieldset>
          <div className="head">
            <small>MARQUE O QUE SERÁ APAGADO</small>
            <Button look="ghost" onClick={() => setChosen(scopes.map(({ id }) => id))}>
              Selecionar tudo
            </Button>
          </div>
          {scopes.map(({ id, label, count }) => (
            <Check
              key={id}
              checked={chosen.includes(id)}
              onChange={on => setChosen(on ? [...chosen, id] : chosen.filter(other => other !== id))}
            >
              <span className="two">
                {label}
                <small className="quiet">{count(counts).toLocaleString('pt-BR')} registro(s)</small>
              </span>
            </Check>
          ))}
        </fieldset>
      )}
      <div className="fields">
        {byDate && (
          <>
            <Field label="Data inicial">
              <input
                className="input"
                type="date"
                value={dates.startDate}
                onChange={event => changeDates({ startDate: event.target.value })}
              />
            </Field>
            <Field label="Data final">
              <input
                className="input"
                type="date"
                value={dates.endDate}
                onChange={event => changeDates({ endDate: event.target.value })}
              />
            </Field>
            <p className="two wide" role="status">
              <small className="quiet">VENDAS ENCONTRADAS</small>
              <b>{counts.salesInPeriod.toLocaleString('pt-BR')}</b>
            </p>
          </>
        )}
        <Field label="PIN do proprietário ou administrador">
          <PinInput495
            autoComplete="off"
            maxLength={12}
            placeholder="Digite o PIN administrativo"
            value={pin}
            onChange={event => setPin(digitsOf(event.target.value))}
          />
        </Field>
        <Field label={`Confirmação: digite ${phrase}`}>
          <input
            className="input"
            autoComplete="off"
            placeholder={phrase}
            value={confirmation}
            onChange={event => setConfirmation(event.target.value.toLocaleUpperCase('pt-BR'))}
          />
        </Field>
      </div>
      <Notice of={clean} />
      <p className="caption quiet">
        <b>Nada será apagado sem a confirmação completa</b> Certificado, credenciais fiscais, empresa, plano e
        funcionários continuam protegidos. A restauração fica neste computador.
      </p>
    </Dialog>
  )
}
