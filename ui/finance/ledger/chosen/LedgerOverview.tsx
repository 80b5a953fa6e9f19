/*
 * Fills the side column while no bill is chosen: a summary of the whole filter, a switch for
 * overdue bills and the choice between bills and people. The figures come from the list's last
 * answer; the switch asks the list again, while the view is only reported to the caller, which
 * holds it.
 */
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { ledgerTitle } from '../entry'
import type { LedgerList } from '../list/use-ledger-list'

/**
 * 'accounts' gives a row to each bill, 'people' groups them by customer or supplier.
 */
export type LedgerView = 'accounts' | 'people'

/** As long as no bill stands in the column: what the filter comes to, and the other way to look at it. */
export function LedgerOverview({
  list,
  party,
  view,
  onView,
}: {
  list: LedgerList
  /** Whose bills alone are shown. */
  party?: string
  view: LedgerView
  onView(view: LedgerView): void
}) {
  // found may be undefined: the count then shows a dash.
  const { found, filters, ask } = list
  // Counts as 0 until an answer is there, so the warning appears only for a known number of bills
  // without a customer.
  const unlinked = found?.totals.unlinked ?? 0
  // Read from the filter, not kept here, so the button stays right when the status is changed
  // elsewhere. Pressing it again lifts the status.
  const late = filters.status === 'overdue'
  return (
    <section className="aside" aria-label="Resumo das contas">
      <Head
        above="FINANCEIRO INTEGRADO"
        title={party ?? ledgerTitle(list.type)}
        below={
          party
            ? 'Todas as contas desta pessoa dentro do filtro.'
            : `${found?.total ?? '—'} lançamento(s) • os totais consideram todo o filtro`
        }
      />
      <fieldset className="menu" aria-label="Vencidas">
        <MenuEntry
          aria-pressed={late}
          amount={moneyText(found?.totals.overdue)}
          onClick={() => ask({ status: late ? '' : 'overdue' })}
        >
          Vencidas
        </MenuEntry>
      </fieldset>
      <fieldset className="menu" aria-label="Mostrar">
        <MenuEntry
          aria-pressed={view === 'accounts'}
          small="uma linha para cada parcela"
          onClick={() => onView('accounts')}
        >
          Por conta
        </MenuEntry>
        <MenuEntry
          aria-pressed={view === 'people'}
          small="quem tem mais em aberto primeiro"
          onClick={() => onView('people')}
        >
          Por cliente / fornecedor
        </MenuEntry>
      </fieldset>
      <Notice type="warning">
        {unlinked > 0 &&
          `${unlinked} conta(s) sem cliente identificado. Abra os detalhes ou use “Editar selecionadas → Cliente” para vincular.`}
      </Notice>
    </section>
  )
}
