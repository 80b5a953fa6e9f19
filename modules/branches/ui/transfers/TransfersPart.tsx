/*
 * Puts the list of transfers and the chosen transfer side by side. The list's query and rows live
 * here, so they outlast the moment when the lines of one transfer take the list's place. `wide`
 * decides between the two, but takes effect only once a transfer is loaded; until then the list
 * stays.
 */
import { useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { Resting } from '../frame/Parts'
import { type Branches, useNews } from '../frame/use-branches'
import { TransferColumn } from './TransferColumn'
import { TransferLines } from './TransferLines'
import { everything, TransferList } from './TransferList'

/** All goods that went between the companies; beside them one transfer with its next step. */
export function TransfersPart({ screen }: { screen: Branches }) {
  const { transfer } = screen
  // Starts from `everything`; what is typed waits 220 ms before it is asked for.
  const list = usePagedList(everything, query => rendererApi.invoke('branches:history', query), { typingPauseMs: 220 })
  const { query, ask, rows, pages } = list
  useNews(screen, list.load)
  // Thirty lines that somebody checks one by one need the whole width.
  const [wide, widen] = useState(false)
  // Narrows as well as closes: were `wide` left true, the next transfer would open over the list
  // at once.
  const close = () => {
    widen(false)
    screen.closeTransfer()
  }
  const search = useRef<HTMLInputElement>(null)
  // Held by whichever button stands in the corner, that of the column or the one for a new
  // transfer, so the keys reach either.
  const corner = useRef<HTMLButtonElement>(null)
  // Clearing goes back one step at a time: first from wide to narrow, then it closes the transfer.
  useListKeys({
    search,
    next: corner,
    turn: { page: query.page, pages, go: page => ask({ page }) },
    onClear: wide ? () => widen(false) : transfer && close,
  })
  useSearchFocus([rows, transfer], search)
  return (
    <>
      {wide && transfer ? (
        <div className="work listing">
          <header className="tools">
            <h2>{transfer.detail.lines.length} produto(s) da remessa</h2>
          </header>
          <div className="rows">
            <TransferLines screen={screen} transfer={transfer} />
          </div>
        </div>
      ) : (
        <TransferList screen={screen} list={list} search={search} onWiden={() => widen(true)} />
      )}
      {transfer ? (
        <TransferColumn
          key={transfer.detail.id}
          screen={screen}
          transfer={transfer}
          corner={corner}
          wide={wide}
          onWiden={widen}
          onClose={close}
        />
      ) : (
        <>
          <Resting screen={screen} />
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => screen.show('stock')}>
            Nova transferência
          </NextStep>
        </>
      )}
    </>
  )
}
