import { type KeyboardEvent, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { scanBeep } from '../../../shell/scanner/beep'
import { useScans } from '../../../shell/scanner/use-scans'
import { type Offer, offersOf } from './lines'

export const catalogRequest = (search: string) => ({
  table: 'products',
  page: 1,
  pageSize: 30,
  search,
  filters: { active: 1 },
})

/**
 * The search of a catalog that stands beside a list of goods: a code with Enter picks what it names. One that is read beside
 * the search is the next product as well: in the whole dialog around the element that gets `goods` as its `ref`.
 */
export function useTypedGoods(onPick: (offer: Offer, code: string) => void) {
  const [text, setText] = useState('')

  /** A scanner is faster than the list, and reads the next code before this one was found. */
  async function pick(code: string): Promise<boolean> {
    if (!code) return false
    setText('')
    const backTo = () => setText(now => now || code)
    try {
      const { rows } = await rendererApi.invoke('db:page', catalogRequest(code))
      const all = rows.flatMap(offersOf)
      const named = all.filter(offer => offer.codes.includes(code))
      const [only, another] = named.length ? named : all
      if (only && !another) {
        onPick(only, code)
        return true
      }
      if (!only) notify(`${code}: nada encontrado.`, 'warning')
      backTo()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
      backTo()
    }
    return false
  }

  const goods = useScans(async code => scanBeep(await pick(code)), '[role="dialog"]')

  return {
    goods,
    role: 'combobox',
    label: 'Pesquisar produto',
    value: text,
    onChange: setText,
    onKeyDown(event: KeyboardEvent) {
      const picks = event.key === 'Enter' && !event.ctrlKey
      // Without a text Escape puts the whole list away.
      const clears = event.key === 'Escape' && text !== ''
      if (!picks && !clears) return
      event.preventDefault()
      event.stopPropagation()
      if (picks) pick(text.trim())
      else setText('')
    },
  }
}
