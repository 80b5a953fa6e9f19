import { useEffect, useState } from 'react'
import type { Away } from '../../../../main/stock/away/what-is-away'
import { rendererApi } from '../../../shell/client'
import { formatQuantity3 } from '../../../shell/words/formats'

/** "4 na rua: conte só a prateleira." What was typed is the shelf: the goods that have left are in no such count. */
const awayHint = (away: readonly Away[]): string =>
  away.length
    ? `${away.map(({ where, quantity }) => `${formatQuantity3(quantity)} ${where}`).join(', ')}: conte só a prateleira.`
    : ''

/** Empty where all of a product stands on its shelf. */
export function useAwayHint(productId: number): string {
  const [hint, setHint] = useState('')
  useEffect(() => {
    setHint('')
    if (!productId) return
    let isOpen = true
    rendererApi.invoke('stock:away', { productId }).then(
      away => isOpen && setHint(awayHint(away)),
      // Who can't hear it counts as before.
      () => {},
    )
    return () => {
      isOpen = false
    }
  }, [productId])
  return hint
}
