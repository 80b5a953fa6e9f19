/*
 * Lists the links of this company in a table and puts a column beside it, for the chosen link or,
 * without one, for a new invitation. The rows come straight from the shared overview, so a reload
 * started in either column renews the table too. Only the id of the chosen row is kept here. One
 * ref is handed to whichever column is shown, so that the list's keys lead to its next step.
 */
import { useRef, useState } from 'react'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { Link } from '../../main/links/overview'
import { PartsMenu } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'
import { InviteColumn } from './InviteColumn'
import { LinkColumn } from './LinkColumn'
import { relationOf, standingOf } from './words'

/**
 * Made once outside the component, so that the table is given the same array at each render.
 */
const columns: Column<Link>[] = [
  {
    key: 'store',
    label: 'Loja',
    cell: link => (
      <span className="two">
        <span>{link.otherName}</span>
        <small className="quiet">{relationOf(link)}</small>
      </span>
    ),
  },
  {
    key: 'standing',
    label: 'Situação',
    // Only an invitation that this company can accept is marked as a warning; one that waits for
    // the other side stays plain, and an ended link is dimmed.
    cell: link =>
      link.canAccept ? (
        <Tag type="warning">{standingOf(link)}</Tag>
      ) : (
        <span className={link.status === 'revoked' ? 'quiet' : undefined}>{standingOf(link)}</span>
      ),
  },
  {
    key: 'invited',
    label: 'Convite',
    cell: ({ created_by, created_at }) => (
      <span className="quiet">
        {created_by.name} • {formatDateTimeShort(created_at)}
      </span>
    ),
  },
]

/** The companies that this one knows; beside them the chosen one, or the way to invite another. */
export function LinksPart({ screen }: { screen: Branches }) {
  const { found, failure } = screen
  const [chosenId, choose] = useState('')
  // Looked up anew at each render, so after a reload the column shows the link with its new
  // status. If the id is no longer among the links, the result is undefined and the invitation
  // returns.
  const chosen = found?.links.find(({ id }) => id === chosenId)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner, onClear: () => choose('') })
  // A failure takes the place of the table only as long as nothing has been read; later ones leave
  // the known rows standing. The key on the link's column makes it start afresh for another row,
  // so an open PIN dialog is not carried over to a different company.
  return (
    <>
      <div className="work listing">
        <header className="tools">
          <h2 className="grow">Lojas vinculadas</h2>
          <PartsMenu screen={screen} />
        </header>
        {!found && failure.message ? (
          <RequestFailed error={failure.message} onRetry={screen.load} />
        ) : (
          <div className="rows fixed branch-links">
            <Table
              columns={columns}
              rows={found?.links}
              rowKey={({ id }) => id}
              current={chosenId}
              onRest={({ id }) => choose(id)}
              empty={
                <EmptyState
                  title="Cada loja mantém sua conta"
                  text="O vínculo compartilha acesso autorizado. Caixa, vendas, fiados, usuários e configurações fiscais continuam separados."
                />
              }
            />
          </div>
        )}
      </div>
      {chosen ? (
        <LinkColumn key={chosen.id} screen={screen} link={chosen} corner={corner} onClose={() => choose('')} />
      ) : (
        <InviteColumn screen={screen} corner={corner} />
      )}
    </>
  )
}
