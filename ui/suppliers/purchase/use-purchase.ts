/*
 * Holds everything a purchase consists of while it is edited, works out its sums and sends it.
 * Edits replace `head` or `rows`, and from these follow the lines that count, the totals and
 * whether anything was touched. Registering checks first and sends only when nothing is missing.
 * The rows are also kept outside the component at each change, so they outlive a closed form.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import {
  goodsTotal,
  type InvoicePhotoParseResult,
  type PurchaseFormRecord,
  purchaseTotal,
} from '../../../common/purchasing/form'
import { useAction, useRequest } from '../../shell/request'
import {
  filledRows,
  keepRows,
  keptRows,
  newRow,
  type PurchaseRow,
  type Refusal,
  refusedRow,
  rowsRead,
  sentLines,
} from './rows'

/**
 * The start of the head, from the photos where there are any. Payables are on at first for a typed
 * invoice and off for one from photos.
 */
const headOf = ({ payment_terms }: PurchaseFormRecord, read: InvoicePhotoParseResult | undefined) => ({
  supplierId: String(read?.supplier?.id ?? ''),
  invoiceNumber: read?.draft.invoiceNumber ?? '',
  invoiceSeries: read?.draft.invoiceSeries ?? '',
  issueDate: read?.draft.issueDate ?? '',
  /** Undefined: today. */
  entryDate: undefined as string | undefined,
  firstDueDate: undefined as string | undefined,
  accessKey: read?.draft.accessKey ?? '',
  paymentTerms: payment_terms ?? '',
  notes: read?.draft.notes ?? '',
  freight: read?.draft.freight ?? 0,
  taxes: read?.draft.taxes ?? 0,
  discount: read?.draft.discount ?? 0,
  installments: 1,
  createPayables: !read,
  photoReviewed: false,
})

export type PurchaseHead = ReturnType<typeof headOf>

/** An invoice that is typed, or that was read from photos, until it is registered. */
export function usePurchase(
  purchase: PurchaseFormRecord,
  read: InvoicePhotoParseResult | undefined,
  onDone: (message: string) => void,
) {
  // One for each opened form: after an answer that was lost, the next try finds what it had stored.
  const [requestId] = useState(() => crypto.randomUUID())
  // Head and rows take their start from the first render only; another `purchase` or `read` later
  // on doesn't reset them.
  const [head, setHead] = useState(() => headOf(purchase, read))
  const [rows, setRows] = useState<readonly PurchaseRow[]>(() => (read ? rowsRead(read.items) : keptRows()))
  // A new object only when head or rows change, so comparing identity tells whether anything was
  // edited. Typing a value and taking it back still counts as an edit.
  const draft = useMemo(() => ({ head, rows }), [head, rows])
  const [begun] = useState(draft)
  /** Why it was not registered; so long as nothing is changed. */
  const [refused, refuse] = useState<{ message: string; draft: unknown }>()
  useEffect(() => keepRows(rows), [rows])
  const clock = useRequest('settings:business-clock')
  const today = clock.data?.date ?? ''
  // `??` replaces only undefined: a date the user has emptied stays empty and is refused, instead
  // of turning back into today.
  const entryDate = head.entryDate ?? today
  const firstDueDate = head.firstDueDate ?? today

  const lines = useMemo(() => filledRows(rows), [rows])
  const subtotal = goodsTotal(lines)
  const total = purchaseTotal(subtotal, head)
  // The rows are emptied in both places because `onDone` may take the form away before the effect
  // has kept the empty list; the registered items would then come back in the next form.
  const sending = useAction('purchases:create', () => {
    setRows([])
    keepRows([])
    onDone(
      head.createPayables
        ? 'Nota manual registrada, estoque e contas a pagar atualizados'
        : 'Nota manual registrada sem gerar contas a pagar',
    )
  })

  /** Where something is missing, if anything is. */
  function register(): Refusal | undefined {
    // The first obstacle wins: rows, then entry date, then the review of the photos. The date
    // isn't asked for until the clock has answered.
    const missing: Refusal | undefined =
      refusedRow(rows) ??
      (today && !entryDate
        ? { message: 'Informe a data de entrada.', field: '[name="entryDate"]' }
        : read && !head.photoReviewed
          ? { message: 'Confira as fotos, produtos e valores antes de registrar.', field: '[name="photoReviewed"]' }
          : undefined)
    // Noted even when nothing is missing: the empty message lets an error of the sending show
    // through, and `draft` makes either vanish at the next edit.
    refuse({ message: missing?.message ?? '', draft })
    if (missing) return missing
    // `head` is spread first so that the filled dates and the settled supplier replace its raw
    // values; an unchosen supplier goes as null.
    sending({
      ...head,
      entryDate,
      firstDueDate,
      requestId,
      supplierId: purchase.id ?? (head.supplierId || null),
      issuerName: read?.draft.issuerName || purchase.name,
      photoPageIds: read?.pageIds ?? [],
      items: sentLines(rows, !!read),
      subtotal,
      total,
    })
    return undefined
  }

  return {
    head: { ...head, entryDate, firstDueDate },
    set: useCallback((change: Partial<PurchaseHead>) => setHead(head => ({ ...head, ...change })), []),
    rows,
    changeRow: useCallback(
      (key: number, edit: (row: PurchaseRow) => PurchaseRow) =>
        setRows(rows => rows.map(row => (row.key === key ? edit(row) : row))),
      [],
    ),
    removeRow: useCallback((key: number) => setRows(rows => rows.filter(row => row.key !== key)), []),
    addRow() {
      // Made outside the state update so that its key can be returned at once.
      const row = newRow()
      setRows(rows => [...rows, row])
      return row.key
    },
    clearRows: () => setRows([newRow()]),
    lines,
    subtotal,
    total,
    isTouched: begun !== draft,
    busy: sending.busy,
    refusal: refused?.draft === draft ? refused.message || sending.error : '',
    register,
  }
}

export type Purchase = ReturnType<typeof usePurchase>
