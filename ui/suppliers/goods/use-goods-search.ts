import { useEffect, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { type GoodsOption, goodsOptions, meantBy } from './options'

const typingPauseMs = 220

type Found = { term: string; rows: readonly GoodsOption[]; error: string }

/** The goods that a text finds, or the one that a barcode means. */
export async function findGoods(term: string): Promise<readonly GoodsOption[]> {
  const { rows } = await rendererApi.invoke('pos:products-page', { search: term, page: 1, pageSize: 30 })
  return meantBy(term, goodsOptions(rows.filter(row => row.product_type !== 'service')))
}

/** Finds goods in the catalog while somebody types; null asks for nothing. An answer to an older text is dropped. */
export function useGoodsSearch(typed: string | null) {
  const term = typed === null ? null : typed.trim()
  const [found, setFound] = useState<Found>()
  useEffect(() => {
    if (term === null) return
    let wanted = true
    const take = (rows: readonly GoodsOption[], error = '') => wanted && setFound({ term, rows, error })
    const timer = setTimeout(
      () => findGoods(term).then(take, failure => take([], errorMessage(failure, 'Não foi possível pesquisar.'))),
      typingPauseMs,
    )
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [term])
  const answered = term !== null && found?.term === term
  return { searching: !answered, rows: answered ? found.rows : [], error: answered ? found.error : '' }
}
