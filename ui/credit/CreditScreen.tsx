/*
 * Shows installments with their totals beside a panel that follows what is picked. The link
 * supplies the customer and status the list is asked with, and the list's rows, marks and totals
 * feed the table, the footer and the panel. Marked rows come first in the panel, then the pressed
 * row's debtor or the link's customer, and otherwise the general view. Actions open through the
 * shared dialogs, and a ledger change reloads the list.
 */
import '../../assets/styles/office.css'
import './credit.css'
import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import type { CreditSummaryRow } from '../../main/credit/summary/types'
import { useLedgerChange } from '../finance/ledger/changed'
import { useSearchBehind } from '../finance/ledger/use-search-behind'
import { OtherReceivables } from '../finance/receivables/OtherReceivables'
import { Button } from '../shell/kit/buttons/Button'
import type { MenuItem } from '../shell/kit/choices/PopupMenu'
import { moneyText } from '../shell/kit/fields/money-text'
import { EmptyState } from '../shell/kit/lists/EmptyState'
import { Pagination } from '../shell/kit/lists/Pagination'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { useShell } from '../shell/layout/shell'
import { useAtHost } from '../shell/layout/use-at-host'
import { useRequest } from '../shell/request'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { ChosenDebtor } from './chosen/ChosenDebtor'
import { MarkedInstallments } from './chosen/MarkedInstallments'
import { Overview } from './chosen/Overview'
import { CreditTools } from './list/CreditTools'
import { InstallmentTable } from './list/InstallmentTable'
import { activeFilters, allInstallments } from './list/query'
import { type CreditList, useCreditList } from './list/use-credit-list'
import { useRowActions } from './list/use-row-actions'
import { useCreditDialogs } from './use-credit-dialogs'
import { type CreditLink, useCreditLink, usePayingLink } from './use-credit-link'

/** Who owes the shop, since when, and the way to collect it. Another customer's link begins anew. */
export function CreditScreen() {
  const link = useCreditLink()
  // The status is part of the key too, so the same customer under another status also mounts
  // afresh. The pressed row and whatever else Credit holds in state are dropped with the old link.
  return <Credit key={`${link.customerId} ${link.status}`} link={link} />
}

