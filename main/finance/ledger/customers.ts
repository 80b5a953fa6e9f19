import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import { nameKey } from '../../customers/known'
import { saveCustomer } from '../../customers/save'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { financeChanged } from './changed'

type Namesake = { id: number; name: string; deleted_at: string | null }

/** Customers by their folded name, archived ones too. Made once for many entries, and kept up while customers are added. */
type NameIndex = Map<string, Namesake[]>

type Resolving = {
  /** Make a customer where none has the name; otherwise only existing ones are found. */
  create?: boolean
  index?: NameIndex
}

/** What stands in the place of a name. */
const nobody = new Set([
  '',
  '-',
  '—',
  'n/a',
  'consumidor',
  'consumidor final',
  'consumidor não identificado',
  'não informado',
])

const inOneLine = (text: unknown) => textOf(text).replace(/\s+/g, ' ')
export const isNobody = (name: string): boolean => nobody.has(name.toLowerCase())

/**
 * The customer that a name stands for; null where it names nobody, or more than one. Who was archived is not made again,
 * and a terminal makes nobody: its customers are the Host's.
 */
export function resolveCustomer(person: string, { create = true, index }: Resolving = {}): number | null {
  const name = inOneLine(person)
  // A sheet of accounts may well have a register of that name; an entry typed by hand means nobody.
  if (isNobody(name) || name.toLowerCase() === 'sem cliente') return null
  const key = nameKey(name)
  const namesakes = index ? (index.get(key) ?? []) : namesakesOf(key)
  const active = namesakes.filter(({ deleted_at }) => !deleted_at)
  if (active.length) return active.length === 1 ? active[0]!.id : null
  if (!create || namesakes.length || deviceRoleState().role === 'terminal') return null

  const notes = 'Cadastrado pela vinculação de contas a receber. Complete os dados de contato.'
  const id = saveCustomer({ name, notes }, undefined, { withoutPhone: true })
  index?.set(key, [{ id, name, deleted_at: null }])
  audit(null, 'finance.customer_created', { customerId: id, source: 'receivable_link' })
  return id
}

/** Blanks within a stored name may be doubled, so that the database only finds who begins alike. */
function namesakesOf(key: string): Namesake[] {
  const [first] = key.split(' ')
  return statement<Namesake>(
    state.db,
    'SELECT id, name, deleted_at FROM customers WHERE pdv_fold(name) >= @first AND pdv_fold(name) < @after',
  )
    .all({ first, after: `${first}\u{10ffff}` })
    .filter(({ name }) => nameKey(name) === key)
}

function customersByName(): NameIndex {
  const index: NameIndex = new Map()
  for (const customer of statement<Namesake>(state.db, 'SELECT id, name, deleted_at FROM customers').iterate()) {
    const key = nameKey(customer.name)
    const namesakes = index.get(key)
    if (namesakes) namesakes.push(customer)
    else index.set(key, [customer])
  }
  return index
}

type Unlinked = { id: number; person: string; customer_id: number | null }

/** Gives receivables of nobody the customer whose name they bear. What a supplier owes is the supplier's. */
export function linkExisting(): { linked: number } {
  const { db } = state
  const linked = db.transaction(() => {
    // The plus has those without a customer looked for, who are few, and not every receivable that there ever was.
    const unlinked = statement<Unlinked>(
      db,
      `SELECT a.id, a.person, c.customer_id
       FROM accounts a LEFT JOIN credit_installments i ON i.account_id = a.id
         LEFT JOIN credit_sales c ON c.id = i.credit_sale_id
       WHERE +a.type = 'receivable' AND COALESCE(a.deleted_at, '') = ''
         AND (a.customer_id IS NULL OR a.customer_id = 0) AND COALESCE(a.supplier_id, 0) = 0`,
    ).all()
    if (!unlinked.length) return 0
    const index = customersByName()
    const stamp = now()
    let count = 0
    for (const { id, person, customer_id } of unlinked) {
      const customerId = customer_id ?? resolveCustomer(person, { index })
      if (!customerId) continue
      updateRow(db, accounts, id, { customer_id: customerId, updated_at: stamp })
      count++
    }
    if (count) audit(null, 'finance.accounts_linked', { linked: count })
    return count
  })()
  if (linked) financeChanged()
  return { linked }
}
