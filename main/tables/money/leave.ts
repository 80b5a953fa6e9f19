/*
 * Ends a table's bill in three ways: confirming that a final sale charged it, giving up an unpaid
 * tab, or wiping the bill with the owner's PIN. They all start from the table as stored, and
 * refuse before they write. Freeing the table goes through one helper, which empties its columns
 * and raises its content revision. Wiping is the one way that touches money, so cards go back at
 * the terminal first, and the database changes follow in one step.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { ToGiveBack } from '../../../common/selling/money-back'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { restaurantTables, tablePartialPayments } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { Failure } from '../../frame/failure'
import { state } from '../../frame/state'
import { readTable } from '../board/list'
import { openedByNobody } from '../board/seat'
import { tablesChanged } from '../changed'
import { openItems, paidAhead, unlinkedPartials } from '../open-bill'
import type { RestaurantTable } from '../types'
import { reasonOf, reverseCards } from './correct'
import { cancelPartialSale, givingPartsBack } from './partial-sale'
import { noteGivenUp } from './unpaid'

/* How guests leave a table: their bill is paid, taken back, or wiped away with a reason. */

const free = { status: 'available', customer_name: '', total: 0, opened_at: '', service_charge_amount: 0 } as const

/**
 * The new revision is counted from the row passed in, so callers must hand over one that was read
 * after their last await. Columns in more win over the empty defaults.
 */
function freeTable(table: RestaurantTable, notes: string, stamp: string, more: Partial<RestaurantTable> = {}): void {
  updateRow(state.db, restaurantTables, table.id, {
    ...{ ...free, remote_order_id: '', notes, updated_at: stamp, ...more },
    content_revision: table.content_revision + 1,
  })
}

const operatorIn = ({ operatorName }: Fields) => textOf(operatorName) || 'Operador'

/**
 * The till asks after a table's final sale whether all of it was charged. The sale has freed the table itself, and the next
 * guests may sit there already.
 */
export function settled(asked: Fields = {}): RestaurantTable | null {
  const id = idOf(asked.id)
  if (!id) throw new Error('Mesa inválida.')
  const table = readTable({ id })
  if (!table) return null
  // An empty string means that no recent sale was found. Then nothing counts as belonging to other
  // guests, and whatever is open blocks the table.
  const chargedAt = lastCharge(id)
  // The stamps are compared as text. A dish stored one second after the charge is the next
  // guests'; one with the very same stamp still belongs to the charged bill.
  const ofOthers = ({ created_at }: { created_at: string }) => chargedAt !== '' && created_at > chargedAt
  const items = openItems(id).filter(item => !ofOthers(item))
  const partials = unlinkedPartials(id).filter(partial => !ofOthers(partial))
  const paid = paidAhead(partials)
  // The margin absorbs the rest of a floating-point sum, while a single cent (0.01) is still
  // refused.
  if (items.length || paid > 0.009)
    throw new Failure(
      'TABLE_NOT_SETTLED_SAFELY',
      `A mesa não foi liberada: ainda existem ${items.length} item(ns) aberto(s) e ${currency(paid)} em pagamentos parciais sem vínculo com a venda.`,
    )
  // The sale has freed the table already. Freeing it again would erase the name and status of
  // guests who have sat down since.
  if (chargedAt) return table
  const stamp = now()
  freeTable(
    table,
    `Comanda cobrada por ${operatorIn(asked)} em ${formatBusinessDateTime(stamp)}`,
    stamp,
    openedByNobody,
  )
  tablesChanged('delivery-table-settled', 'da comanda concluída')
  return readTable({ id })
}

/** A till asks within seconds. What was charged earlier were other guests. */
const sameChargeMs = 15 * 60_000

/**
 * Parts paid ahead are sales too, but do not close a bill, so they are left out, like cancelled
 * sales. The newest sale of the last 15 minutes wins.
 */
const lastCharge = (tableId: number): string =>
  (statement<string>(
    state.db,
    `SELECT created_at FROM sales WHERE table_id = ? AND created_at > ? AND sale_type <> 'table_partial'
       AND status <> 'cancelled' ORDER BY created_at DESC LIMIT 1`,
  )
    .pluck()
    .get(tableId, new Date(Date.now() - sameChargeMs).toISOString()) as string | undefined) ?? ''

