import { type Fields, idOf, textOf } from '../../common/fields'
import { assertCurrentOperatorOwnerAdmin } from '../access/rights'
import { deviceRoleState } from '../computer/role'
import { statement } from '../database/statements'
import { newestDocumentOfSale } from '../fiscal/issue/documents'
import type { FiscalDocumentRow, FiscalRetryRow } from '../fiscal/types'
import { state } from '../frame/state'
import { onlineOrderDetail } from '../online-orders/till/order-detail'
import type { SaleRow } from '../sale/store/store-sale'
import { type SaleAccess, type SaleOrigin, saleAccessDescriptor, saleOriginIsCurrentDevice } from './access'
import { saleElsewhere } from './company-copy/elsewhere'
import { editObstacle } from './corrections/edit/editable'
import { type CreditState, type SaleDetails, type SaleItem, type SalePaymentRow, saleDetails } from './details'
import { forOperatorsEyes, type SaleProfitField } from './profit'

type Whole = SaleDetails['sale']
type Hidden = Extract<keyof Whole, SaleProfitField>

/** A sale as the screens see it. What it earned is there for management alone. */
export type DetailSale = Omit<Whole, Hidden | 'id'> &
  Partial<Pick<Whole, Hidden>> & {
    /** A number for a sale stored here, "remote:" and its uuid for another register's, "online:" and the order's number. */
    id: number | string
  }

/** The answer of "sales:detail", whichever of the three kinds was asked for. */
export type SaleDetailAnswer = {
  sale: DetailSale
  /** Costs and margins are there for management alone. */
  items: SaleItem[]
  payments: SalePaymentRow[]
  credit: CreditState | null
  returnables: Fields[]
  access: SaleAccess
  /** The newest note or attempt. */
  fiscalDocument: FiscalDocumentRow | null
  /** Its note still waits. */
  fiscalQueue: FiscalRetryRow | null
  canViewProfit: boolean
  /** Why the goods of a sale stored here cannot be exchanged one by one; empty where they can. */
  editObstacle?: string

  /** Another register's sale, from the cloud or the Host's copy. */
  remote?: true
  sync_uuid?: string
  originDevice?: SaleOrigin
  receiptSnapshot?: unknown
  /**
   * What the Host last asked that register to do with it: "pending", "applied" or "failed" with its reason; "in vain" where
   * another register has taken its place since.
   */
  last_action?: { type: string; status: string; error: string } | null
  /** An order of the shop's site. */
  online?: true
  order?: Fields
}

export async function saleDetail({ saleId }: { saleId?: unknown } = {}): Promise<SaleDetailAnswer> {
  const [kind, ...rest] = textOf(saleId).split(':')
  const detail =
    kind === 'remote'
      ? await remoteSale(rest.join(':').trim())
      : kind === 'online'
        ? onlineOrderDetail(rest.join(':').trim())
        : localSale(idOf(saleId))
  return forOperatorsEyes(detail) as SaleDetailAnswer
}

function localSale(id: number) {
  if (!id) throw new Error('Venda inválida.')
  const details = saleDetails(id)
  return {
    ...details,
    editObstacle: editObstacle(details.sale, details.items),
    fiscalDocument: newestDocumentOfSale(id),
    fiscalQueue:
      statement<FiscalRetryRow>(
        state.db,
        "SELECT * FROM fiscal_retry_queue WHERE sale_id = ? AND status <> 'issued' ORDER BY id DESC LIMIT 1",
      ).get(id) ?? null,
  }
}

/** A sale of another register. It may be one of this computer's own that came back by way of the cloud. */
async function remoteSale(uuid: string) {
  assertCurrentOperatorOwnerAdmin('ver vendas de outros caixas')
  if (!deviceRoleState().isHost) throw new Error('Somente o computador Host pode abrir vendas de outros caixas.')
  if (!uuid) throw new Error('Venda sincronizada inválida.')
  const own = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE sync_uuid = ?').get(uuid)
  if (own && saleOriginIsCurrentDevice(own)) return localSale(own.id)

  const answer = await saleElsewhere(uuid)
  const { sale } = answer
  const saleUuid = textOf(sale.sync_uuid) || textOf(sale.syncUuid) || uuid
  const access = saleAccessDescriptor({ ...answer, ...sale, sync_uuid: saleUuid }, { remote: true })
  const known = { access, originDevice: access.origin, sync_uuid: uuid }
  return {
    credit: null,
    returnables: [],
    fiscalDocument: null,
    fiscalQueue: null,
    ...answer,
    ...known,
    remote: true as const,
    // The other register's number for it is another sale's here.
    sale: { ...sale, ...known, id: `remote:${uuid}` },
  }
}
