import { useCallback, useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import type { Fields } from '../../../common/fields'
import type { DecoratedProductRow } from '../../../main/catalog/decorate'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent, usePageEvent } from '../../shell/page-events'
import { readSettings } from '../../shell/settings/read-settings'
import { isWholeGtin } from '../barcode/apply'
import { type EditedProduct, type EditorMode, newProductRecord, toEditableProduct } from '../editor/product'
import { loadPartDetails } from '../editor/save/spare-part'
import { ownSave, type ProductList } from './use-product-list'

const usualMargin = 50

async function readUsualMargin(): Promise<number> {
  try {
    const settings = await readSettings()
    const percent = Number(settings.product_default_margin_percent ?? usualMargin)
    return Number.isFinite(percent) && percent >= 0 ? percent : usualMargin
  } catch {
    // The usual one does.
    return usualMargin
  }
}

/** The product in the editor, and the one that is only shown. */
export function useOpenProduct(mode: EditorMode, list: ProductList) {
  const [product, setProduct] = useState<EditedProduct>()
  const [sheet, setSheet] = useState<Fields>()
  // Awaited: an editor that opens with the screen has the company's margin too.
  const [margin] = useState(readUsualMargin)
  const latest = useRef({ opening: 0, mode, list, product })
  Object.assign(latest.current, { mode, list, product })

  const open = useCallback(
    async (id: number, activate = false, left?: Fields) => {
      const { current } = latest
      const mine = ++current.opening
      try {
        const percent = await margin
        if (!id) {
          if (mine !== current.opening) return
          // A code that was read here and belongs to nothing is that of the new product.
          const { query, total } = current.list
          const barcode = total === 0 && isWholeGtin(query.search) ? query.search : ''
          setProduct({ ...newProductRecord(current.mode, percent), ...(barcode && { barcode }) })
          return
        }
        const [stored, details] = await Promise.all([
          rendererApi.invoke('products:get', { id }),
          current.mode.autoparts ? loadPartDetails(id) : {},
        ])
        // Somebody has opened another one, or closed it, since.
        if (mine !== current.opening) return
        const editable = toEditableProduct({ ...stored, ...details }, current.mode, percent)
        setProduct({ ...editable, ...(activate && { _fresh_copy: true }), ...(left && { _left: left }) })
      } catch (failure) {
        if (mine !== current.opening) return
        notify(errorMessage(failure, 'Não foi possível abrir o produto.'), 'error')
        // What stands there is older than what was stored, and would be stored once more.
        if (left) setProduct(undefined)
      }
    },
    [margin],
  )

  const close = useCallback(() => {
    latest.current.opening++
    setProduct(undefined)
  }, [])

  const saved = useCallback(
    async (row: DecoratedProductRow, left?: Fields) => {
      const { list, product } = latest.current
      if (left) await open(row.id, false, left)
      else close()
      list.place(row)
      firePageEvent('quorvo:products-changed', { id: row.id, source: ownSave })
      const isNewCategory = !!row.category && !list.categories.some(({ name }) => name === row.category)
      // A copy is listed by a search for its name: whoever renames it still sees where it is.
      const { search } = list.query
      const query = search && search === product?.name ? { search: row.name } : {}
      await list.load({ query, refreshMeta: isNewCategory, background: true })
    },
    [close, open],
  )

  usePageEvent<{ actionId?: string } | undefined>('quorvo:shortcut-action', action => {
    // The address said so already, on the way here: what is being typed stays.
    if (action?.actionId === 'new_product' && !latest.current.product) open(0)
  })

  // A report links to the sheet; another link, or none, puts it away.
  const [query] = useSearchParams()
  const detail = Number(query.get('detail'))
  useEffect(() => {
    setSheet(undefined)
    if (!Number.isInteger(detail) || detail <= 0) return
    let wanted = true
    rendererApi.invoke('products:get', { id: detail }).then(
      found => wanted && setSheet(found),
      failure => wanted && notify(errorMessage(failure), 'error'),
    )
    return () => {
      wanted = false
    }
  }, [detail])

  return { product, sheet, open, close, saved, closeSheet: () => setSheet(undefined) }
}
