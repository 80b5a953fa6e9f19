/*
 * Turns the chosen entries into a single button: enter a new bill, pay, reactivate, edit or open
 * the details. nextActionFor picks the step from the entries and the person's rights, and
 * refusalOf may still block a payment, with the reason as hint. Every variant gets the same ref
 * and shortcut, so the caller's keys reach whichever button is there.
 */
import type { Ref } from 'react'
import type { EntryType, LedgerEntry } from '../../../../common/finance/ledger'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { type LedgerAction, nextActionFor, refusalOf } from '../actions'
import { balanceOfAll, payVerb } from '../entry'
import { useLedgerRights } from '../use-ledger-rights'

/** The step that fits exactly what stands above it. When it cannot be taken, it says why. */
export function LedgerCorner({
  ref,
  type,
  inDialog,
  entries,
  act,
  onDetail,
  newLabel,
  onNew,
}: {
  ref?: Ref<HTMLButtonElement>
  type: EntryType
  /** Its foot is low: the sum stands beside the words. */
  inDialog?: boolean
  entries: readonly LedgerEntry[]
  act(action: LedgerAction, entries: readonly LedgerEntry[]): void
  onDetail?(entry: LedgerEntry): void
  newLabel?: string
  onNew?(): void
}) {
  const may = useLedgerRights()
  // others tells one entry from several: wording and the last two cases depend on it.
  const [entry, ...others] = entries
  const next = { ref, shortcut: 'Ctrl+Enter' }
  // From here on at least one entry exists. An empty list would pass every() in refusalOf and be
  // offered as payable.
  if (!entry)
    return onNew ? (
      <NextStep {...next} onClick={onNew}>
        {newLabel}
      </NextStep>
    ) : (
      <NextStep {...next} disabled hint="Escolha uma conta, ou marque várias.">
        {payVerb(type)}
      </NextStep>
    )
  const action = nextActionFor(entries, may)
  if (action === 'pay') {
    // Open and paid bills together still come here as 'pay': the button is disabled, gives the
    // reason and shows no sum, since the sum would include bills that can't be paid.
    const refusal = refusalOf('pay', entries)
    return (
      <NextStep
        {...next}
        disabled={!!refusal}
        hint={refusal}
        total={refusal || inDialog ? undefined : balanceOfAll(entries)}
        onClick={() => act('pay', entries)}
      >
        {payVerb(type)}
        {others.length > 0 && ' / baixar'}
        {inDialog && !refusal && ` ${moneyText(balanceOfAll(entries))}`}
      </NextStep>
    )
  }
  if (action === 'reactivate')
    return (
      <NextStep {...next} hint="volta aos saldos em aberto" onClick={() => act('reactivate', entries)}>
        {others.length ? 'Reativar selecionadas' : 'Reativar'}
      </NextStep>
    )
  // Several entries with neither payment nor reactivation ahead: action is 'edit' or undefined,
  // and undefined disables the button.
  if (others.length)
    return (
      <NextStep {...next} disabled={!action} onClick={() => act('edit', entries)}>
        Editar selecionadas
      </NextStep>
    )
  // A single entry opens its details even when 'edit' was picked; editing it has its own button in
  // the column.
  return (
    <NextStep {...next} hint="parcelas, pagamentos e comprovantes" onClick={() => onDetail?.(entry)}>
      Detalhes
    </NextStep>
  )
}
