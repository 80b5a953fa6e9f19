/*
 * Draws a warning with the number of closings short of cash and the amount missing, taken from the
 * counts of the history page, or draws nothing when there are none.
 */
import { TriangleAlert } from 'lucide-react'
import { currency } from '../../../common/money'
import type { CashHistoryPage } from '../../../common/selling/cash'
import { Icon } from '../../shell/kit/buttons/Icon'

/** Money is missing in closings that nobody has checked yet. */
export function ShortageBanner({ history }: { history: CashHistoryPage | undefined }) {
  // Both defaults are needed: history is undefined until a page is there, and counts may be absent
  // from it. Either case yields 0 shortages, so the banner stays hidden rather than failing.
  const { shortages = 0, shortageAmount = 0 } = history?.counts ?? {}
  if (!shortages) return null
  return (
    <div className="notice warning cash-shortage" role="status">
      <Icon of={TriangleAlert} />
      <p className="two">
        <small>ATENÇÃO DA CONFERÊNCIA</small>
        <b>{shortages} fechamento(s) com dinheiro faltando</b>
        <small>Abra “Conferir” para validar operador, turno, dinheiro esperado e valor informado.</small>
      </p>
      <b>− {currency(shortageAmount)}</b>
    </div>
  )
}
