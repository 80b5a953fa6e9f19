import { ChefHat, Minimize2, Printer, Save, UsersRound } from 'lucide-react'
import { useState } from 'react'
import { isKitchenEnabled } from '../../checkout/sale/service-mode'
import { isPaying } from '../../pos/payments/paying'
import { usePos } from '../../pos/state'
import { minimizeTableTab } from '../../pos/tabs'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { openTablePartialPayment } from '../partial/pay'
import { printConference } from './conference'
import { saveTableAndSendToPreparation } from './kitchen'
import { useSaves } from './save'
import { type ChargeState, TableChargeSummary } from './TableChargeSummary'

/** How the bill of the table on the screen stands. */
export function useChargeState(): ChargeState {
  const { activeTabId, draft, tableChecking } = usePos()
  const saving = useSaves(saves => saves[activeTabId])
  return tableChecking ? 'checking' : (saving ?? (draft.tableSavePending ? 'dirty' : 'saved'))
}

/** At the head of a table's sale: its name, and what is done with it beside selling and charging. */
export function TableHead() {
  const { tableId, tableName, cart, kitchenSent } = usePos(pos => pos.draft)
  const cooks = usePos(isKitchenEnabled)
  const busy = usePos(pos => isPaying(pos) || pos.tableChecking)
  const state = useChargeState()
  const [printing, setPrinting] = useState(false)
  if (!tableId) return null
  const empty = busy || !cart.length
  const print = () => {
    setPrinting(true)
    printConference().finally(() => setPrinting(false))
  }
  return (
    <TableChargeSummary name={tableName || `Mesa ${tableId}`} count={cart.length} state={state}>
      <IconButton
        icon={cooks ? ChefHat : Save}
        label={cooks ? 'Salvar e enviar para preparação' : 'Salvar mesa'}
        aria-pressed={cart.length > 0 && cooks && !kitchenSent}
        disabled={empty}
        onClick={saveTableAndSendToPreparation}
      />
      <IconButton
        icon={UsersRound}
        label="Receber parcial da mesa"
        disabled={empty}
        onClick={openTablePartialPayment}
      />
      <IconButton icon={Printer} label="Imprimir conferência" busy={printing} disabled={empty} onClick={print} />
      <IconButton icon={Minimize2} label="Minimizar mesa" disabled={busy} onClick={minimizeTableTab} />
    </TableChargeSummary>
  )
}
