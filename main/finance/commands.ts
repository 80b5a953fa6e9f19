/*
 * Carries out what the phone sends for a bill: with an id the entry is edited, without one a
 * single entry or a set of installments is created. saidOf first checks the payload and leaves a
 * missing type, amount, day or status undefined; both ways work from its result. Edits and
 * payments go through the ledger's functions under the name of the Android app, while new entries
 * are inserted directly.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, numberOf } from '../../common/fields'
import type { EntryChanges } from '../../common/finance/changes'
import type { Account } from '../../common/finance/ledger'
import { roundCurrency, soundAmount, splitCurrency, toCents } from '../../common/money'
import { installmentDates } from '../../common/pricing/installments'
import { said, sent, sentId, sentLine, sentText } from '../../common/said'
import { askedDay } from '../credit/receive/asked'
import { accounts } from '../database/schema/finance'
import { insertRow } from '../database/write-row'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { storedEntry } from './entries/save'
import { setStatusAs } from './entries/status'
import { askedInstallments } from './entries/typed'
import { changeEntriesAs } from './ledger/change'
import { financeChanged } from './ledger/changed'
import { entriesOf } from './ledger/entry'

/**
 * A word that isn't on the list becomes undefined, as if it had not been sent: an edit then leaves
 * the field alone, and a new entry takes its default.
 */
const oneOf = <Word extends string>(words: readonly Word[], value: unknown): Word | undefined =>
  words.find(word => word === value)

/** What the phone says of an entry. */
function saidOf(payload: Fields) {
  // The name or title stands in only where the description is empty; fewer than two characters are
  // refused, in an edit too.
  const description = sentLine(payload, 190, 'description') || sentLine(payload, 190, 'name', 'title')
  if (description.length < 2) throw new Error('Informe a descrição da conta.')
  const [amount, cents] = [sent(payload, 'amount'), sent(payload, 'amountCents')]
  // An amount in reais wins. Cents are converted only without it: 1999 becomes 19.99. With neither
  // it stays undefined, which is not the same as zero.
  const reais = amount ?? (cents === undefined ? undefined : numberOf(cents) / 100)
  const status = oneOf(['open', 'paid', 'cancelled', 'overdue'], sent(payload, 'status'))
  return {
    description,
    type: oneOf(['receivable', 'payable'], sent(payload, 'type', 'kind')),
    amount: reais === undefined || reais === '' ? undefined : soundAmount(roundCurrency(numberOf(reais))),
    due_date: askedDay(sent(payload, 'dueDate', 'due_date'), 'Vencimento inválido.') || undefined,
    // What is late is known by its day.
    status: status === 'overdue' ? ('open' as const) : status,
    recurrence: oneOf(['once', 'weekly', 'monthly', 'yearly'], sent(payload, 'recurrence')),
    person: sentText(payload, 190, 'person'),
    category: sentText(payload, 100, 'category'),
    note: sentText(payload, 1000, 'note'),
  }
}

type Said = ReturnType<typeof saidOf>

function upsertAccount(payload: Fields): CommandResult {
  const asked = saidOf(payload)
  const id = sentId(payload, 'id', 'sourceMasterId')
  // Without an id nothing is looked up, and the command creates.
  const stored: Account | undefined = id ? storedEntry(id) : undefined
  if (!stored) return createEntries(asked, payload)
  // An installment says itself what is due of it.
  changeEntry(entriesOf([id])[0] ?? stored, asked)
  return { accountId: id, updated: true }
}

/** The phone sends the whole entry: what is as it was is no change. */
function changeEntry(stored: Account, { status, ...asked }: Said): void {
  // No operator of this computer stands behind the change, so the id is null and the name alone
  // tells where it came from.
  const by = { id: null, name: 'Aplicativo Android' }
  const { id } = stored
  const given = Object.entries(said(asked)) as [keyof Omit<Said, 'status'>, string | number][]
  // An empty field here counts as "", so a blank note for an entry without one is no change. Where
  // nothing differs, the ledger is not called at all, and a repeated command leaves no trace.
  const changes: EntryChanges = Object.fromEntries(given.filter(([field, value]) => value !== (stored[field] ?? '')))
  if (Object.keys(changes).length) changeEntriesAs(by, { action: 'edit', ids: [id], changes })
  // Read again, since the edit above may have altered what the status is compared with.
  const current = entriesOf([id])[0] ?? storedEntry(id)
  // Late entries are open ones past their day: "open" from the phone for an overdue entry is
  // therefore no change.
  const standing = current.status === 'overdue' ? 'open' : current.status
  // Its list may be older than the payment: "open" there takes no money back.
  if (!status || status === standing || (status === 'open' && current.paid_amount > 0)) return
  // Comes after the edit, so that an amount sent together with "paid" is in place before the
  // status is set.
  setStatusAs(by, { id, status })
}

function createEntries(asked: Said, payload: Fields): CommandResult {
  // The defaults fill only what is undefined: a bare description with an amount becomes an open
  // bill to pay, once, due today by the shop's day.
  const { amount, due_date = businessDate(), status = 'open', type = 'payable', recurrence = 'once' } = asked
  const { count, intervalDays } = askedInstallments(
    sent(payload, 'installmentCount', 'installment_count'),
    sent(payload, 'installmentIntervalDays', 'installment_interval_days'),
  )
  // A missing amount counts as zero here and is refused with the same message.
  const cents = toCents(amount ?? 0)
  if (cents <= 0) throw new Error('Informe um valor maior que zero.')
  // Two cents in three parts would leave one part with nothing, so there must be at least as many
  // cents as parts.
  if (cents < count) throw new Error(`O valor não chega a um centavo em cada uma das ${count} parcelas.`)

  const parts = splitCurrency(amount, count)
  // The random group ties the parts of one bill together and keeps them apart from those of any
  // other. A single entry has none.
  const group = count > 1 ? `android-${randomUUID()}` : ''
  const stamp = now()
  // The dates and the parts run in step: the day at position 0 takes the first part, which is
  // shown as 1/3.
  const accountIds = installmentDates(due_date, count, intervalDays).map((day, at) => {
    const part = parts[at]!
    return insertRow(state.db, accounts, {
      ...{ type, status, recurrence, recurrence_group: group, amount: part, due_date: day },
      description: count > 1 ? `${asked.description} • parcela ${at + 1}/${count}` : asked.description,
      installment: count > 1 ? `${at + 1}/${count}` : '',
      ...said({ person: asked.person, category: asked.category, note: asked.note }),
      // As every payment is noted: its day begins and ends by the shop's clock.
      ...(status === 'paid' && { paid_at: `${businessDate()}T12:00:00`, paid_amount: part }),
      created_at: stamp,
      updated_at: stamp,
    })
  })
  // The first id stands for the whole bill; accountIds holds all of them in the order of the
  // installments.
  return { accountId: accountIds[0], accountIds, installmentsCreated: count, created: true }
}

/** Bills that somebody enters or edits on the phone, by their ids of this computer. */
export const financeCommands: CommandHandlers = {
  'account.upsert': {
    run: upsertAccount,
    afterwards: () => void financeChanged('finance-account-remote'),
    exchange: 'phone',
  },
}
