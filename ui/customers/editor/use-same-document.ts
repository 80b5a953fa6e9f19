import { useEffect, useState } from 'react'
import { digitsOf } from '../../../common/text'
import { rendererApi } from '../../shell/client'
import { nameOf } from '../list/figures'

/**
 * Says who else has this CPF or CNPJ. It may be meant, as for the branches of a firm; more often somebody is about to be
 * registered twice.
 */
export function useSameDocument(id: number, document: string): string {
  const digits = digitsOf(document)
  const [found, setFound] = useState({ digits: '', name: '' })
  useEffect(() => {
    if (digits.length !== 11 && digits.length !== 14) return
    let wanted = true
    const timer = setTimeout(async () => {
      // Only a hint: without an answer nothing is said.
      const answer = await rendererApi.invoke('customers:picker-search', { search: digits }).catch(() => null)
      const other = answer?.rows.find(row => row.id !== id && digitsOf(row.document) === digits)
      if (wanted) setFound({ digits, name: other ? nameOf(other) : '' })
    }, 250)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [id, digits])
  return found.name && found.digits === digits ? `${found.name} já tem este CPF/CNPJ.` : ''
}
