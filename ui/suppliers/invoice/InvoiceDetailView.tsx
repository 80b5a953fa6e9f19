/*
 * Shows one stored invoice in a wide dialog: its parts to open, a summary with further actions,
 * and the confirmation of the whole invoice in the foot. useInvoice holds the loaded detail, the
 * typed changes, the negative mode and the action under way; that one object is handed to the
 * parts, the summary and the review dialog, so they work on the same state. Until the detail is
 * there, a loading sign stands in its place and nothing can be confirmed. Once the hook holds a
 * review, its dialog is drawn as well, and the plan is confirmed or put back there.
 */
import './invoice.css'
import { Barcode, FileDown, Images, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { textOf } from '../../../common/fields'
import type { NegativeMode } from '../../../common/purchasing/stock'
import type { StoredInvoice, StoredInvoiceDetail } from '../../../main/invoices/archive/types'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Loading } from '../../shell/kit/lists/Loading'
import { changesText } from '../../shell/kit/record/record'
import { type Section, Sections } from '../../shell/kit/record/Sections'
import { useEscapeFromFigures } from '../../shell/kit/record/use-escape-from-figures'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatDate } from '../../shell/words/dates'
import { SupplierField } from '../../stock/suppliers/SupplierField'
import { Payables } from '../detail/Payables'
import { onRecordKey } from '../detail/record-keys'
import { PhotoPagesDialog } from '../photos/PhotoPagesDialog'
import { documentOf, entryOf, hasPhotos, isManual, originOf, senderOf } from './facts'
import { HeaderPart } from './HeaderPart'
import { Lines } from './Lines'
import { StockReviewDialog } from './StockReviewDialog'
import { type OpenInvoice, useInvoice } from './use-invoice'

type PartId = 'items' | 'header' | 'payables'

/** One stored invoice whole: what came, where it is kept and what is owed for it, each to be put right afterwards. */
export function InvoiceDetailView({
  id,
  locked,
  onClose,
  onChanged,
  onRemove,
}: {
  /**
   * The text serves twice: as a flag it shuts the changes, and as the hint of the confirm button
   * it tells the reason.
   */
  id: number
  /** Why nothing can be changed here; empty where it can. */
  locked: string
  onClose(): void
  /** The invoice, its supplier or the stock is not what the lists show. */
  onChanged(): void
  onRemove(invoice: StoredInvoice): void
}) {
  // The hook gets the plain onClose, so a close that it starts itself passes without the question
  // that leave asks.
  const invoice = useInvoice(id, { onClose, onChanged })
  const { detail, busy, unsaved, review } = invoice
  // The items are open at first; undefined stands for no open part.
  const [open, setOpen] = useState<PartId | undefined>('items')
  // Its two halves belong together: form goes on the working area, onKeyDown on the dialog around
  // it.
  const figures = useEscapeFromFigures()
  const navigate = useNavigate()
  // Built anew at each drawing, because the headings carry live counts and amounts. Without a
  // detail the list is empty, so onRecordKey gets no parts to work with.
  const parts = detail ? partsOf(invoice, detail, !!locked) : []

  // Closing and going to the labels both pass through here, since either takes the user away from
  // what was typed. While an action runs, the call does nothing, so its result still finds the
  // invoice open.
  async function leave(go: () => void) {
    if (busy) return
    const question = `${changesText(unsaved)} sem confirmar nesta nota. Fechar e perder o que foi digitado?`
    // With nothing unsaved the test ends before confirmAction, and go runs without a question. A
    // refusal leaves the dialog and the typed changes as they are.
    if (!unsaved || (await confirmAction(question))) go()
  }
  const close = () => leave(onClose)

  return (
    <>
      <Modal
        title={detail ? `Nota de entrada ${textOf(detail.invoice.number)}`.trim() : 'Carregando nota'}
        extraWide
        className={detail ? 'desk invoice-detail' : 'invoice-detail'}
        initialFocus={detail && '.invoice-lines .line'}
        onClose={close}
        onKeyDown={event => {
          // Both handlers get the same event, the one for the figures first.
          figures.onKeyDown(event)
          onRecordKey(event, parts, setOpen)
        }}
        footer={
          <>
            <Button disabled={!!busy} shortcut="Esc" onClick={close}>
              Fechar
            </Button>
            <p className="quiet">
              {unsaved > 0
                ? `${changesText(unsaved)} sem confirmar`
                : !locked &&
                  'Recupera produtos apagados, cria os que faltam e confere os vínculos sem duplicar entradas.'}
            </p>
            <NextStep
              shortcut="Ctrl+Enter"
              busy={busy === 'all' && 'Conferindo nota...'}
              disabled={!!busy || !!locked || !detail}
              hint={locked}
              onClick={invoice.checkAll}
            >
              Confirmar nota e atualizar todo estoque
            </NextStep>
          </>
        }
      >
        {detail ? (
          <>
            <div className="work" {...figures.form}>
              <Sections sections={parts} open={open} onOpen={setOpen} />
            </div>
            <Summary
              invoice={invoice}
              detail={detail}
              locked={!!locked}
              onLabels={() => leave(() => navigate(`/produtos?etiquetasNota=${id}`))}
              onRemove={onRemove}
            />
          </>
        ) : (
          <Loading />
        )}
      </Modal>
      {review && <StockReviewDialog review={review} invoice={invoice} />}
    </>
  )
}

/**
 * Makes the sections with what each heading tells about its content. Items count their changes by
 * the number of edited lines, the header by its own count; the bills are only shown here and pass
 * none.
 */
