/*
 * Registers money put into the register or taken out of it, with wording supplied by the caller.
 * The form hands its FormData to submit, which checks amount and PIN, sends 'cash:movement', then
 * announces the change, waits for onChanged, shows the notice and closes. A failed request keeps
 * the dialog open with the message, and what was typed can be sent again. Withdrawals differ from
 * supplies in asking for a PIN, a source and a receiver.
 */
import { type ReactNode, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { MovementMethod, MovementType, WithdrawalPurpose } from '../../../common/selling/cash'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import type { notify } from '../../shell/kit/notices/notify'
import { cashChanged } from '../session/status'
import { CashForm496 } from './CashForm496'
import { CashPartyField, partyOf } from './CashPartyField'
import { MoneyField } from './MoneyField'
import { digitsIn, isPin, PinField } from './PinField'

/** How a place of the program puts the same question. */
export type MovementWords = {
  title: string
  head?: ReactNode
  amountHint?: string
  noteLabel: string
  notePlaceholder: string
  submit: string
  done: string
  /** What stands beside a supply, which needs no PIN. */
  supplyNotice?: ReactNode
  /** What the money was taken out for, with the usual one. */
  purposes?: { label: string; choices: readonly { code: WithdrawalPurpose; label: string }[]; usual: WithdrawalPurpose }
  /**
   * Spread over PinField after its name, label and refusal, so it only adds the placeholder and
   * the hint.
   */
  pin?: { placeholder: string; hint: string }
}

const sources: [MovementMethod, string][] = [
  ['cash', 'Dinheiro da gaveta'],
  ['pix', 'Conta / saldo Pix'],
  ['debit', 'Cartão de débito'],
  ['credit', 'Cartão de crédito'],
  ['other', 'Outro meio'],
]

/**
 * Used by the empty field and by submit alike: MoneyField lets a typed 0 pass, and submit then
 * refuses it with these words.
 */
const noAmount = 'Informe um valor maior que zero.'

/** Money into the drawer, or out of it under the PIN of somebody who may allow that. */
export function MovementDialog({
  kind,
  words,
  notify: tell,
  onChanged,
  onClose,
}: {
  kind: MovementType
  words: MovementWords
  notify: typeof notify
  /** Awaited before the dialog closes, so that the screen below is right when it is seen. */
  onChanged?(): unknown
  onClose(): void
}) {
  const withdrawal = kind === 'withdrawal'
  // A ref changes at once, whereas busy is seen only after the next render; two submits in between
  // would otherwise register the movement twice.
  const running = useRef(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function submit(values: FormData) {
    if (running.current) return
    const amount = Number(values.get('amount'))
    const pin = digitsIn(values, 'pin')
    // A missing or empty amount becomes 0 in Number() and is refused here with the rest; 0.01
    // passes.
    if (!Number.isFinite(amount) || amount <= 0) return setError(noAmount)
    // Checked before running is set, so a refusal leaves the form ready to be sent again. A supply
    // skips this.
    if (withdrawal && !isPin(pin)) return setError('Informe o PIN pessoal autorizado com 4 a 8 números.')
    running.current = true
    setBusy(true)
    // Emptied before the request, so that the same refusal twice in a row is a change for
    // PinField, whose effect selects the old PIN only when the message changes.
    setError('')
    try {
      // A supply has no paymentMethod, purposeCode or record fields in its form, so it goes out as
      // 'cash' and 'other', with the party ids null and an empty PIN.
      await rendererApi.invoke('cash:movement', {
        type: kind,
        amount,
        note: textOf(values.get('note')),
        paymentMethod: (values.get('paymentMethod') as MovementMethod | null) ?? 'cash',
        purposeCode: (values.get('purposeCode') as WithdrawalPurpose | null) ?? 'other',
        ...partyOf(values),
        authorizationPin: withdrawal ? pin : '',
      })
    } catch (failure) {
      // Released only after a failure. After success it stays set while onChanged is awaited, so
      // Enter cannot send the movement a second time.
      running.current = false
      setBusy(false)
      return setError(errorMessage(failure, 'Não foi possível movimentar o caixa.'))
    }
    // Registered: whatever fails from here on must not invite anybody to register it again.
    cashChanged()
    await Promise.resolve(onChanged?.()).catch(() => {})
    tell(words.done)
    onClose()
  }

  return (
    <CashForm496
      title={words.title}
      busy={busy}
      onClose={onClose}
      onSubmit={submit}
      submit={{ busy: busy && 'Registrando...', children: words.submit, shortcut: 'Enter' }}
      entry={
        <>
          <Field label="Valor" hint={words.amountHint}>
            <MoneyField name="amount" large autoFocus missing={noAmount} />
          </Field>
          <Field label={words.noteLabel}>
            <input
              className="input"
              name="note"
              required
              maxLength={240}
              autoComplete="off"
              placeholder={words.notePlaceholder}
            />
          </Field>
          {withdrawal && (
            <PinField
              name="pin"
              label="PIN do administrador ou de quem pode autorizar sangria"
              refusal={error}
              {...words.pin}
            />
          )}
          <Notice type="error">{error}</Notice>
        </>
      }
    >
      {words.head}
      {withdrawal ? (
        <>
          <Field label="De onde saiu o valor?">
            <select className="input" name="paymentMethod" required defaultValue="cash">
              {sources.map(([method, label]) => (
                <option key={method} value={method}>
                  {label}
                </option>
              ))}
            </select>
          </Field>
          {words.purposes && (
            <Field label={words.purposes.label}>
              <select className="input" name="purposeCode" required defaultValue={words.purposes.usual}>
                {words.purposes.choices.map(({ code, label }) => (
                  <option key={code} value={code}>
                    {label}
                  </option>
                ))}
              </select>
            </Field>
          )}
          <CashPartyField />
        </>
      ) : (
        <>
          <Field label="Origem do dinheiro (opcional)">
            <input
              className="input"
              name="counterpartyName"
              maxLength={160}
              autoComplete="off"
              placeholder="Ex.: proprietário, cofre, banco ou responsável pelo reforço"
            />
          </Field>
          {words.supplyNotice}
        </>
      )}
    </CashForm496>
  )
}
