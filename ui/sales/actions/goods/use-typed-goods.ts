import { type KeyboardEvent, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { type Offer, offersOf } from './lines'

export const catalogRequest = (search: string) => ({
  table: 'products',
  page: 1,
  pageSize: 30,
  search,
  filters: { active: 1 },
})

/** The search of a catalog that stands beside a list of goods: a code with Enter picks what it names. */
export function useTypedGoods(onPick: (offer: Offer, code: string) => void) {
  const [text, setText] = useState('')

  /** A scanner is faster than the list, and reads the next code before this one was found. */
  async function pickTyped() {
    const code = text.trim()
    if (!code) return
    setText('')
    const backTo = () => setText(now => now || code)
    try {
      const { rows } = await rendererApi.invoke('db:page', catalogRequest(code))
      const all = rows.flatMap(offersOf)
      const named = all.filter(offer => offer.codes.includes(code))
      const [only, another] = named.length ? named : all
      if (only && !another) return onPick(only, code)
      if (!only) notify(`${code}: nada encontrado.`, 'warning')
      backTo()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
      backTo()
    }
  }

  return {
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
      if (picks) pickTyped()
      else setText('')
    },
  }
}
