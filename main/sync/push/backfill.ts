/*
 * Puts a terminal's sales of goods back in the queue by clearing their synced_at, and notes the
 * contract so that it happens once. The push calls this before it looks at unsent sales, so the
 * cleared rows are seen by the same push. Rows, settings and audit entry are written in one
 * transaction: the contract is not noted unless the rows were cleared too.
 */
import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'

/** Another value here makes each terminal send its sales once more. */
const INVENTORY_LEDGER_SYNC_CONTRACT = 'terminal-inventory-ledger-r288'

type LedgerBackfill =
  | { queued: 0; skipped: true; reason: 'not_terminal' | 'already_queued' }
  | { queued: number; baseline: string; contract: string }

/**
 * Goes straight into the SQL text, so it must stay fixed text and never take outside input.
 */
const noGoods = "('draft', 'open', 'pending', 'quote', 'quotation', 'orcamento', 'orçamento')"

/** Once for each way in which the stock is told: the cloud gets this terminal's sales again, and counts what it lacks. */
export function queueTerminalInventoryLedgerBackfill(): LedgerBackfill {
  if (!state.databaseOpen || deviceRoleState().role !== 'terminal')
    return { queued: 0, skipped: true, reason: 'not_terminal' }
  const contract = INVENTORY_LEDGER_SYNC_CONTRACT
  if (getSetting('inventory_ledger_sync_contract') === contract)
    return { queued: 0, skipped: true, reason: 'already_queued' }

  const { db } = state
  // An empty first setting falls through to the second; baselineOf copes when both are empty.
  const baseline = baselineOf(getSetting('initial_master_sync_completed_at') || getSetting('host_assigned_at'))
  const queued = db
    .transaction(() => {
      // One line of goods is enough: a sale of a service and two bags of rice goes again, one of
      // services alone does not. abs() lets lines with a negative quantity count as well.
      const { changes } = statement(
        db,
        `UPDATE sales SET synced_at = NULL
         WHERE created_at >= ? AND lower(COALESCE(NULLIF(status, ''), 'completed')) NOT IN ${noGoods}
           AND EXISTS (SELECT 1 FROM sale_items i WHERE i.sale_id = sales.id AND abs(i.quantity) >= 0.0000001
             AND lower(COALESCE(i.product_type_snapshot, '')) <> 'service'
             AND lower(COALESCE(i.fiscal_item_type_snapshot, '')) <> 'service')`,
      ).run(baseline)
      setSetting('inventory_ledger_sync_contract', contract)
      setSetting('inventory_ledger_backfill_at', now())
      setSetting('inventory_ledger_backfill_baseline', baseline)
      setSetting('inventory_ledger_backfill_count', changes)
      audit(null, 'inventory.ledger_backfill_queued', {
        contract,
        baseline,
        queued: changes,
        device: deviceFingerprint(),
      })
      return changes
    })
    .immediate()
  if (queued)
    appendRuntimeLog(
      `Reconciliação multi-caixa: ${queued} venda(s) deste terminal voltaram para a fila idempotente de estoque.`,
    )
  return { queued, baseline, contract }
}

const halfYear = 180 * 24 * 3_600_000

/** Since this computer joined the company; the last half year where that isn't known. */
function baselineOf(joined: string): string {
  // Text that is no date gives NaN. A bare 2026-01-01 becomes 2026-01-01T00:00:00.000Z, because
  // created_at is compared with it as text.
  const moment = Date.parse(textOf(joined))
  return new Date(Number.isNaN(moment) ? Date.now() - halfYear : moment).toISOString()
}
