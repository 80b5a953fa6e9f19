/*
 * Turns a scanned code into one more piece of the goods being separated. The code is searched in
 * the source company, and only a single exact match without a reason against it is added.
 */
import { useRef } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { scanBeep } from '../../../../ui/shell/scanner/beep'
import { useScans } from '../../../../ui/shell/scanner/use-scans'
import { choicesOf, isFound, meantBy } from './rows'
import { type Catalog, everything } from './use-catalog'

/** Whoever separates a delivery reads one product after the other, wherever the focus is. */
export function useReadGoods({ source, ask, add }: Catalog, disabled: boolean) {
  const latest = useRef({ source, disabled })
  // Renewed at each drawing, so a read that was waiting for its answer can compare the source it
  // began with to the present one.
  latest.current = { source, disabled }

  async function read(code: string): Promise<boolean> {
    try {
      // Starts from `everything`, so the filters set on screen can't hide the scanned product.
      const question = { ...everything, kind: 'products', tenantId: source, search: code }
      const answer = await rendererApi.invoke('branches:search', question)
      // Another company has other goods, and what is being sent is not changed any more.
      if (latest.current.source !== source || latest.current.disabled) return false
      const choices = isFound(answer) ? choicesOf(answer.rows, 'stock', 'products', code) : []
      const meant = meantBy(code, choices)
      if (meant && !meant.reason) {
        add(meant)
        return true
      }
      // A code that fits several lines, or none exactly, goes into the search box for somebody to
      // choose.
      if (meant) notify(`${meant.name}: ${meant.reason}`, 'warning')
      else if (choices.length) ask({ search: code })
      else notify(`${code}: nada encontrado.`, 'warning')
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
    return false
  }
  // While disabled nothing is asked at all, and the beep gets false.
  return useScans(async code => scanBeep(!disabled && (await read(code))), 'main')
}
