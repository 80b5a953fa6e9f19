import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { BarcodeLookup } from '../../../main/catalog/lookup/lookup'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { withoutBlanks } from '../../shell/kit/record/fields'
import type { Editor } from '../editor/editor'
import { type EditedProduct, productIdOf } from '../editor/product'
import { applyBarcodeLookup, chooseFound, isName, isWholeGtin, undoAutoFill } from './apply'

export type LookupState =
  | { kind: 'idle' | 'loading' }
  | { kind: 'error'; message: string }
  | { kind: 'answer'; code: string; answer: BarcodeLookup }

export type BarcodeLookupRun = {
  state: LookupState
  /** Takes a found title or photo, as long as it belongs to the code that stands there. */
  choose(field: 'name' | 'image_path', value: string): void
  /** Asks for the code that stands there, once; forced, again. */
  look(forced?: boolean): void
  /** What somebody typed as the barcode. */
  typed(text: string): void
  /** A name that was typed there goes where it belongs, and the code that it was written over stays. True if it was one. */
  takeName(): boolean
}

const pauseMs = 700

/**
 * Asks who has a barcode, for the one code of the one product that stands in the editor. It belongs to the editor and
 * not to its first tab: whoever scans goes on to the price at once.
 */
export function useBarcodeLookup(
  product: EditedProduct,
  edit: Editor['edit'],
  categories: Editor['categories'],
): BarcodeLookupRun {
  const id = productIdOf(product)
  const code = textOf(product.barcode)
  const isNameless = !textOf(product.name)
  const [state, setState] = useState<LookupState>({ kind: 'idle' })
  const now = useRef({ request: 0, asked: '', overwritten: '', id, code, categories })
  Object.assign(now.current, { id, code, categories })

  const look = useCallback(
    async (forced = false) => {
      const { current } = now
      const asked = { id: current.id, code: current.code }
      if (!asked.code || (!forced && asked.code === current.asked)) return
      current.asked = asked.code
      const mine = ++current.request
      const isLatest = () => mine === current.request && asked.id === current.id && asked.code === current.code
      setState({ kind: 'loading' })
      try {
        const answer = await rendererApi.invoke('products:barcode-lookup', {
          barcode: asked.code,
          productId: asked.id || undefined,
        })
        if (!isLatest()) return
        // Of a product that the shop sells already, the operator decides what to take.
        const found = !asked.id && answer.product
        if (found) edit(product => applyBarcodeLookup(product, found, current.categories))
        setState({ kind: 'answer', code: asked.code, answer })
      } catch (failure) {
        if (isLatest()) setState({ kind: 'error', message: errorMessage(failure) })
      }
    },
    [edit],
  )

  useEffect(() => {
    now.current.request++
    setState({ kind: 'idle' })
    edit(undoAutoFill)
    if (id || !isWholeGtin(code)) return
    const timer = setTimeout(look, pauseMs)
    return () => clearTimeout(timer)
  }, [id, code, edit, look])
  useEffect(
    () => () => {
      now.current.request++
    },
    [],
  )

  return useMemo(
    () => ({
      state,
      look,
      choose(field, value) {
        if (state.kind !== 'answer') return
        const attribution = textOf(state.answer.product?.attribution)
        edit(product =>
          state.code === textOf(product.barcode) ? chooseFound(product, field, value, attribution) : product,
        )
      },
      typed(text) {
        now.current.asked = ''
        // Behind a scan its code stands selected: a name that is typed next is written over it.
        if (text.length < 2) now.current.overwritten = text && isWholeGtin(code) ? code : ''
        edit({ barcode: isNameless && isName(text) ? text : withoutBlanks(text) })
      },
      takeName() {
        const taken = isNameless && isName(code)
        // The code is asked for once more: brand, category and tax code went with it, and the name that was typed stays.
        if (taken) edit({ barcode: now.current.overwritten, name: code })
        return taken
      },
    }),
    [state, look, edit, code, isNameless],
  )
}