function partsOf(invoice: OpenInvoice, detail: StoredInvoiceDetail, locked: boolean): Section<PartId>[] {
  const { items, payables } = detail
  const { record, changes } = invoice.header
  // A typed amount can be empty or no number at all; both become 0, which the next step takes as
  // nothing to tell.
  const amounts = (['freight', 'taxes', 'discount'] as const).map(name => Number(record[name]) || 0)
  // The names must stand in the same order as the fields above, as only the index joins them. With
  // a freight of 12, no taxes and an empty discount, amounts is [12, 0, 0], and just the text for
  // Frete outlives the filter(Boolean) below.
  const named = ['Frete', 'Impostos', 'Desconto'].map((name, at) => amounts[at] && `${name} ${moneyText(amounts[at])}`)
  // The parameter changes hides the header's count of the same name, so a part that passes none
  // gets 0 and not the header's number.
  const of = (id: PartId, title: string, holds: string, content: Section<PartId>['content'], changes = 0) => ({
    id,
    title,
    holds,
    changes,
    faults: 0,
    content,
  })
  return [
    of(
      'items',
      'Itens da nota',
      `${items.length} item(ns)`,
      <Lines invoice={invoice} locked={locked} />,
      invoice.editedLines.length,
    ),
    of(
      'header',
      'Número, datas e valores adicionais',
      [record.number && `NF ${record.number}`, `Série ${record.series || '—'}`, ...named].filter(Boolean).join(' • '),
      <HeaderPart invoice={invoice} locked={locked} />,
      changes,
    ),
    of(
      'payables',
      'Contas a pagar',
      payables.length
        ? `${payables.length} • ${moneyText(payables.reduce((sum, { amount }) => sum + amount, 0))}`
        : 'Nenhuma conta gerada',
      <Payables of={payables} nothing="A nota foi registrada sem contas a pagar." />,
    ),
  ]
}

/**
 * The choices appear in this order. The type does not demand that each mode is listed here,
 * whereas the record of examples below does not compile with one missing.
 */
const modes: readonly [NegativeMode, string][] = [
  ['add', 'Somar normalmente ao saldo atual'],
  ['correct_negative', 'Corrigir negativo usando a quantidade da nota'],
]
const examples: Record<NegativeMode, string> = {
  add: 'Exemplo: saldo -10 e entrada de 2 → saldo -8. Entradas já lançadas não serão somadas novamente.',
  correct_negative:
    'Exemplo: saldo -10 e entrada de 2 → saldo 2. Somente saldos negativos serão corrigidos, uma vez por nota. Linhas do mesmo produto são somadas.',
}

/** Who sent it and what it came to; right above the corner, how the corner treats what is missing. */
function Summary({
  invoice,
  detail,
  locked,
  onLabels,
  onRemove,
}: {
  invoice: OpenInvoice
  detail: StoredInvoiceDetail
  /**
   * Shuts the supplier field and takes away the removal and the negative mode; photos, XML and
   * labels do not depend on it.
   */
  locked: boolean
  /**
   * Comes wrapped in leave, so a press may first ask about unsaved changes and then not go at all.
   */
  onLabels(): void
  onRemove(invoice: StoredInvoice): void
}) {
  const [photos, showPhotos] = useState(false)
  // The labels lead to the products screen, so their entry is drawn only where this is true.
  const catalog = useScreenOpen('/produtos')
  // The mode lives in the hook and not here, because the lines reckon their previews with it too:
  // a choice made in this corner changes them at once.
  const { busy, mode, setMode } = invoice
  // The summary reads the stored invoice and not the header's typed record, so a date typed in the
  // header part does not show here before it is saved.
  const stored = detail.invoice
  const { day, code } = entryOf(stored)
  return (
    <section className="aside" aria-label="Resumo da nota">
      <Head above={originOf(stored)} title={senderOf(stored)} below={documentOf(stored) || '—'} />
      <SupplierField
        label="Fornecedor vinculado"
        value={stored.supplier_id ?? ''}
        disabled={locked || !!busy}
        onChange={invoice.linkSupplier}
      />
      <dl className="bill">
        <Line name="Emissão / entrada">
          {formatDate(stored.issue_date)} / {formatDate(stored.entry_date)}
        </Line>
        <Line name="Lançada" hint={code}>
          {day}
        </Line>
        <Line name="Total da nota" strong>
          {moneyText(stored.total)}
        </Line>
      </dl>
      <div className="menu">
        {hasPhotos(stored) && (
          <MenuEntry icon={Images} onClick={() => showPhotos(true)}>
            Ver fotos da nota
          </MenuEntry>
        )}
        {!isManual(stored) && (
          <MenuEntry icon={FileDown} disabled={!!busy} onClick={invoice.saveXml}>
            Salvar XML
          </MenuEntry>
        )}
        {catalog && (
          <MenuEntry icon={Barcode} disabled={!!busy || !detail.items.some(item => item.product_id)} onClick={onLabels}>
            Etiquetas dos produtos
          </MenuEntry>
        )}
        {!locked && (
          <MenuEntry icon={Trash2} className="loss" disabled={!!busy} onClick={() => onRemove(stored)}>
            Excluir e estornar
          </MenuEntry>
        )}
      </div>
      {!locked && (
        <div className="negative-mode">
          <ChoiceField<NegativeMode>
            label="Se houver estoque negativo"
            value={mode}
            choices={modes}
            onChange={setMode}
          />
          <small className="quiet">
            {examples[mode]} Saldo positivo continua somando normalmente. Confira a prévia antes de confirmar.
          </small>
        </div>
      )}
      {photos && <PhotoPagesDialog invoiceId={invoice.id} onClose={() => showPhotos(false)} />}
    </section>
  )
}
