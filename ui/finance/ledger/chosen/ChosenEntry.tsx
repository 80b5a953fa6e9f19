/*
 * Shows one bill in the side column: its facts, a roll of installments or payments, its sums and
 * the keys that fit its state. The entry comes from the list, while related bills, payments and
 * the party's totals are requested by id and reloaded whenever the ledger says it changed. The
 * keys don't change anything themselves: they open a dialog through show or call back to the
 * panel.
 */
import { Ban, NotebookTabs, Pencil, ReceiptText, Trash2, Undo2, X } from 'lucide-react'
import type { LedgerDetail, LedgerEntry } from '../../../../common/finance/ledger'
import { HistoryRoll } from '../../../customers/list/HistoryRoll'
import type { HistoryLine } from '../../../customers/list/lines'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../../shell/kit/buttons/Keys'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { useRequest } from '../../../shell/request'
import { formatIsoDate, formatShortDate } from '../../../shell/words/dates'
import { isCancelled } from '../actions'
import { useLedgerChange } from '../changed'
import { balanceOf, entryFacts, entryName, partyName, placeOf, stateOf } from '../entry'
import type { ShowLedgerDialog } from '../use-ledger-dialogs'
import { useLedgerRights } from '../use-ledger-rights'

/** One bill, with what belongs to the same debt or was paid of it. */
export function ChosenEntry({
  entry,
  today,
  show,
  onParty,
  onReopen,
  onClose,
}: {
  entry: LedgerEntry
  today: string
  show: ShowLedgerDialog
  onParty(entry: LedgerEntry): void
  onReopen?(entry: LedgerEntry): void
  onClose(): void
}) {
  const may = useLedgerRights()
  const detail = useRequest('finance:detail', { id: entry.id })
  // The entry is renewed by the list, but this request is its own; without listening here the roll
  // would keep its old payments after one was stored.
  useLedgerChange(detail.reload)
  const { text, look } = stateOf(entry, today)
  const party = detail.data?.party
  const cancelled = isCancelled(entry)
  // Reopening needs a handler, the right to cancel, a bill that is fully 'paid' and no credit
  // installment behind it. Where it is possible it takes the place of the cancel key, so the two
  // never stand together.
  const reopens = !!onReopen && may('cancel') && entry.status === 'paid' && !entry.credit_installment_id

  // Conditions leave false in the list, which is filtered out before Keys gets it. A cancelled
  // bill has no cancel key but may have the one to delete, so at most one of cancel, reopen and
  // delete appears.
  const keys: (KeyChoice | false)[] = [
    { id: 'detail', label: 'Detalhes', icon: ReceiptText, shortcut: 'Enter' },
    !!entry.customer_id && {
      id: 'party',
      label: 'Dívidas',
      icon: NotebookTabs,
      title: 'Selecionar dívidas do cliente',
    },
    may('cancel') && !cancelled && !reopens && { id: 'cancel', label: 'Cancelar', icon: Ban, title: 'Cancelar conta' },
    reopens && { id: 'reopen', label: 'Estornar', icon: Undo2 },
    may('delete') &&
      cancelled && { id: 'delete', label: 'Excluir', icon: Trash2, shortcut: 'Delete', title: 'Excluir cancelada' },
  ]
  // Keyed by the ids used in keys above: a new key needs an entry here too, otherwise pressing it
  // silently does nothing. The dialogs take a list, hence the single entry in an array.
  const press: Record<string, () => void> = {
    detail: () => show({ kind: 'detail', id: entry.id }),
    party: () => onParty(entry),
    cancel: () => show({ kind: 'cancel', entries: [entry] }),
    delete: () => show({ kind: 'delete', entries: [entry] }),
    reopen: () => onReopen?.(entry),
  }
  return (
    <section className="aside" aria-label="Conta escolhida">
      <Head
        above={entryFacts(entry)}
        title={entryName(entry)}
        below={
          <>
            {partyName(entry)} • <span className={look}>{text}</span>
          </>
        }
      >
        <span className="tools">
          {may('edit') && (
            <IconButton icon={Pencil} label="Editar" onClick={() => show({ kind: 'edit', entries: [entry] })} />
          )}
          <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
        </span>
      </Head>
      <HistoryRoll
        label="Parcelas e pagamentos"
        lines={detail.data && linesOf(detail.data, today)}
        error={detail.error}
        nothing="Nenhum pagamento individual registrado."
        expected={1}
      />
      <dl className="sums">
        <div>
          <dt>Já pago</dt>
          <dd>{moneyText(entry.paid_amount)}</dd>
        </div>
        {party && party.count > 1 && (
          <div>
            <dt>{entry.customer_id ? 'Dívida total' : 'Total do fornecedor'}</dt>
            <dd>{moneyText(party.remaining)}</dd>
          </div>
        )}
      </dl>
      <Keys label="Esta conta" keys={keys.filter(key => key !== false)} onPress={id => press[id]?.()} />
    </section>
  )
}

/** All installments of a debt, the next one highest; of a bill by itself its payments. */
function linesOf({ related, payments }: LedgerDetail, today: string): HistoryLine[] {
  // One related bill alone isn't a series, so its payments are listed instead.
  if (related.length > 1)
    return related.toReversed().map(entry => {
      // Each installment gets its own state for today. Its amount is what is still owed, or the
      // full amount once the balance is 0: of 50 with 20 paid the line shows 30, and when all is
      // paid it shows 50 rather than nothing.
      const { text, look } = stateOf(entry, today)
      return {
        key: `entry-${entry.id}`,
        day: placeOf(entry),
        name: formatIsoDate(entry.due_date),
        note: text,
        late: look === 'loss',
        amount: balanceOf(entry) || entry.amount,
        saleId: 0,
      }
    })
  // payment_date may carry a time; its first ten characters are the day that formatShortDate gets.
  return payments.map(({ id, payment_date, payment_method, note, amount }) => ({
    key: `payment-${id}`,
    day: formatShortDate(payment_date.slice(0, 10)),
    name: payment_method || 'Não informado',
    note: note ?? '',
    amount,
    saleId: 0,
  }))
}
