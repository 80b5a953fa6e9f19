/*
 * Holds the state of one stock entry and leads it from writing down through checking to receiving.
 * Offers become lines, `check` sends the lines and stores the answer as the preview, and `confirm`
 * sends the entries of that preview, not the lines, so that what was read is what gets booked. A
 * refusal belongs to the very object that was sent last: since edits replace the lines array, any
 * edit makes the message go away.
 */
import { useMemo, useState } from 'react'
import { idOf, textOf } from '../../../common/fields'
import type { ReceivedStockLine, StockEntryPreview, StockEntryReceipt } from '../../../main/stock/entry/types'
import { batchRequests } from '../../catalog/products/tools/batch-requests'
import type { Offer } from '../../sales/actions/goods/lines'
import { rendererApi } from '../../shell/client'
import { comingUp } from '../../shell/double-press'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { notify } from '../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../shell/request'
import {
  type ArrivedLine,
  arrivedLine,
  asEntries,
  isComplete,
  newDelivery,
  oneMore,
  refusedLine,
  takesGoods,
  withDelivery,
  withStockOf,
} from './draft'

/** A delivery on its way into the stock: written down, checked against the stock, received. */
export function useStockEntry(onSaved: () => unknown) {
  const [lines, setLines] = useState<ArrivedLine[]>([])
  const [chosen, choose] = useState('')
  const [delivery, setDelivery] = useState(newDelivery)
  // Undefined while the lines are still being written. `isNew` is started when the answer arrives
  // and lets `confirm` ignore a press that comes too soon after it.
  const [preview, setPreview] = useState<StockEntryPreview & { isNew(): boolean }>()
  const [receipt, setReceipt] = useState<StockEntryReceipt<ReceivedStockLine>>()
  // Passed as an initialiser, so it runs once and the same requestIdOf serves each confirmation
  // for as long as the hook lives.
  const [requestIdOf] = useState(batchRequests)
  const known = useRequest('db:list', { table: 'suppliers', limit: 10_000 }).data
  // Empty until the list has loaded. A line made before that takes its supplier from the shared
  // delivery alone.
  const suppliers = useMemo(() => new Map(known?.map(({ id, name }) => [idOf(id), textOf(name)])), [known])
  /** The lines or the preview that were sent last. */
  const [sent, setSent] = useState<unknown>()
  // Falls back to the last line when nothing is chosen or the chosen line was removed, so it is
  // undefined only when there are no lines.
  const current = lines.find(({ key }) => key === chosen) ?? lines.at(-1)

  // Offers that are there already are passed over, so adding a page doesn't overwrite quantities
  // that were typed.
  function add(offers: readonly Offer[]) {
    setLines(now => {
      const there = new Set(now.map(({ key }) => key))
      const added = offers.filter(({ key }) => !there.has(key))
      return [...now, ...added.map(offer => arrivedLine(offer, delivery, suppliers))]
    })
    choose(offers.at(-1)?.key ?? '')
  }
  const remove = (key: string) => setLines(now => now.filter(line => line.key !== key))

  /** Two codes that were read one after the other are both there, be it the same one. */
  function read(offer: Offer) {
    // The shelf disables the cards of such goods, but a code that is read has no card to hold it
    // back.
    if (!takesGoods(offer))
      return notify(`${offer.name}: faça a entrada nos produtos físicos, não nos combos ou serviços.`, 'warning')
    setLines(now =>
      now.some(({ key }) => key === offer.key)
        ? now.map(line => (line.key === offer.key ? oneMore(line) : line))
        : [...now, arrivedLine(offer, delivery, suppliers)],
    )
    choose(offer.key)
  }

  // The stock that was found also goes into the lines, so they show the same figures after going
  // back.
  const checking = useAction('stock:bulk-preview', answer => {
    setPreview({ ...answer, isNew: comingUp() })
    setLines(now => withStockOf(answer, now))
  })
  const confirming = useAction('stock:bulk-add', answer => {
    notify(
      answer.deduplicated
        ? 'Esta entrada já havia sido registrada; o estoque não foi duplicado.'
        : `${answer.count} entrada(s) de estoque registrada(s).`,
    )
    setReceipt(answer)
    // It stands, whatever becomes of the list behind.
    Promise.resolve(onSaved()).catch(() => {})
  })

  // An incomplete line is chosen and nothing is sent. If the server refuses, the lines are halved
  // to choose the one at fault, which for 30 lines takes six further previews at most. These go
  // past `checking`, so its error stays the one from the whole entry.
  async function check() {
    const wrong = lines.find(line => !isComplete(line))
    if (wrong) choose(wrong.key)
    if (wrong || !lines.length) return notify('Selecione produtos e informe quantidade maior que zero.', 'warning')
    setSent(lines)
    if (await checking({ entries: asEntries(lines) })) return
    const refused = await refusedLine(lines, some =>
      rendererApi.invoke('stock:bulk-preview', { entries: asEntries(some) }).then(
        () => false,
        () => true,
      ),
    )
    if (refused) choose(refused.key)
  }

  function confirm() {
    // The second half of a double press on "Conferir quantidades" confirms nothing that nobody has read.
    if (!preview || preview.isNew()) return
    const { entries } = preview
    setSent(preview)
    // The same entry again, after a lost answer, is the same entry.
    confirming({ entries, requestId: requestIdOf(entries) })
  }

  return {
    lines,
    suppliers,
    current,
    choose,
    add,
    read,
    remove,
    toggle: (offer: Offer) => (lines.some(({ key }) => key === offer.key) ? remove(offer.key) : add([offer])),
    // Finds the line by its key, so an edit must leave the key as it was.
    change: (changed: ArrivedLine) => setLines(now => now.map(line => (line.key === changed.key ? changed : line))),
    async clear() {
      if (lines.length === 1 || (await confirmAction(`Descartar os ${lines.length} itens desta entrada?`))) setLines([])
    },
    delivery,
    setDelivery,
    // Reaches only the lines that are there now. Those added later get the shared data when they
    // are made.
    applyDelivery() {
      setLines(now => now.map(line => withDelivery(line, delivery)))
      notify(`Dados comuns aplicados a ${lines.length} produto(s).`)
    },
    check,
    preview,
    // The lines are kept, so the entry can be corrected and checked again.
    back: () => setPreview(undefined),
    confirm,
    receipt,
    busy: checking.busy || confirming.busy,
    /** Why it goes no further, until something is changed. */
    refusal: sent === lines ? checking.error : sent === preview ? confirming.error : '',
  }
}

export type StockEntry = ReturnType<typeof useStockEntry>
