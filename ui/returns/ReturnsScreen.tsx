/*
 * Draws the list of returns with its tools, sums and pages, a line for the chosen row, and at most
 * one dialog over them. Page, shelf and choice live in `list`, which the parts share; `open` holds
 * the kind of dialog together with the row it is about, and the parts open one by handing that to
 * `show`. A dialog that is done closes and has the list loaded again, so that rows and sums follow
 * what was booked.
 */
import '../../assets/styles/office.css'
import './returns.css'
import { useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { userCanProductReturn } from '../../common/selling/returns'
import { moneyText } from '../shell/kit/fields/money-text'
import { Pagination } from '../shell/kit/lists/Pagination'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { notify } from '../shell/kit/notices/notify'
import { useShell } from '../shell/layout/shell'
import { formatQuantity3 } from '../shell/words/formats'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { ChosenLine } from './chosen/ChosenLine'
import { chosenOf, nextStepOf } from './chosen/chosen'
import { CancelReturnDialog } from './dialogs/CancelReturnDialog'
import { ContainerBackDialog } from './dialogs/ContainerBackDialog'
import { QuarantineDialog } from './dialogs/QuarantineDialog'
import { StockReturnDialog } from './dialogs/StockReturnDialog'
import type { ReturnsDialog } from './dialogs/types'
import { ReturnsTable } from './list/ReturnsTable'
import { ReturnsTools } from './list/ReturnsTools'
import { useReturns } from './list/use-returns'
import { SaleReturnDialog } from './sale/SaleReturnDialog'
import { useLinkedContainers, useReturnsLink } from './use-returns-link'

/** Everything that comes back: containers that customers owe, goods with or without money, and what was set apart. */
export function ReturnsScreen() {
  const { operator } = useShell('operator')
  const manages = userCanProductReturn(operator, 'returns_manage')
  const navigate = useNavigate()
  const link = useReturnsLink()
  const list = useReturns(link)
  // The link is looked at for the first render only: once closed, the dialog stays closed,
  // although `link.refunds` is still set.
  const [open, show] = useState<ReturnsDialog | undefined>(() => (link.refunds ? { kind: 'sale' } : undefined))
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { data, chosenId, shelf } = list
  const chosen = chosenOf(list)

  // Unlike the sale dialog this one cannot be open from the start: it needs a whole row, and the
  // pending ones are there only after the list has its first answer.
  useLinkedContainers(link, data?.pending, row => show({ kind: 'container', row }))
  useListKeys({
    search,
    next: corner,
    turn: { page: list.page, pages: list.pages, go: list.turn },
    onClear: () => list.choose(0),
  })
  useSearchFocus([data, chosenId, shelf], search)

  const onClose = () => show(undefined)
  // For the dialogs about one row that is already listed: they leave the shelf as it is, and pass
  // on whatever `notify` takes, so each chooses its own words.
  const done = {
    onClose,
    onDone(...told: Parameters<typeof notify>) {
      onClose()
      list.reload()
      notify(...told)
    },
  }
  // Goods that were taken back are shown where they are now listed. The list is loaded again
  // besides the switch, since history may have been the shelf already.
  const inHistory = () => {
    onClose()
    list.show('history')
    list.reload()
  }
  // A failed request takes the table's place only while there is no data; later the last rows
  // stay. The way to the whole list is offered only where the link narrows it to a customer or a
  // sale, and it replaces the address, so that going back does not lead to the narrowed list
  // again.
  return (
    <main className="split office with-sum">
      <div className="work listing returns-list">
        <ReturnsTools
          list={list}
          field={search}
          onWhole={link.customerId || link.saleId ? () => navigate('/devolucoes', { replace: true }) : undefined}
          onTakeBack={nextStepOf(chosen, manages) === 'sale' ? undefined : () => show({ kind: 'sale' })}
          onAdjust={() => show({ kind: 'stock' })}
        />
        {!data && list.error ? (
          <RequestFailed error={list.error} onRetry={list.reload} />
        ) : (
          <ReturnsTable list={list} manages={manages} show={show} />
        )}
        <footer className="foot">
          <dl>
            <Sum name="Pendências">{data?.pendingCount}</Sum>
            <Sum name="Devolvido hoje">{data && formatQuantity3(data.returnedTodayQuantity)}</Sum>
            <Sum name="Perdas hoje">{data && moneyText(data.lossTodayCost)}</Sum>
            <Sum name="Quarentena">{data && formatQuantity3(data.quarantineQuantity)}</Sum>
          </dl>
          <Pagination
            page={list.page}
            pages={list.pages}
            total={list.total}
            pageSize={list.pageSize}
            loading={!data}
            onPage={list.turn}
          />
        </footer>
      </div>
      <ChosenLine chosen={chosen} list={list} manages={manages} corner={corner} show={show} />
      {open?.kind === 'sale' && (
        <SaleReturnDialog saleId={link.saleId || undefined} onClose={onClose} onDone={inHistory} />
      )}
      {open?.kind === 'stock' && (
        <StockReturnDialog
          link={link}
          manages={manages}
          onClose={onClose}
          onDone={message => {
            // The message has to be told here, as `inHistory` takes none and gives no notice
            // itself.
            inHistory()
            notify(message)
          }}
        />
      )}
      {open?.kind === 'container' && <ContainerBackDialog row={open.row} {...done} />}
      {open?.kind === 'cancel' && <CancelReturnDialog entry={open.entry} {...done} />}
      {open?.kind === 'quarantine' && <QuarantineDialog item={open.item} {...done} />}
    </main>
  )
}

/**
 * The dash is for sums that are not known yet: `??` lets a count of 0 through, which `||` would
 * turn into a dash as well.
 */
const Sum = ({ name, children }: { name: string; children: React.ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children ?? '—'}</dd>
  </div>
)
