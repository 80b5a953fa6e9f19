import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { categories } from '../../../database/schema/catalog'
import { customers } from '../../../database/schema/customers'
import { accounts } from '../../../database/schema/finance'
import { paymentMethods } from '../../../database/schema/sales'
import { reminders, vendors } from '../../../database/schema/shop'
import { suppliers } from '../../../database/schema/stock'
import type { Table } from '../../../database/schema/table'

/**
 * By what a record of the Host is recognised here before its id is known. A sure sign is enough; an unsure one counts only
 * where both records were made in the same moment, which is what a copy of a record looks like.
 */
export type Sign = { key: string; sure: boolean }

export type MasterKind = {
  /** How the Host's copy calls the list. */
  section: string
  table: Table
  /** A record without it is none. */
  label: 'name' | 'title' | 'description'
  /** The most telling one first. */
  signs(row: Fields): Sign[]
  /** What they are read from. */
  signColumns: readonly string[]
  /** No two records share it. */
  unique?: 'name' | 'code'
  /** Columns that hold the Host's id of a record which came over as well, and its table. */
  references?: Readonly<Record<string, string>>
  /** Columns that point to records which never travel: what stands here is this computer's own link. */
  ownLinks?: readonly string[]
  /** Records that this computer made itself may stand beside the Host's. */
  sharesTable?: true
  /** Its mark of what is no longer there; `active` where it isn't named. */
  retiredBy?: 'deleted_at'
  /** For records of this computer alone, whatever they are called: a condition. */
  isOwn?: string
}

const folded = (value: unknown) => textOf(value).toLowerCase()
const sign = (sure: boolean, ...parts: unknown[]): Sign[] => [{ key: JSON.stringify(parts), sure }]

const person = ({ document, name }: Fields) => ({ digits: digitsOf(textOf(document)), name: folded(name) })

export const masterKinds = {
  categories: {
    section: 'categories',
    table: categories,
    label: 'name',
    unique: 'name',
    signs: ({ name }) => sign(true, folded(name)),
    signColumns: ['name'],
  },
  vendors: {
    section: 'vendors',
    table: vendors,
    label: 'name',
    signs: ({ name }) => sign(true, folded(name)),
    signColumns: ['name'],
  },
  suppliers: {
    section: 'suppliers',
    table: suppliers,
    label: 'name',
    signColumns: ['name', 'document'],
    signs(row) {
      const { digits, name } = person(row)
      return [...(digits ? sign(true, 'document', digits) : []), ...sign(true, 'name', name)]
    },
  },
  customers: {
    section: 'customers',
    table: customers,
    label: 'name',
    references: { vendor_id: 'vendors' },
    sharesTable: true,
    signColumns: ['name', 'document', 'email', 'phone'],
    signs(row) {
      const { digits, name } = person(row)
      const email = folded(row.email)
      const phone = textOf(row.phone)
      return [
        ...(digits ? sign(true, 'document', digits) : []),
        ...(email ? sign(true, 'email', email) : []),
        // Two people of one name, and nobody wrote down a number of either.
        ...sign(phone !== '', 'name', name, phone),
      ]
    },
  },
  paymentMethods: {
    section: 'paymentMethods',
    table: paymentMethods,
    label: 'name',
    unique: 'code',
    signs: ({ code }) => sign(true, folded(code)),
    signColumns: ['code'],
  },
  reminders: {
    section: 'reminders',
    table: reminders,
    label: 'title',
    references: { customer_id: 'customers' },
    ownLinks: ['credit_sale_id'],
    sharesTable: true,
    isOwn: 'credit_sale_id IS NOT NULL',
    signs: ({ title, due_at }) => sign(true, textOf(title), textOf(due_at)),
    signColumns: ['title', 'due_at'],
  },
  accounts: {
    section: 'accounts',
    table: accounts,
    label: 'description',
    references: { customer_id: 'customers', supplier_id: 'suppliers' },
    ownLinks: ['purchase_id'],
    sharesTable: true,
    retiredBy: 'deleted_at',
    // Registers number their sales alike, so that debts of two people can be called the same.
    isOwn: 'EXISTS (SELECT 1 FROM credit_installments WHERE account_id = accounts.id)',
    signColumns: ['document_number', 'installment', 'description', 'due_date', 'type'],
    signs({ document_number, installment, description, due_date, type }) {
      const document = textOf(document_number)
      const kind = textOf(type) || 'payable'
      return document
        ? sign(true, 'document', document, textOf(installment), kind)
        : sign(true, 'entry', folded(description), textOf(due_date), kind)
    },
  },
} satisfies Record<string, MasterKind>
