/*
 * Shows one notice at a time: a loading error with a retry, or the first table whose dishes the
 * kitchen lacks. For such a table the account is loaded to name the dishes, and the button sends
 * the whole account again under its known revision. The revision that comes back hides the notice
 * until the account moves on.
 */
import { useState } from 'react'
import { dishName, isInKitchen } from '../../../common/selling/kitchen'
import type { BoardTable } from '../../../main/tables/board/list'
import type { TablePartialSummary } from '../../../main/tables/types'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { firePageEvent } from '../../shell/page-events'
import { useRun } from '../../shell/use-run'
import { formatQuantity3 } from '../../shell/words/formats'
import { tableNameOf } from '../words'
import { useAccount } from './use-account'

/**
 * stale means that an earlier list is still on screen, which the error text then says first.
 */
type Props = { rows: readonly BoardTable[]; error: string; stale: boolean; onRetry(): void }

/** Beside the search: what the room waits for. A dish that nobody cooks comes before all else but an old list. */
export function KitchenNotice({ rows, error, stale, onRetry }: Props) {
  // Only the first such table is shown; the next one gets its turn when this one no longer lacks
  // anything in the rows.
  const table = rows.find(({ kitchen_lacking }) => kitchen_lacking > 0)
  if (error)
    return (
      <div className="notice error" role="alert">
        <p>
          {stale && 'Exibindo a última atualização. '}
          {error}
        </p>
        <Button look="ghost" onClick={onRetry}>
          Tentar novamente
        </Button>
      </div>
    )
  // The key gives each table its own component, so a revision remembered as sent for one is never
  // compared with another's.
  return table ? <MissingDishes key={table.id} table={table} /> : null
}

function MissingDishes({ table }: { table: BoardTable }) {
  const { operator } = useShell('operator')
  const { account } = useAccount(table.id, table.kitchen_lacking)
  const { busy, run } = useRun()
  // The content revision of the last successful sending; 0 stands for none yet.
  const [sent, setSent] = useState(0)
  const dishes = account?.items.filter(item => !isInKitchen(item)) ?? []
  // Right after sending, the rows may still count dishes as lacking. As long as the account is at
  // the revision just saved, nothing is shown; a later revision can bring the notice back.
  if (!account || !dishes.length || sent === account.table.content_revision) return null
  // The text names two dishes and counts the rest: five missing ones give two names and "e mais
  // 3".
  const named = dishes.map(item => `${formatQuantity3(item.quantity)} × ${dishName(item.name, item)}`)
  const send = () =>
    run('send', async () => {
      // The account's revision and item ids go along, telling the receiver which state of the bill
      // this sending was based on.
      const { table: saved } = await sendAgain(account, operator.name || operator.username)
      setSent(saved.content_revision)
      notify(`${tableNameOf(table)} enviada para preparação.`)
      // Fired only after success, so that other listeners on the page learn of the change.
      firePageEvent('quorvo:tables-changed', { source: 'board' })
    })
  return (
    <div className="notice error" role="alert">
      <p>
        Cozinha não imprimiu: {tableNameOf(table)}, {named.slice(0, 2).join(', ')}
        {named.length > 2 && ` e mais ${named.length - 2}`}
      </p>
      <Button look="ghost" busy={busy !== ''} onClick={send}>
        Enviar de novo
      </Button>
    </div>
  )
}

/** The bill as it is, stored once more: the kitchen gets just what it lacks. */
const sendAgain = ({ table, items }: TablePartialSummary, operatorName: string) =>
  rendererApi.invoke('delivery:table:send-preparation', {
    tableId: table.id,
    operatorName,
    expectedRevision: table.content_revision,
    knownTableItemIds: items.map(({ id }) => id),
    items: items.map(({ id, product_id, created_at, ...item }) => ({
      ...item,
      tableItemId: id,
      lineKey: `table-row:${id}`,
      productId: product_id,
      addedAt: created_at,
    })),
  })
