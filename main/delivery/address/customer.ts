import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { digitsOf, normalizeBrazilPhone } from '../../../common/text'
import type { CustomerRow } from '../../customers/save'
import { bareNumbers } from '../../customers/schema'
import { statement } from '../../database/statements'
import { failureCode } from '../../frame/failure'
import { state } from '../../frame/state'
import { storefrontOnlineReady } from '../../storefront/provisioning'
import { askStore, queryOf } from '../answers'

const mostRows = 20
/** Country, area and a number of eight digits. */
const wholeNumber = 12

/** Whom the shop knows by this number. The same figures in another city are somebody else's. */
function customersWithPhone(phone: unknown): CustomerRow[] {
  const number = normalizeBrazilPhone(phone)
  if (number.length < wholeNumber) return []
  return statement<CustomerRow>(
    state.db,
    `SELECT * FROM customers
     WHERE COALESCE(active, 1) <> 0 AND COALESCE(deleted_at, '') = '' AND instr(${bareNumbers}, ?) > 0
     ORDER BY updated_at DESC, id DESC`,
  )
    .all(number.slice(2))
    .filter(customer => [customer.whatsapp, customer.phone].some(known => normalizeBrazilPhone(known) === number))
    .slice(0, mostRows)
}

export type CustomerByPhone = {
  /** The cloud's rows where it answers, else the shop's own. */
  rows: Fields[]
  localRows: CustomerRow[]
  /** The cloud knows an order of theirs; `customer` is then the buyer of the last one, in an order's own fields. */
  found: boolean
  customer: Fields
  localFirst?: true
  offline?: true
}

/** Who calls: by the shop's own records and by what was ordered online. */
export async function findCustomerByPhone({ phone }: { phone?: unknown } = {}): Promise<CustomerByPhone> {
  const localRows = customersWithPhone(phone)
  const ownAnswer = { rows: localRows, localRows, found: false, customer: {}, localFirst: true, offline: true } as const
  if (!digitsOf(phone) || !storefrontOnlineReady()) return ownAnswer
  try {
    const answer = await askStore(`customer-lookup?${queryOf({ phone: textOf(phone) })}`, {
      // Somebody waits at the phone. Who is known here needs the cloud less.
      ...{ timeout: localRows.length ? 2500 : 8000, priority: 'interactive' },
    })
    return {
      ...answer,
      rows: Array.isArray(answer.rows) ? answer.rows : localRows,
      localRows,
      found: answer.found === true,
      customer: recordOf(answer.customer),
    }
  } catch (error) {
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    return ownAnswer
  }
}
