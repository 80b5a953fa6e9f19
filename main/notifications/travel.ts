/*
 * Two descriptions of the reminders table for the sync: one as a plain source of rows, one as a
 * master kind with its references and signs.
 */
import { textOf } from '../../common/fields'
import { reminders } from '../database/schema/shop'
import type { MasterKind, Source } from '../sync/people/master/travel'

export const reminderSource: Source = {
  section: 'reminders',
  table: reminders,
  most: 50_000,
  without: ['notified_at'],
}

export const reminderKind: MasterKind = {
  section: 'reminders',
  table: reminders,
  label: 'title',
  references: { customer_id: 'customers' },
  ownLinks: ['credit_sale_id', 'notified_at'],
  sharesTable: true,
  isOwn: 'credit_sale_id IS NOT NULL',
  // Title and due time form one sign together, so both columns stand in `signColumns`.
  signs: ({ title, due_at }) => [{ by: [textOf(title), textOf(due_at)] }],
  signColumns: ['title', 'due_at'],
}
