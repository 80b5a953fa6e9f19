import { storedList, storedRecord } from '../../../../common/json'
import type { RowOf } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { messageOf } from '../../../../main/frame/failure'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { type Actor, storedActor } from '../actor'
import { type Company, companyOf, faultOf } from '../hub/books'
import { companyName, savedCompanies } from '../hub/companies'
import { hub } from '../hub/hub'
import type { transfers } from '../hub/tables'
import type { ReceivedLine, SentLine, SourceLine } from './lines'

export type TransferRow = RowOf<typeof transfers>
/** By which the hub says where a transfer stands. */
export type Marks = Pick<TransferRow, 'id' | 'source' | 'destination' | 'kind' | 'status' | 'dispatched' | 'received'>
export type TransferStatus = 'requested' | 'draft' | 'transit' | 'received' | 'cancelled'

/** What one of the two companies has written down with its stock. */
export type StockEvent<Line> = { at: string; by: Actor; lines: Line[] }

export const sendId = (transfer: string): string => `${transfer}:send`
export const receiveId = (transfer: string): string => `${transfer}:receive`

/**
 * Where a transfer stands. The companies' own files are the truth, for the goods are there. The hub's marks are an index of
 * them: they follow when the power went between the two, and where a file lacks what they say, an older copy took its place.
 */
function standingOf(transfer: Marks, sent: boolean, arrived: boolean): TransferStatus {
  if ((transfer.dispatched && !sent) || (transfer.received && !arrived))
    throw new Error(
      'O histórico desta transferência difere do banco restaurado. Confira os backups antes de movimentar o estoque.',
    )
  if (arrived && !sent) throw new Error('Recebimento sem saída correspondente. Confira os backups das duas empresas.')
  if (Number(sent) !== transfer.dispatched || Number(arrived) !== transfer.received) markMoved(transfer.id, arrived)
  if (arrived) return 'received'
  if (sent) return 'transit'
  if (transfer.status === 'cancelled') return 'cancelled'
  return transfer.kind === 'request' ? 'requested' : 'draft'
}

/** The goods have left, and with `arrived` they are there. What can't be marked now is marked at the next look. */
export function markMoved(id: string, arrived: boolean): void {
  try {
    statement(hub(), 'UPDATE transfers SET dispatched = 1, received = ? WHERE id = ?').run(Number(arrived), id)
  } catch (error) {
    appendRuntimeLog(`Transferência ${id} ainda sem marca no histórico de filiais: ${messageOf(error)}`)
  }
}

function eventOf<Line>({ db }: Company, id: string): StockEvent<Line> | null {
  const row = statement<{ data_json: string }>(db, 'SELECT data_json FROM branch_events514 WHERE id = ?').get(id)
  return row ? (storedRecord<StockEvent<Line>>(row.data_json) as StockEvent<Line>) : null
}

/** A transfer with all that both companies know of it. */
export function readTransfer(transfer: TransferRow) {
  const sent = eventOf<SentLine>(companyOf(transfer.source), sendId(transfer.id))
  const arrived = eventOf<ReceivedLine>(companyOf(transfer.destination), receiveId(transfer.id))
  return { transfer, sent, arrived, status: standingOf(transfer, sent !== null, arrived !== null) }
}

export type ReadTransfer = ReturnType<typeof readTransfer>

export const storedLines = ({ lines }: TransferRow): SourceLine[] => storedList<SourceLine>(lines)

export type ListedRow = Omit<TransferRow, 'lines' | 'searched'> & { line_count: number }

export type ListedTransfer = {
  id: string
  source: string
  destination: string
  sourceName: string
  destinationName: string
  /** `attention`: the two companies tell different things of it, and `note` says which. */
  status: TransferStatus | 'attention'
  kind: string
  createdAt: string
  createdBy: Actor
  note: string
  lineCount: number
}

/** Where each of many transfers stands, without a look at its goods. What speaks against it is thrown. */
export function standingsOf(rows: readonly Marks[]): (transfer: Marks) => TransferStatus {
  const written = new Map<string, Set<string> | Error>()
  /** Which of these events a company has, asked once for all of them. */
  const eventsOf = (tenantId: string): Set<string> => {
    const known = written.get(tenantId) ?? readEvents(tenantId, rows)
    written.set(tenantId, known)
    if (known instanceof Error) throw known
    return known
  }
  return transfer => {
    const { id, source, destination } = transfer
    return standingOf(transfer, eventsOf(source).has(sendId(id)), eventsOf(destination).has(receiveId(id)))
  }
}

/** Rows for a list. They need no lines, and a year of lines is megabytes. */
export function listTransfers(rows: readonly ListedRow[]): ListedTransfer[] {
  const saved = savedCompanies()
  const standing = standingsOf(rows)
  return rows.map(transfer => {
    const { id, source, destination, kind, note, created_at: createdAt, line_count: lineCount } = transfer
    const listed = {
      id,
      source,
      destination,
      sourceName: companyName(source, saved),
      destinationName: companyName(destination, saved),
      kind,
      createdAt,
      createdBy: storedActor(transfer.created_by),
      lineCount,
    }
    try {
      return { ...listed, note, status: standing(transfer) }
    } catch (error) {
      return { ...listed, note: faultOf(error), status: 'attention' as const }
    }
  })
}

function readEvents(tenantId: string, rows: readonly Marks[]): Set<string> | Error {
  try {
    const { db } = companyOf(tenantId)
    const ids = rows.flatMap(({ id }) => [sendId(id), receiveId(id)])
    const found = statement<string>(
      db,
      'SELECT id FROM branch_events514 WHERE id IN (SELECT value FROM json_each(?))',
    ).pluck()
    return new Set(found.all(JSON.stringify(ids)) as string[])
  } catch (error) {
    return error as Error
  }
}
