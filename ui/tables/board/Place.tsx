/*
 * Draws one table of the room as a button: a served one with its number, open sum, guest and
 * standing, a free one with its number and seats. The standing is a single sign, picked by urgency
 * from the kitchen count, the bill's revision, the item count and the time since opening.
 */
import { Clock, PrinterX, ReceiptText } from 'lucide-react'
import { textOf } from '../../../common/fields'
import type { BoardTable } from '../../../main/tables/board/list'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { isServed, minutesOpen, openDurationLabel, tableNameOf } from '../words'

/**
 * In minutes and inclusive: 119 is still plain text, 120 becomes a warning.
 */
const longStay = 120

type PlaceProps = {
  table: BoardTable
  chosen: boolean
  /** The kitchen gets tickets from this shop's tills. */
  cooks: boolean
  /**
   * Passed in rather than read here, so durations move on only when the parent renders with a new
   * time.
   */
  now: number
  onChoose(): void
  /**
   * A double click also sends its single clicks first, so onChoose has already run when this is
   * called.
   */
  onOpen(): void
}

/** Where guests sit lies their bill; a free table is the bare counter. */
export function Place({ table, chosen, cooks, now, onChoose, onOpen }: PlaceProps) {
  // Decides both the look and the spoken label, so the two cannot disagree.
  const served = isServed(table)
  // "Varanda 2" has no number that everybody knows.
  const number = textOf(table.code) || table.id
  return (
    <button
      type="button"
      className="place"
      data-table={table.id}
      aria-pressed={chosen}
      aria-label={`${tableNameOf(table)}, ${served ? 'em atendimento' : 'livre'}`}
      onClick={onChoose}
      onDoubleClick={onOpen}
    >
      {served ? (
        <>
          <b>{number}</b>
          <b className="sum">{moneyText(table.remaining)}</b>
          <span>{textOf(table.customer_name)}</span>
          <Standing table={table} cooks={cooks} now={now} />
        </>
      ) : (
        <>
          <span>{number}</span>
          <small>
            {table.capacity} {table.capacity === 1 ? 'lugar' : 'lugares'}
          </small>
        </>
      )}
    </button>
  )
}

/** One thing: what these guests wait for, or how long they have been here. */
function Standing({ table, cooks, now }: Pick<PlaceProps, 'table' | 'cooks' | 'now'>) {
  // The order of the checks is the order of importance, and the first that fits wins: a table with
  // lacking dishes shows that even if its bill was asked for.
  const { opened_at, item_count, kitchen_lacking, bill_revision, content_revision } = table
  if (cooks && kitchen_lacking > 0)
    return (
      <Tag type="error" icon={PrinterX}>
        Não imprimiu
      </Tag>
    )
  // Equal revisions mean that the bill belongs to the present content. With both at 7 the tag
  // shows; one more change makes the content 8 and it goes. The item count keeps a table without
  // items from passing this test.
  if (item_count > 0 && bill_revision === content_revision)
    return (
      <Tag type="success" icon={ReceiptText}>
        Pediu a conta
      </Tag>
    )
  if (!item_count)
    return (
      <Tag type="warning" icon={Clock}>
        Sem pedido
      </Tag>
    )
  // Without an opening time there is no duration to tell, so a fixed text takes its place.
  const time = opened_at ? openDurationLabel(opened_at, now) : 'Atendimento iniciado'
  return minutesOpen(opened_at, now) >= longStay ? (
    <Tag type="warning" icon={Clock}>
      {time}
    </Tag>
  ) : (
    <small>{time}</small>
  )
}
