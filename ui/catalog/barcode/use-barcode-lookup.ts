import { useCallback, useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { BarcodeLookup } from '../../../main/catalog/lookup/lookup'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { Editor } from '../editor/editor'
import { productIdOf } from '../editor/product'
import { type AppliedBarcodeLookup, applyBarcodeLookup, chooseFound, isWholeGtin, undoAutoFill } from './apply'

export type LookupState =
  | { kind: 'idle' | 'loading' }
  | { kind: 'error'; message: string }
  | { kind: 'answer'; code: string; answer: BarcodeLookup }

const pauseMs = 700

/** Asks who has a barcode, for the one code of the one product that stands in the editor. */
export function useBarcodeLookup({ product, edit, categories }: Editor) {
  const id = productIdOf(product)
  const code = textOf(product.barcode)
  const [state, setState] = useState<LookupState>({ kind: 'idle' })
  const now = useRef({
    request: 0,
    asked: '',
    id,
    code,
    product,
    categories,
    applied: undefined as AppliedBarcodeLookup | undefined,
  })
  Object.assign(now.current, { id, code, product, categories })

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
        if (answer.product && !asked.id) {
          const { draft, applied } = applyBarcodeLookup(
            current.product,
            answer.product,
            current.applied,
            current.categories,
          )
          current.applied = applied
          edit(draft)
        }
        setState({ kind: 'answer', code: asked.code, answer })
      } catch (failure) {
        if (isLatest()) setState({ kind: 'error', message: errorMessage(failure) })
      }
    },
    [edit],
  )

  useEffect(() => {
    const { current } = now
    current.request++
    setState({ kind: 'idle' })
    const { applied } = current
    if (applied && applied.code !== code) {
      current.applied = undefined
      edit(product => undoAutoFill(product, applied))
    }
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

  /** Takes a found title or photo, as long as it belongs to the code that stands there. */
  function choose(field: 'name' | 'image_path', value: string) {
    const { current } = now
    if (state.kind !== 'answer' || state.code !== current.code) return
    const attribution = textOf(state.answer.product?.attribution)
    const { draft, applied } = chooseFound(current.product, field, value, current.applied, attribution)
    current.applied = applied
    current.product = draft
    edit(draft)
  }

  return {
    state,
    choose,
    look,
    typed(text: string) {
      now.current.asked = ''
      edit({ barcode: text.replace(/\s/g, '') })
    },
  }
}
