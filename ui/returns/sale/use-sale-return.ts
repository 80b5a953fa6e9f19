import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { ReturnRequest, SaleToReturn } from '../../../main/returns/goods/types'
import type { ReturnFinancialReceipt, ReturnQuote } from '../../../main/returns/money/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { LookupRecord } from '../../shell/kit/fields/RecordLookupField'
import { notify } from '../../shell/kit/notices/notify'
import { newLocalId } from '../local-id'
import { printReturnReceipt } from '../print-receipt'
import { useSteps } from '../steps/use-steps'
import { type Choice, chosenOf, type Selection, selectionLeft, selectionOf } from './selection'

export type Settlement = 'credit' | 'cash' | 'pix'

const nothingTyped = {
  settlement: 'credit' as Settlement,
  /** Of somebody who may take goods back, where the operator may not. */
  pin: '',
  notes: '',
  /** Of who allows that money is handed over. */
  adminPin: '',
  refunded: false,
  reference: '',
  prints: false,
}

type Loaded = SaleToReturn & { localUuid: string }
type Work = 'sale' | 'quote' | 'save' | 'print'

/** Choose a sale, choose what comes back of it, check what that comes to, done. What fails leaves everything as typed. */
export function useSaleReturn(initialSaleId: number) {
  const [sale, setSale] = useState<Loaded>()
  /** The sale that is being opened, or that could not be. */
  const [wantedId, want] = useState(initialSaleId)
  const [selection, select] = useState<Selection>({})
  const [customer, setCustomer] = useState<LookupRecord | null>(null)
  const [form, setForm] = useState(nothingTyped)
  const [quote, setQuote] = useState<ReturnQuote>()
  const [receipt, setReceipt] = useState<ReturnFinancialReceipt>()
  const { busy, error, asks, run, clearError } = useSteps<Work>()

  const load = (saleId: number) => {
    want(saleId)
    return run('sale', async () => {
      const found = await rendererApi.invoke('returns:sale-detail', { saleId, pin: form.pin })
      const { customerId, customerName } = found.sale
      setSale({ ...found, localUuid: newLocalId() })
      setCustomer(customerId ? { id: customerId, name: customerName } : null)
      select(selectionOf(found.items))
      setForm(typed => ({ ...typed, adminPin: '', refunded: false }))
      want(0)
    })
  }

  /** Others take goods back, too: whoever chooses anew sees what is left now. */
  async function readAgain() {
    const found = await rendererApi.invoke('returns:sale-detail', { saleId: sale!.sale.id, pin: form.pin })
    setSale({ ...found, localUuid: sale!.localUuid })
    select(now => selectionLeft(found.items, now))
  }

  const opening = useRef(load)
  useEffect(() => {
    if (initialSaleId) opening.current(initialSaleId)
  }, [initialSaleId])

  const items = sale ? chosenOf(sale.items, selection) : []
  const request = {
    financialReturn: true,
    returnType: 'customer',
    saleId: sale?.sale.id ?? 0,
    customerId: Number(customer?.id) || null,
    creditDisposition: form.settlement,
    notes: form.notes,
    pin: form.pin,
    refundAdminPin: form.adminPin,
    refundConfirmed: form.refunded,
    refundReference: form.reference,
    localUuid: sale?.localUuid ?? '',
    items,
  } satisfies ReturnRequest

  return {
    ...{ sale, wantedId, selection, customer, form, quote, receipt, busy, error, asks },
    chosen: items.length,
    load,
    select,
    setCustomer,
    change: (change: Partial<typeof nothingTyped>) => setForm(typed => ({ ...typed, ...change })),
    choose: (id: number, change: Partial<Choice>) => select(now => ({ ...now, [id]: { ...now[id]!, ...change } })),
    /** Back to what was chosen, with all of it. */
    edit: () => {
      setQuote(undefined)
      return run('sale', readAgain)
    },
    leaveSale: () => {
      setQuote(undefined)
      setSale(undefined)
      clearError()
    },
    ask: () =>
      run('quote', async () => {
        try {
          setQuote(await rendererApi.invoke('returns:financial-quote', request))
        } catch (refusal) {
          // The refusal is what is told, whatever becomes of this.
          await readAgain().catch(() => {})
          throw refusal
        }
      }),
    confirm: () =>
      run('save', async () => {
        const answer = await rendererApi.invoke('returns:create', { ...request, quoteHash: quote!.quoteHash })
        const stored = answer.detail.financial!
        setReceipt(stored)
        setForm(typed => ({ ...typed, pin: '', adminPin: '' }))
        if (answer.idempotent) notify('Esta devolução já estava registrada: confira os valores.', 'warning', 9000)
        else notify('Devolução registrada. Valor descontado nos relatórios.')
        if (!form.prints) return
        await printReturnReceipt(stored.return_id!, form.pin).catch(failure => {
          throw new Error(`Devolução salva. Não foi possível imprimir: ${errorMessage(failure)}`)
        })
      }),
    print: () => run('print', () => printReturnReceipt(receipt!.return_id!, form.pin)),
  }
}

export type SaleReturn = ReturnType<typeof useSaleReturn>

/** Why the values cannot be asked for yet; empty where they can. */
export function missingOf({ sale, chosen, customer, form }: SaleReturn): string {
  if (!sale) return 'Escolha uma venda'
  if (!chosen) return 'Marque o que está voltando'
  if (!customer) return 'Escolha o cliente'
  return textOf(form.notes).length < 3 ? 'Descreva o motivo' : ''
}

/** Why the return cannot be confirmed yet. */
export function unconfirmedOf({ quote, form }: SaleReturn): string {
  if (!quote || quote.disposition === 'credit') return ''
  if (!form.adminPin) return 'Informe o PIN do administrador'
  return quote.availableSettlementCents > 0 && !form.refunded ? 'Confirme a entrega ao cliente' : ''
}
