import { useEffect, useState } from 'react'
import { documentOf } from '../../../common/documents'
import { rendererApi } from '../../shell/client'
import { nameOf } from '../list/figures'

/**
 * Says who else has this CPF or CNPJ. It may be meant, as for the branches of a firm; more often somebody is about to be
 * registered twice.
 */
export function useSameDocument(id: number, typed: string): string {
  const document = documentOf(typed)
  const [found, setFound] = useState({ document: '', name: '' })
  useEffect(() => {
    if (document.length !== 11 && document.length !== 14) return
    let wanted = true
    const timer = setTimeout(async () => {
      // Only a hint: without an answer nothing is said.
      const answer = await rendererApi.invoke('customers:picker-search', { search: document }).catch(() => null)
      const other = answer?.rows.find(row => row.id !== id && documentOf(row.document) === document)
      if (wanted) setFound({ document, name: other ? nameOf(other) : '' })
    }, 250)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [id, document])
  return found.name && found.document === document ? `${found.name} já tem este CPF/CNPJ.` : ''
}