/** The till gives up a tab that nobody has paid anything of. */
export function cancelTab(asked: Fields = {}): RestaurantTable | null {
  const id = idOf(asked.id)
  if (!id) throw new Error('Comanda inválida.')
  const table = readTable({ id })
  if (!table) return null
  // One part is enough to refuse, whatever its amount: this way out gives no money back and asks
  // for no PIN.
  if (unlinkedPartials(id).length)
    throw new Error('A mesa possui pagamento parcial. Use Limpar conta, com autorização.')
  const stamp = now()
  const reason = textOf(asked.reason) || 'Cancelada no frente de caixa'
  const notes = `Comanda cancelada por ${operatorIn(asked)} em ${formatBusinessDateTime(stamp)}. Motivo: ${reason}`
  // The note, the cancelled dishes and the freed table are stored together or not at all. Other
  // screens hear of it after the commit.
  state.db.transaction(() => {
    noteGivenUp(table, reason)
    cancelOpenItems(id, stamp)
    freeTable(table, notes, stamp, openedByNobody)
  })()
  tablesChanged('delivery-table-cancelled', 'da comanda cancelada')
  return readTable({ id })
}

const cancelOpenItems = (tableId: number, stamp: string) =>
  statement(
    state.db,
    "UPDATE restaurant_table_items SET status = 'cancelled', updated_at = ? WHERE table_id = ? AND status = 'open'",
  ).run(stamp, tableId)

type Cleared = ToGiveBack & {
  ok: true
  id: number
  cleared: true
  tablePreserved: true
  /**
   * Counts rows, not portions: one Prato and four Suco on two rows give 2.
   */
  openItemCount: number
  /** In reais: what guests had paid ahead. */
  cancelledPayments: number
  authorizedBy: { id: number; name: string }
}

/** The guests left without paying, or get their money back: nothing of their bill remains, and the table stays. */
export async function clearAccount(asked: Fields = {}): Promise<Cleared> {
  const id = idOf(asked.id)
  if (!id) throw new Error('Mesa/comanda inválida.')
  const known = readTable({ id })
  if (!known) throw new Error('Esta mesa não está disponível. Atualize a lista.')
  const reason = reasonOf(asked.reason, 'Informe o motivo para limpar a conta e registrar na auditoria.')
  // The PIN is checked before the first card is reversed, so a wrong one moves no money.
  const by = authorizeOwnerAdminPin(asked.adminPin, 'limpar a conta da mesa')
  // Guests may order and pay while the terminal is at work.
  const reversed = new Set<number>()
  // A reversed part stays unlinked until the transaction below, so without the set this would find
  // it again and again. Asking anew each round also catches parts paid during the wait.
  const next = () => unlinkedPartials(id).find(partial => !reversed.has(partial.id))
  for (let partial = next(); partial; partial = next()) {
    reversed.add(partial.id)
    // A failure here ends the whole call while the parts and dishes are still untouched in the
    // database.
    await reverseCards(partial)
  }
  // Read again, since the row from before the waits may hold an old revision. From here to the
  // write nothing is awaited, so no part can slip in whose card was not asked about.
  const table = readTable({ id }) ?? known
  const openItemCount = openItems(id).length
  const partials = unlinkedPartials(id)
  const cancelledPayments = paidAhead(partials)
  const back = durably(state.db, () => {
    const stamp = now()
    cancelOpenItems(id, stamp)
    const wiped = ` • Conta da mesa limpa: ${reason}`.slice(0, 240)
    // The parts are cancelled inside the callback because givingPartsBack first gathers what was
    // received from their sales, and then hands the callback on to the cash settlement.
    const given = givingPartsBack(partials, { approver: by, stamp }, () => {
      for (const partial of partials) {
        const notes = `${textOf(partial.notes)}${wiped}`.trim()
        updateRow(state.db, tablePartialPayments, partial.id, { status: 'cancelled', notes, updated_at: stamp })
        // A part without a sale of its own has null here, which matches no row.
        cancelPartialSale(partial.partial_sale_id, stamp)
      }
    })
    const notes = `Conta limpa por ${by.name} em ${formatBusinessDateTime(stamp)}. Motivo: ${reason}`.slice(0, 500)
    freeTable(table, notes, stamp)
    audit(by.id, 'delivery.table.account_cleared', {
      ...{ tableId: id, code: table.code, name: table.name, openItemCount, cancelledPayments },
      ...{ partialPaymentCount: partials.length, reason, tablePreserved: true },
      ...{ authorizedById: by.id, authorizedByName: by.name },
    })
    return given
  })
  bumpDataRevision('delivery-table-account-cleared')
  syncLocalDataInBackground()
  return {
    ...{ ok: true, id, cleared: true, tablePreserved: true, openItemCount, cancelledPayments },
    authorizedBy: { id: by.id, name: by.name },
    ...back,
  }
}
