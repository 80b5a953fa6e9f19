/*
 * Leads a stock entry through three steps in one window: choosing goods and quantities, checking
 * the balances, and the receipt. The entry from useStockEntry decides the step: a receipt shows
 * the last one, otherwise a preview shows the second, otherwise the form is open. The shelf and
 * the delivery panel change the entry, while the code here decides where the focus goes, what
 * closing means, and what Enter and Ctrl+Enter do.
 */
import '../../../assets/styles/office.css'
import '../../../assets/styles/corrections.css'
import './entry.css'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { currency } from '../../../common/money'
import { escapeFromFigure } from '../../sales/actions/goods/GoodsDialog'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Arrived } from './Arrived'
import { quantityOf, totalCost } from './draft'
import { EntrySums } from './EntrySums'
import { Received } from './Received'
import { Review } from './Review'
import { Shelf } from './Shelf'
import { type StockEntry, useStockEntry } from './use-stock-entry'

/** Goods that arrived: what and how many, what the stock becomes, and what was received. */
export function BulkStockEntryDialog({
  onClose,
  onSaved,
}: {
  onClose(): void
  /** The goods are in. The dialog still shows what became of the stock. */
  onSaved(): unknown
}) {
  const entry = useStockEntry(onSaved)
  const { lines, preview, receipt, busy, refusal } = entry
  // Holds the lines as they were before the press that is being handled: onToggle relies on that
  // to tell a new product, which asks for its quantity, from one that was already there.
  const arrived = new Map(lines.map(line => [line.key, quantityOf(line)]))
  const search = useRef<HTMLInputElement>(null)
  const writing = useRef<HTMLFieldSetElement>(null)
  // A count and not a flag, so that each press runs the effect again, also when the same line is
  // pressed twice. At 0 nobody has pressed yet, and the focus is left alone.
  const [pressed, press] = useState(0)
  // After a press somebody types how many there are. After a code the next code comes.
  useEffect(() => {
    if (pressed) (quantityIn(writing.current) ?? search.current)?.focus()
  }, [pressed])
  const askQuantity = () => press(times => times + 1)

  async function close() {
    // While something is running the window stays open. From the check, closing only leads one
    // step back; after the receipt it closes without a question. A single line is dropped unasked,
    // two or more need a yes.
    if (busy) return
    if (preview && !receipt) return entry.back()
    if (lines.length > 1 && !receipt && !(await confirmAction(`Descartar os ${lines.length} itens desta entrada?`)))
      return
    onClose()
  }

  return (
    <Modal
      title={receipt ? 'Entrada registrada' : preview ? 'Conferir entrada de estoque' : 'Receber mercadorias'}
      extraWide
      className="side wide desk goods-dialog stock-entry"
      onClose={close}
      onKeyDown={event => {
        escapeFromFigure(event)
        pressCorner(event)
      }}
      footer={<Foot entry={entry} onClose={close} />}
    >
      {receipt ? (
        <>
          <Received receipt={receipt} />
          <EntrySums lines={lines}>Movimentação: {receipt.requestId}</EntrySums>
        </>
      ) : preview ? (
        <>
          <Review preview={preview} refusal={refusal} />
          <EntrySums lines={lines}>
            Se houver uma venda ou outra movimentação durante a conferência, os saldos serão conferidos novamente antes
            de gravar.
          </EntrySums>
        </>
      ) : (
        <fieldset
          ref={writing}
          className="writing"
          disabled={busy}
          onKeyDownCapture={event => leadOn(event, search.current)}
        >
          <Shelf
            search={search}
            arrived={arrived}
            suppliers={entry.suppliers}
            onRead={entry.read}
            onToggle={offer => {
              entry.toggle(offer)
              if (arrived.has(offer.key)) search.current?.focus()
              else askQuantity()
            }}
            onAll={entry.add}
          />
          <Arrived
            entry={entry}
            onCurrent={key => {
              entry.choose(key)
              askQuantity()
            }}
          />
        </fieldset>
      )}
    </Modal>
  )
}

/**
 * The receipt is tested before the preview, as in the dialog, so that buttons and content belong
 * to the same step.
 */
function Foot({ entry, onClose }: { entry: StockEntry; onClose(): void }) {
  const { lines, preview, receipt, busy } = entry
  const shortcut = 'Ctrl+Enter'
  if (receipt)
    return (
      <NextStep shortcut={shortcut} onClick={onClose}>
        Concluir
      </NextStep>
    )
  if (preview)
    return (
      <>
        <Button disabled={busy} onClick={entry.back}>
          Voltar e ajustar
        </Button>
        <p className="quiet">
          {preview.rows.length} item(ns) para receber • {shortcut}
        </p>
        <NextStep busy={busy && 'Registrando entrada…'} onClick={entry.confirm}>
          Confirmar e adicionar ao estoque
        </NextStep>
      </>
    )
  return (
    <>
      <Button disabled={busy} onClick={onClose}>
        Cancelar
      </Button>
      <NextStep
        shortcut={shortcut}
        busy={busy && 'Conferindo…'}
        disabled={!lines.length}
        hint={`${lines.length} produto(s) • ${currency(totalCost(lines))} em custo estimado`}
        onClick={entry.check}
      >
        Conferir quantidades
      </NextStep>
    </>
  )
}

/** The field or button that follows in the same line, or in the same group of the delivery. */
const behind = (field: HTMLElement, place: Element) =>
  [...place.querySelectorAll<HTMLElement>('.aside .fields :is(input, button):enabled:not([tabindex="-1"])')].find(
    next => field.compareDocumentPosition(next) & Node.DOCUMENT_POSITION_FOLLOWING && next.checkVisibility(),
  )

/**
 * The first input of the open line: the closed boxes where there is a box, otherwise the loose
 * quantity.
 */
const quantityIn = (place: Element | null) => place?.querySelector<HTMLElement>('.arrived input')

function pressCorner(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !event.ctrlKey) return
  event.preventDefault()
  // Keys held down repeat the event; without this check one long press could run on from checking
  // to confirming.
  if (!event.repeat) event.currentTarget.querySelector<HTMLElement>('footer > .next')?.click()
}

/**
 * Enter goes from the search to the quantity of the open line, and from there back to the search. From the cost on it goes
 * through all that is asked of the delivery first.
 */
function leadOn(event: KeyboardEvent, search: HTMLInputElement | null): void {
  const field = event.target
  const place = event.currentTarget
  if (event.key !== 'Enter' || event.ctrlKey || !(field instanceof HTMLInputElement)) return
  const quantity = quantityIn(place)
  // A search with text in it keeps its Enter, and an empty one leads to the quantity. A combobox
  // keeps its Enter too. From the cost, the next enabled and visible field of the panel follows,
  // so folded ones are skipped; when none is left, the search is next.
  const next =
    field === search
      ? !search.value && quantity
      : field.role !== 'combobox' && ((field !== quantity && behind(field, place)) || search)
  if (!next) return
  event.preventDefault()
  // The fieldset calls this in the capture phase, so stopping here keeps the field's own Enter
  // handling from running as well.
  event.stopPropagation()
  next.focus()
}
