import { create } from 'zustand'
import type { Fields } from '../../../../common/fields'
import { usePos } from '../../../pos/state'

export type BookletAction = 'open' | 'print' | 'pdf' | 'whatsapp' | 'folder'

/** The booklet of a sale that has just been stored, with what became of its charges. */
export type SaleBooklet = {
  creditSaleId: number
  /** Its charges and its file are on their way: only what the sale knew itself is true yet. */
  making: boolean
  bookletCode: string
  installments: number
  pdfPath: string
  /** Installments whose code pays into the shop's own account, because no provider answered. */
  fallbackCount: number
  whatsappAutomatic: boolean
  customerName: string
  customerPhone: string
  chargeType: string
  readyCount: number
  scheduledCount: number
  detail: { credit: Fields; installments: readonly Fields[] } | null
  generationError: string
}

type Booklets = {
  /** The newest last. */
  booklets: readonly SaleBooklet[]
  /** The debt whose booklet lies over the till; 0 while the till is free. */
  open: number
  running: BookletAction | ''
}

const none: Booklets = { booklets: [], open: 0, running: '' }

export const useBooklets = create<Booklets>(() => none)
const { getState, setState } = useBooklets

export const openBooklet = (open: number): void => setState({ open })

/** The till goes on: the bar keeps what nobody has looked at. */
export const leaveBooklet = (): void => openBooklet(0)

/** "Concluir". One that is still being made comes back in the bar. */
export function closeBooklet(): void {
  const { open, running } = getState()
  if (!running) setState(({ booklets }) => ({ open: 0, booklets: booklets.filter(of => of.making || !isOf(open)(of)) }))
}

export const openedBooklet = ({ booklets, open } = getState()): SaleBooklet | undefined => booklets.find(isOf(open))

/** What the bar tells: first that something is left to do. */
export function leftBooklet({ booklets, open }: Booklets): SaleBooklet | undefined {
  const left = booklets.filter(booklet => !booklet.making && !isOf(open)(booklet))
  return left.findLast(({ generationError }) => generationError) ?? left.at(-1)
}

export const addBooklet = (booklet: SaleBooklet, shown: boolean): void =>
  setState(({ booklets, open }) => ({ booklets: [...booklets, booklet], open: shown ? booklet.creditSaleId : open }))

/** False when it is gone: another company works here by now. */
export function changeBooklet(creditSaleId: number, change: Partial<SaleBooklet>): boolean {
  const { booklets } = getState()
  const known = booklets.some(isOf(creditSaleId))
  if (known)
    setState({ booklets: booklets.map(booklet => (isOf(creditSaleId)(booklet) ? { ...booklet, ...change } : booklet)) })
  return known
}

/** With the next sale goes what was told long enough, as its receipt does. */
export const forgetLeftBooklets = (): void =>
  setState(({ booklets, open }) => ({
    booklets: booklets.filter(of => of.making || of.generationError || isOf(open)(of)),
  }))

const isOf = (id: number) => (booklet: SaleBooklet) => booklet.creditSaleId === id

usePos.subscribe((now, before) => {
  if (now.companyScope !== before.companyScope) setState(none)
  // The next customer's first product was read while the sale was still being stored.
  else if (getState().open && now.draft.cart.length > before.draft.cart.length) leaveBooklet()
})