function Credit({ link }: { link: CreditLink }) {
  const { customerId, status } = link
  const { vertical } = useShell('vertical')
  const navigate = useNavigate()
  const defaults = useRequest('credit:defaults')
  const list = useCreditList(customerId, status)
  // Until the defaults have come, dueDays is undefined, so the dialogs must cope without it. They
  // also get the reload, to ask for the defaults again.
  const dialogs = useCreditDialogs(list, { dueDays: defaults.data?.dueDays, reload: defaults.reload })
  const rowActions = useRowActions(dialogs, defaults.data?.booklet.provider, list.reload)
  // The whole row is kept, not just its id: once it has left the list, its sale and customer can
  // still be read from here.
  const [pressed, press] = useState<CreditSummaryRow>()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { show } = dialogs
  useLedgerChange(list.reload)
  const { rows, found, marked } = list

  // Marks outrank the pressed row without erasing it. While any exist the table highlights no
  // chosen row and the panel shows the marked ones; once they are cleared, the pressed debt is
  // back.
  const several = marked.length > 0
  // Paid, an installment may have left the list, and a new agreement makes others in its place: the debt stays chosen,
  // or at least its customer, for whatever comes next.
  const chosen =
    pressed &&
    (rows?.find(row => row.installment_id === pressed.installment_id) ??
      rows?.find(row => row.credit_sale_id === pressed.credit_sale_id) ??
      pressed)
  // Say installment 12 of sale 5 was pressed. If 12 is gone but 13 of sale 5 is listed, 13 becomes
  // the chosen row; if neither is listed, the old row still gives its customer. With nothing
  // pressed the link's customer stands, and 0 means there is none.
  const debtorId = chosen?.customer_id ?? customerId
  usePayingLink(link, found?.customerSummary, customerId => show({ kind: 'debt', customerId }))
  useListKeys({
    search,
    next: corner,
    turn: { page: list.page, pages: list.pages, go: page => list.turn({ page }) },
    // Does nothing until the rows have come. It marks the rows the list holds now, replacing the
    // earlier selection.
    onAll: () => rows && list.select(rows.map(row => row.installment_id)),
    // Clearing goes in two steps: with three rows marked and another pressed, the first call
    // empties the marks and the second lets go of the pressed row.
    onClear: () => (several ? list.select([]) : press(undefined)),
    // A pressed row alone is not enough for deletion; the bulk dialog works on marks, so it opens
    // only when there are some.
    onDelete: () => several && show({ kind: 'bulk-delete' }),
  })
  // Another question is about other people.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is what changes.
  useEffect(() => press(undefined), [list.query])
  useSearchFocus([rows, several, debtorId], search)
  useSearchBehind(dialogs.dialog, search)

  const atHost = useAtHost('Carnê e juros por atraso são configurados no computador Host.')
  // A debtorId of 0 is turned into undefined, so the dialog starts without a customer instead of
  // looking for number 0.
  const addDebt = () => show({ kind: 'manual', customerId: debtorId || undefined })
  const tools: MenuItem[] = [
    { label: 'Atualizar', onPress: list.reload },
    { label: 'Configurar carnê', onPress: () => atHost(() => show({ kind: 'booklet' })) },
    { label: 'Juros por atraso', onPress: () => atHost(() => show({ kind: 'late-interest' })) },
    { label: 'Nova venda fiada', onPress: () => navigate(vertical.posPath) },
  ]
  // A failed request takes the table's place only while there are no rows; if rows are still held,
  // they stay on screen. The debtor panel is keyed by customer, so its state never passes from one
  // debtor to the next, while moving between debts of the same customer keeps it mounted.
  return (
    <main className="split office with-sum">
      <div className="work listing credit-list">
        <CreditTools
          list={list}
          field={search}
          customer={customerId ? (found?.customerSummary?.name ?? 'Cliente selecionado') : ''}
          onEverybody={() => navigate('/fiados')}
          onNew={several || debtorId ? addDebt : undefined}
          tools={tools}
        />
        {!rows && list.error ? (
          <RequestFailed error={list.error} onRetry={list.reload} />
        ) : (
          <InstallmentTable
            list={list}
            chosen={several ? 0 : (chosen?.installment_id ?? 0)}
            onChoose={press}
            onReceive={row => show({ kind: 'receive', row })}
            {...rowActions}
            empty={<NoneFound list={list} />}
          />
        )}
        <OtherReceivables customerId={customerId} />
        <footer className="foot">
          <dl>
            <Sum name="Saldo em aberto" of={found?.totals.open} />
            <Sum name="Vencido" of={found?.totals.overdue} />
            <Sum name="Vence em breve" of={found?.totals.dueSoon} extra />
            <Sum name="Recebido hoje" of={found?.totals.receivedToday} extra />
          </dl>
          <Pagination
            page={list.page}
            pages={list.pages}
            total={rows?.length ?? 0}
            pageSize={list.pageSize}
            loading={!rows}
            onPage={page => list.turn({ page })}
          />
        </footer>
      </div>
      {several ? (
        <MarkedInstallments rows={marked} corner={corner} show={show} onClear={() => list.select([])} />
      ) : debtorId ? (
        <ChosenDebtor
          key={debtorId}
          customerId={debtorId}
          row={chosen}
          news={found}
          corner={corner}
          alone={customerId > 0}
          onReceive={() => show({ kind: 'debt', customerId: debtorId })}
          onClose={() => press(undefined)}
        />
      ) : (
        <Overview list={list} corner={corner} onNew={addDebt} />
      )}
      {dialogs.dialog}
    </main>
  )
}

/**
 * An empty list has two meanings. Without a search or filter the text points to the checkout,
 * where a first debt is made; with either one, a button asks again for all installments.
 */
function NoneFound({ list: { query, ask } }: { list: CreditList }) {
  const { deviceRole } = useShell('deviceRole')
  const title = 'Nenhum fiado encontrado'
  // Nobody may read here that a customer owes nothing.
  const elsewhere = deviceRole.isHost
    ? ''
    : ' O que está registrado no computador Host aparece abaixo, em “Outras contas a receber”.'
  // The search is tested apart from the filters, so one typed word is enough to count as a
  // narrowed list.
  if (!query.search && !activeFilters(query).length)
    return (
      <EmptyState
        title={title}
        text={`Escolha Fiado / convênio no checkout para criar a primeira conta.${elsewhere}`}
      />
    )
  return (
    <EmptyState title={title} text={`Nenhuma parcela corresponde a esta pesquisa.${elsewhere}`}>
      <Button onClick={() => ask(allInstallments)}>Todas as parcelas</Button>
    </EmptyState>
  )
}

/**
 * An undefined amount is one not yet known and shows a dash, while a real 0 is written as money.
 * React would write data-extra="false" for a false value, so it is turned into undefined and the
 * attribute is left out.
 */
const Sum = ({ name, of: amount, extra }: { name: string; of: number | undefined; extra?: boolean }) => (
  <div data-extra={extra || undefined}>
    <dt>{name}</dt>
    <dd>{amount === undefined ? '—' : moneyText(amount)}</dd>
  </div>
)
