/*
 * Corrects or cancels one part that a guest has already paid, on the word of an owner or
 * administrator. Submitting checks the reason and the PIN on the spot, then sends both modes
 * through the same request, which answers with the table's new account and, beside it, what has to
 * be given back. That account is kept, the dialog closes and the other pages are told that the
 * tables changed. The dialog stands for as long as the partial state names a row to correct, so
 * closing it means clearing that entry.
 */
import { useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { giveBackText, nothingToGiveBack } from '../../../common/selling/money-back'
import { pos, usePos } from '../../pos/state'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { AmountInput } from '../../shell/kit/fields/AmountInput'
import { Field } from '../../shell/kit/fields/Field'
import { leadToNextField } from '../../shell/kit/fields/next-field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Notice } from '../../shell/kit/notices/Notice'
import { tellDone } from '../../shell/kit/notices/tell-done'
import { firePageEvent } from '../../shell/page-events'
import { keepAccount } from '../till/account'
import { partsToGiveBack } from './give-back'
import { type PaidPart, setPartial } from './state'

/**
 * The values double as the mode sent with the request. Without "as const" they would widen to
 * plain strings and no longer fit the state that the choice sets.
 */
const modes = [
  { value: 'edit', label: 'Corrigir' },
  { value: 'cancel', label: 'Cancelar parcial' },
] as const

/** What a guest paid was typed wrong, or goes back to them. A wrong PIN loses nothing but itself. */
export function CorrectionDialog({ row }: { row: PaidPart }) {
  const [mode, setMode] = useState<'edit' | 'cancel'>('edit')
  // Held as state, so a typed amount survives a switch to cancelling and back. The payer and the
  // notes are uncontrolled inputs that leave the page in cancel mode, and they start again from
  // the row when editing returns.
  const [amount, setAmount] = useState(row.amount)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const pin = useRef<HTMLInputElement>(null)
  const cashSession = usePos(({ cashSession }) => cashSession)
  const close = () => setPartial({ correcting: null })

  async function submit(values: FormData) {
    // In cancel mode the payer and notes inputs are not rendered, so the form data has no entry
    // for them and get returns null.
    const field = (name: string) => textOf(values.get(name))
    const adminPin = field('pin')
    // This check and the next return before busy is set, so nothing is sent and the dialog stays
    // usable. Two characters such as "ok" are refused, three pass.
    if (field('reason').length < 3) return setError('Informe o motivo da correção.')
    // Digits alone, four to eight of them: 123 and 12a4 are refused. The PIN stays text, so 0123
    // keeps its leading zero.
    if (!/^\d{4,8}$/.test(adminPin)) return setError('Informe o PIN administrativo de 4 a 8 números.')
    setBusy(true)
    setError('')
    try {
      const { summary, ...back } = await rendererApi.invoke('delivery:table:partial-admin', {
        tableId: Number(pos().draft.tableId),
        partialId: row.id,
        mode,
        amount,
        payerName: field('payer'),
        notes: field('notes'),
        reason: field('reason'),
        adminPin,
      })
      keepAccount(summary)
      close()
      firePageEvent('quorvo:tables-changed', { source: 'till' })
      // Only a cancelled part tells what goes back to the guest. The answer is spread over the
      // empty give-back, so an entry the answer leaves out keeps its empty value.
      if (mode === 'cancel')
        tellDone(
          'Pagamento parcial cancelado e saldo da comanda recalculado.',
          giveBackText({ ...nothingToGiveBack, ...back }),
        )
      else tellDone('Pagamento parcial corrigido e conferência atualizada.')
    } catch (failure) {
      setError(errorMessage(failure, 'Não foi possível corrigir o parcial.'))
      // No state holds the PIN, so it is emptied through the ref. This happens on every failure
      // that lands here, not just on a refused PIN.
      if (pin.current) pin.current.value = ''
      pin.current?.focus()
    } finally {
      setBusy(false)
    }
  }

  return (
    <Dialog
      wide
      initialFocus=".fields input"
      title={`Pagamento de ${textOf(row.payer_name) || currency(row.amount)}`}
      busy={busy}
      onClose={close}
      onSubmit={submit}
      actions={
        <DialogActions busy={busy && 'Validando...'} onCancel={close} cancelLabel="Voltar" danger={mode === 'cancel'}>
          {mode === 'cancel' ? 'Cancelar parcial' : 'Salvar correção'}
        </DialogActions>
      }
    >
      <Segmented label="O que fazer" choices={modes} value={mode} onChange={setMode} />
      <div className="fields">
        {mode === 'edit' && (
          <>
            <Field label="Valor correto">
              <AmountInput
                value={amount}
                ariaLabel="Valor correto"
                onKeyDown={leadToNextField}
                onValueChange={setAmount}
              />
            </Field>
            <Field label="Quem pagou">
              <input className="input" name="payer" defaultValue={textOf(row.payer_name)} maxLength={80} />
            </Field>
            <Field label="Observação" full>
              <input className="input" name="notes" defaultValue={textOf(row.notes)} maxLength={180} />
            </Field>
          </>
        )}
        <Field label="Motivo" full>
          <input
            className="input"
            name="reason"
            required
            maxLength={220}
            placeholder="Descreva o motivo para registrar na auditoria."
          />
        </Field>
        <Field label="PIN do proprietário ou administrador" full>
          <PinInput495
            ref={pin}
            name="pin"
            required
            autoComplete="one-time-code"
            placeholder="Digite o PIN de autorização"
          />
        </Field>
      </div>
      <Notice>{mode === 'cancel' && giveBackText(partsToGiveBack([row], cashSession !== null))}</Notice>
      <Notice type="error">{error}</Notice>
    </Dialog>
  )
}
