import { useCallback, useEffect, useRef, useState } from 'react'
import type { Fields } from '../../../common/fields'
import type { InvoiceStockResult, NegativeMode } from '../../../common/purchasing/stock'
import type { StoredInvoiceDetail, StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { dismissToast, notify } from '../../shell/kit/notices/notify'
import type { Edit } from '../../shell/kit/record/record'
import { useRun } from '../../shell/use-run'
import { headerChanges, headerOf } from './header'
import { changesOf, editOf, storedLine, type TypedLine, type TypedLines, typedSince } from './line'

/** What a confirmation would do, and the confirmation itself. */
export type StockReview = {
  plan: InvoiceStockResult
  confirm(planHash: string): Promise<InvoiceStockResult>
  /** The edits that it takes along. */
  sent: TypedLines
}

const nothingTyped: { header: Fields; lines: TypedLines } = { header: {}, lines: {} }

/**
 * One stored invoice and what is typed over it. What was typed lies apart from what is stored, so that a reload after one
 * line was confirmed keeps the edits of all others.
 */
export function useInvoice(id: number, { onClose, onChanged }: { onClose(): void; onChanged(): void }) {
  const { busy, run } = useRun()
  const [detail, setDetail] = useState<StoredInvoiceDetail>()
  const [typed, setTyped] = useState(nothingTyped)
  const [mode, setMode] = useState<NegativeMode>('add')
  const [review, setReview] = useState<StockReview>()
  const latest = useRef({ load: 0, onClose, onChanged })
  Object.assign(latest.current, { onClose, onChanged })

  const load = useCallback(async () => {
    const { current } = latest
    const mine = ++current.load
    try {
      const answer = await rendererApi.invoke('fiscal:purchase:detail', { id })
      if (mine === current.load) setDetail(answer)
    } catch (failure) {
      if (mine !== current.load) return
      notify(errorMessage(failure), 'error')
      current.onClose()
    }
  }, [id])
  useEffect(() => {
    const { current } = latest
    load()
    return () => {
      current.load++
    }
  }, [load])

  /** The stored invoice is another one now. */
  async function changed() {
    latest.current.onChanged()
    await load()
  }
  const confirmed = (sent: TypedLines) => setTyped(now => ({ ...now, lines: typedSince(now.lines, sent) }))

  const stored = detail && headerOf(detail)
  const headerEdits = stored ? headerChanges(stored, typed.header) : {}
  const items = detail?.items ?? []
  const lineEdits = (item: StoredInvoiceItem) => changesOf(storedLine(item), typed.lines[item.id])
  const editedLines = items.filter(item => typed.lines[item.id] && Object.keys(lineEdits(item)).length)

  const preview = (name: string, sent: TypedLines, ask: (how: object) => Promise<unknown>) =>
    run(
      name,
      async () => {
        const plan = (await ask({ preview: true })) as InvoiceStockResult
        // That an older one no longer held is settled.
        dismissToast()
        setReview({ plan, sent, confirm: planHash => ask({ planHash }) as Promise<InvoiceStockResult> })
      },
      'Não foi possível conferir a nota.',
    )

  return {
    id,
    busy,
    detail,
    mode,
    setMode,
    review,
    closeReview: () => setReview(undefined),
    /** How many edits would be lost. */
    unsaved: Object.keys(headerEdits).length + editedLines.length,

    header: { stored, record: { ...stored, ...typed.header }, changes: Object.keys(headerEdits).length },
    editHeader: (change: Edit) =>
      setTyped(now => {
        const header =
          typeof change === 'function' ? change({ ...stored, ...now.header }) : { ...now.header, ...change }
        return { ...now, header }
      }),
    saveHeader: () =>
      run('header', async () => {
        await rendererApi.invoke('fiscal:purchase:update', { id, ...headerEdits })
        // What was typed meanwhile stays.
        setTyped(now => ({ ...now, header: headerChanges(headerEdits, now.header) }))
        notify('Dados da nota atualizados')
        await changed()
      }),

    /** Fails into the field, which keeps the former supplier. */
    async linkSupplier(supplierId: string) {
      const answer = await rendererApi.invoke('fiscal:purchase:link-supplier', {
        id,
        supplierId: Number(supplierId) || null,
      })
      const { updatedProducts } = answer
      notify(`Fornecedor da nota atualizado${updatedProducts ? ` em ${updatedProducts} produto(s)` : ''}`)
      await changed()
    },

    editedLines,
    typedLine: ({ id }: StoredInvoiceItem) => typed.lines[id],
    lineOf: (item: StoredInvoiceItem) => ({ ...storedLine(item), ...typed.lines[item.id] }),
    lineEdits,
    editLine: ({ id }: StoredInvoiceItem, change: TypedLine) =>
      setTyped(now => ({ ...now, lines: { ...now.lines, [id]: { ...now.lines[id], ...change } } })),

    /** Shows what confirming one line would do. A line without goods has nothing to show: it is unlinked at once. */
    checkLine(item: StoredInvoiceItem) {
      const line = typed.lines[item.id] ?? {}
      const sent = { [item.id]: line }
      const edit = editOf(item, line)
      const { goods, updateStock } = { ...storedLine(item), ...line }
      const name = `line-${item.id}`
      if (goods || updateStock)
        return preview(name, sent, how =>
          rendererApi.invoke('fiscal:purchase:item:update', {
            ...edit,
            ...how,
            reconcile458: true,
            negativeMode: mode,
          }),
        )
      return run(name, async () => {
        await rendererApi.invoke('fiscal:purchase:item:update', { ...edit, productId: null, variantId: null })
        confirmed(sent)
        notify('Vínculo removido e entrada estornada')
        await changed()
      })
    },

    /** The same for the whole invoice: all of its goods are to be in the stock. */
    checkAll() {
      const edits = items.map(item => ({ ...editOf(item, typed.lines[item.id]), updateStock: true }))
      return preview('all', typed.lines, how =>
        rendererApi.invoke('fiscal:purchase:stock:apply-all', { id, items: edits, negativeMode: mode, ...how }),
      )
    },

    confirm: ({ plan, confirm, sent }: StockReview) =>
      run('confirm', async () => {
        try {
          const done = await confirm(plan.planHash)
          confirmed(sent)
          notify(
            `Nota confirmada: ${done.restoredProducts} recuperado(s), ${done.createdProducts} criado(s), ${done.linkedProducts} vinculado(s) e ${done.negativeCorrections} saldo(s) negativo(s) corrigido(s). Entradas anteriores não foram duplicadas.`,
            'success',
            6000,
          )
        } finally {
          // Refused because the stock has moved on: the next preview begins with what is there now.
          setReview(undefined)
          await changed()
        }
      }),

    saveXml: () =>
      run('xml', async () => {
        const answer = await rendererApi.invoke('fiscal:purchase:download', { id })
        if (!('canceled' in answer)) notify('XML salvo na pasta escolhida')
      }),
  }
}

export type OpenInvoice = ReturnType<typeof useInvoice>
