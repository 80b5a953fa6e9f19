import { createStore } from 'zustand/vanilla'
import { documentOf, isValidCpfCnpj, typedDocument } from '../../../common/documents'
import { type Fields, idOf } from '../../../common/fields'
import type { CheckoutCustomer } from '../../../common/selling/sale'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { checkoutCustomer543 } from './customer'

/** Who stands on the note, as it was confirmed. */
export type Recipient = {
  customer: CheckoutCustomer
  customerId: number | null
  /** Only the figures; empty for a note without CPF or CNPJ. */
  document: string
  includeDocument: boolean
  documentType: 'nfce'
}

/** Belongs to the field; every other failure to the form. */
export const invalidDocument = 'Confira o CPF/CNPJ ou escolha emitir sem documento.'

export type RecipientForm = {
  customer: CheckoutCustomer
  document: string
  choice: 'with' | 'without' | null
  /** The customer's record while it is put right. */
  correction: CheckoutCustomer | null
  picking: boolean
  loading: boolean
  error: string
}

type Asked = {
  current?: Fields
  initialDocument?: string
  onConfirm(recipient: Recipient): unknown
}

/**
 * The question who receives a note. A customer's record is read when the question appears and once more when it is
 * answered: what changed meanwhile never gets onto a note unseen.
 */
export function askRecipient({ current = {}, initialDocument = '', onConfirm }: Asked) {
  const known = checkoutCustomer543(current)
  const document = documentOf(initialDocument) || known.document!
  const form = createStore<RecipientForm>(() => ({
    customer: known,
    document,
    choice: document ? 'with' : null,
    correction: null,
    picking: false,
    loading: idOf(known.id) > 0,
    error: '',
  }))
  const { getState: now, setState: set } = form

  let open = false
  let question = 0
  /** Whether an answer still finds the form open, and nobody chosen since. */
  const asking = () => {
    const mine = ++question
    return () => open && mine === question
  }

  const stored = async (customer: CheckoutCustomer) =>
    checkoutCustomer543(await rendererApi.invoke('checkout:customer-get', { id: idOf(customer.id) }))

  async function readAgain(): Promise<void> {
    const wanted = asking()
    try {
      const customer = await stored(known)
      if (wanted()) set({ customer, document: customer.document, choice: customer.document ? 'with' : null })
    } catch (failure) {
      if (wanted()) set({ error: errorMessage(failure) })
    }
    if (wanted()) set({ loading: false })
  }

  /** Takes somebody from the shop's records. */
  function use(row: Fields): void {
    question++
    const customer = checkoutCustomer543(row)
    set({ customer, document: customer.document, choice: 'with', picking: false, error: '', loading: false })
  }

  /** Somebody new; who has the same CPF or CNPJ already is taken instead. */
  async function register(typed: Fields): Promise<void> {
    const wanted = asking()
    const row = await rendererApi.invoke('checkout:customer-save', { ...typed, createOnly: true })
    if (wanted()) use(row)
  }

  function correct(change: Partial<CheckoutCustomer>): void {
    const { correction } = now()
    if (!correction) return
    const next = { ...correction, ...change }
    // The old municipality's code would put the new address into the wrong city.
    const moved = next.city !== correction.city || next.state !== correction.state
    set({ correction: moved && next.cityCode === correction.cityCode ? { ...next, cityCode: '' } : next })
  }

  /** Only what was changed is sent: the form knows one telephone number where the record has two. */
  async function saveCorrection(): Promise<void> {
    const { correction, customer, loading } = now()
    if (!correction || loading) return
    const before: Fields = customer
    const changed = Object.entries(correction).filter(([field, value]) => value !== before[field])
    const wanted = asking()
    set({ loading: true, error: '' })
    try {
      const sent = { id: customer.id, ...Object.fromEntries(changed) }
      const row = await rendererApi.invoke('checkout:customer-save', sent)
      if (!wanted()) return
      use(row)
      set({ correction: null })
    } catch (failure) {
      if (wanted()) set({ loading: false, error: errorMessage(failure) })
    }
  }

  async function confirm(): Promise<void> {
    const { choice, document, customer, loading } = now()
    if (loading || !choice) return
    const includeDocument = choice === 'with'
    if (includeDocument && !isValidCpfCnpj(document)) return set({ error: invalidDocument })
    const wanted = asking()
    set({ loading: true, error: '' })
    try {
      const confirmed = idOf(customer.id) ? await stored(customer) : customer
      if (!wanted()) return
      if (idOf(customer.id) && includeDocument && confirmed.document !== document) {
        use(confirmed)
        return set({ error: 'O CPF/CNPJ foi atualizado. Confira os dados e confirme novamente.' })
      }
      await onConfirm({
        customer: confirmed,
        customerId: idOf(confirmed.id) || null,
        document: includeDocument ? document : '',
        includeDocument,
        documentType: 'nfce',
      })
    } catch (failure) {
      if (wanted()) set({ error: errorMessage(failure) })
    }
    if (wanted()) set({ loading: false })
  }

  return {
    form,
    use,
    register,
    correct,
    saveCorrection,
    confirm,
    choose: (choice: 'with' | 'without') => set({ choice, error: '' }),
    typeDocument: (text: string) => set({ document: typedDocument(text) }),
    /** The note gets a number without anybody's record behind it. */
    unlink: () => set({ customer: checkoutCustomer543(), document: '', error: '' }),
    pick: (picking: boolean) => set({ picking }),
    startCorrection: () => set(({ customer }) => ({ correction: { ...customer }, error: '' })),
    leaveCorrection: () => set({ correction: null, error: '' }),
    /** The form stands on the screen until the returned function is called. */
    begin() {
      open = true
      if (idOf(known.id)) readAgain()
      return () => {
        open = false
      }
    },
  }
}
