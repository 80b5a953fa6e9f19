/*
 * Joins the filters, the list, the ticks, the operator's rights and the dialogs into one object
 * for a ledger screen. The filters come from the caller; the party is kept here and narrows the
 * list's scope. A changed scope is another question, so the list loads again and the old ticks go.
 * Actions pass through act, which checks them before a dialog opens.
 */
import { useEffect, useState } from 'react'
import type { EntryType, LedgerEntry, LedgerGroup } from '../../../common/finance/ledger'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { isCancelled, type LedgerAction, refusalOf } from './actions'
import { isOpenEntry, partyName } from './entry'
import type { LedgerFiltersState } from './list/filters'
import { type LedgerScope, useLedgerList } from './list/use-ledger-list'
import { useMarkedEntries } from './list/use-marked-entries'
import { useLedgerDialogs } from './use-ledger-dialogs'
import { useLedgerRights } from './use-ledger-rights'

type Party = { name: string } & Pick<LedgerScope, 'customerId' | 'supplierId'>

/** The ledger as it is worked with: its list, what is ticked, whose bills alone are shown, and what is being done. */
export function useLedger(
  type: EntryType,
  filters: LedgerFiltersState,
  { scope = {}, onReopen }: { scope?: LedgerScope; onReopen?(entry: LedgerEntry): void },
) {
  const { busy, run } = useRun()
  const [party, setParty] = useState<Party>()
  // The name is only for the screen and must stay out of the request. Without a party nothing is
  // left to spread, and the scope stays as the caller gave it.
  const { name: _, ...ofParty } = party ?? { name: '' }
  const list = useLedgerList(type, filters, { ...scope, ...ofParty })
  const marked = useMarkedEntries(list, run)
  const may = useLedgerRights()

  // Asked for something else, it is about everybody again.
  const { page, pageSize, ...asked } = filters.filters
  // Page and page size are left out, so leafing through somebody's bills does not bring
  // everybody's back, while a new search, status or date does.
  const question = JSON.stringify(asked)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is what changes.
  useEffect(() => setParty(undefined), [question])

  /** Somebody's bills alone; what is owed of them is ticked. */
  function showParty(next: Party) {
    // Changes no filter but goes back to page 1, since the party may have fewer pages. The
    // question above stays the same, so its effect does not drop the party set on the next line.
    filters.ask({})
    setParty(next)
  }
  const { markAll } = marked
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each person.
  useEffect(() => {
    // Waits for the render with the new party, so that markAll asks about that party. It must also
    // stay below useMarkedEntries: the effect there clears the ticks and makes earlier answers
    // void, and would do so to this one if it ran later. Choosing the same person again makes a
    // new object, so the ticks are set anew.
    if (party) markAll(isOpenEntry)
  }, [party])
  // Only for entries with a customer; the id is not checked here.
  const openParty = (entry: LedgerEntry) => showParty({ name: partyName(entry), customerId: entry.customer_id! })

  const { show, dialog } = useLedgerDialogs(list, marked, { onReopen, onParty: openParty })

  function act(action: LedgerAction, entries: readonly LedgerEntry[]) {
    // Nothing chosen or no right ends silently; a refusal by the entries themselves is told to the
    // operator.
    if (!entries.length || !may(action)) return
    const refusal = refusalOf(action, entries)
    if (refusal) notify(refusal, 'error')
    else show({ kind: action, entries })
  }

  const tools: MenuItem[] =
    filters.filters.status === 'cancelled' && may('delete')
      ? [
          {
            label: 'Excluir canceladas do filtro',
            disabled: !!busy || !list.found?.total,
            onPress: async () => {
              // Reads all pages, not just the one shown, and ticks what is cancelled. If another
              // question was asked meanwhile the answer is undefined, and no dialog opens.
              const entries = await marked.markAll(isCancelled)
              if (entries?.length) show({ kind: 'delete', entries })
            },
          },
        ]
      : []

  return {
    list,
    marked,
    busy: !!busy,
    question,
    party,
    // The scope widens again, which is another question, so the party's ticks go as well.
    leaveParty: () => setParty(undefined),
    openParty,
    openGroup({ party_name, customer_id, supplier_id, first_id }: LedgerGroup) {
      // Where a group has both ids, the customer's counts.
      if (customer_id) showParty({ name: party_name, customerId: customer_id })
      else if (supplier_id) showParty({ name: party_name, supplierId: supplier_id })
      else show({ kind: 'detail', id: first_id })
    },
    act,
    tools,
    show,
    dialog,
  }
}
