import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { errorMessage } from '../../../shell/error-message'
import { choosePhoto } from '../../products/choose-photo'
import { useEditor } from '../editor'
import { repeatedInVariants } from './validate'
import { type EditedVariant, keyOf, variantsOf } from './variants'

export type ChangeVariant = (key: string, change: (variant: EditedVariant) => EditedVariant) => void

/** The sizes of the product on the table. Every change begins with the latest record: a photo may come late. */
export function useVariants(noPhoto: string) {
  const { product, loaded, edit } = useEditor()
  const [choosing, setChoosing] = useState('')
  const [failure, setFailure] = useState('')
  const busy = useRef(false)
  const added = useRef('')

  // The next key belongs to the new line.
  useLayoutEffect(() => {
    if (!added.current) return
    const cell = document.querySelector<HTMLElement>(`[data-variant="${added.current}"] input`)
    if (!cell) return
    added.current = ''
    cell.focus()
  })

  const store = (change: (variants: EditedVariant[]) => EditedVariant[]) => {
    setFailure('')
    edit(product => ({ ...product, variants: change(variantsOf(product)) }))
  }
  const change = useRef<ChangeVariant>(() => {})
  change.current = (key, by) =>
    store(variants => variants.map(variant => (keyOf(variant) === key ? by(variant) : variant)))
  // One function for the table's whole life: a row is drawn again only when it changed.
  const stable = useRef<ChangeVariant>((key, by) => change.current(key, by))

  async function choosePhotoOf(key: string) {
    if (busy.current) return
    busy.current = true
    setChoosing(key)
    setFailure('')
    await choosePhoto(
      image_path => change.current(key, variant => ({ ...variant, image_path })),
      reason => setFailure(errorMessage(reason, noPhoto)),
    )
    busy.current = false
    setChoosing('')
  }

  const variants = variantsOf(product)
  const before = useMemo(() => new Map(variantsOf(loaded).map(variant => [keyOf(variant), variant])), [loaded])
  return {
    variants,
    /** As it was when the editor opened; nothing for a new one. */
    before: (variant: EditedVariant) => before.get(keyOf(variant)),
    repeated: useMemo(() => repeatedInVariants(variants), [variants]),
    add(variant: EditedVariant, andFocus = true) {
      store(variants => [...variants, variant])
      if (andFocus) added.current = keyOf(variant)
    },
    remove: (key: string) => store(variants => variants.filter(variant => keyOf(variant) !== key)),
    change: stable.current,
    choosing,
    choosePhoto: choosePhotoOf,
    failure,
  }
}
