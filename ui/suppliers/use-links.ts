import { useEffect, useRef } from 'react'
import { useNavigate, useSearchParams } from 'react-router'

type Links = {
  /** "/fornecedores?detail=12" */
  onSupplier(id: number): void
  /** "/fornecedores?nota=12" */
  onInvoice(id: number): void
  /** "/fornecedores?entrada=nota" */
  onNewInvoice(): void
}

/** Other screens link to a supplier, to an invoice or to the entry of a new one. Each link is followed once. */
export function useLinks(links: Links): void {
  const [query] = useSearchParams()
  const navigate = useNavigate()
  const idIn = (name: string) => (/^\d+$/.test(query.get(name) ?? '') ? Number(query.get(name)) : 0)
  const supplier = idIn('detail')
  const invoice = idIn('nota')
  // "notas" only says whence one comes.
  const asksForFile = query.get('entrada') === 'nota'
  const followed = useRef({ supplier: 0, invoice: 0, asked: false })
  const latest = useRef(links)
  latest.current = links

  useEffect(() => {
    const { current } = followed
    if (supplier && supplier !== current.supplier) latest.current.onSupplier(supplier)
    if (invoice && invoice !== current.invoice) latest.current.onInvoice(invoice)
    current.supplier = supplier || current.supplier
    current.invoice = invoice || current.invoice
    if (!asksForFile) return
    if (!current.asked) latest.current.onNewInvoice()
    current.asked = true
    // Else the page, read again, would ask for a file that nobody wants.
    navigate('/fornecedores', { replace: true })
  }, [supplier, invoice, asksForFile, navigate])
}
