/*
 * Reads a tutor and everything recorded about them into one object for the screens and the printed
 * sheet. knownTutor finds the customer with their consent and is the gate for the rest:
 * tutorRecord goes on with the id of the row it returned. The lists are then read one by one, most
 * of them newest first and the long ones cut by a limit, while the metrics are put together by
 * three helpers. Two of those query sales and credit, and the third works on the appointments
 * already read.
 */
import { idOf } from '../../../../../common/fields'
import { creditStatusRefresh } from '../../../../../main/credit/status-refresh'
import type { CustomerRow } from '../../../../../main/customers/save'
import type { fiscalDocuments, sales } from '../../../../../main/database/schema/sales'
import type { RowOf } from '../../../../../main/database/schema/table'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { reportSaleRecognitionSql } from '../../../../../main/reports/recognition'
import { shopNow } from '../../agenda/moments'
import { isKept } from '../../frame/kept'
import type {
  AppointmentRow,
  ContractRow,
  DocumentRow,
  NotificationRow,
  PetRow,
  PlanContractRow,
  PrescriptionRow,
  StayRow,
  TimelineRow,
} from '../../records'
import { petOrder } from '../search'
import { type Consent, consentColumns } from './consents'

export type Tutor = CustomerRow & Consent

/**
 * An empty name stands for a row without a pet, or whose pet is not found.
 */
type OfPet = { pet_name: string }
type Purchase = Pick<
  RowOf<typeof sales>,
  'id' | 'number' | 'total' | 'status' | 'payment_method' | 'created_at' | 'business_date' | 'business_time'
> & { item_summary: string | null }
type FiscalDocument = Pick<
  RowOf<typeof fiscalDocuments>,
  'id' | 'sale_id' | 'document_type' | 'number' | 'status' | 'access_key' | 'error_message' | 'created_at'
> & { sale_number: string }

export type TutorRecord = {
  tutor: Tutor
  metrics: {
    sale_count: number
    total_spent: number
    average_ticket: number
    /**
     * Null where no sale counted, as MAX over no rows is NULL; the count and sums beside it are 0
     * then.
     */
    last_purchase_at: string | null
    open_balance: number
    overdue_balance: number
    overdue_count: number
    /** On the shop's clock, as the agenda has them; empty for none. */
    last_appointment_at: string
    next_appointment_at: string
  }
  pets: PetRow[]
  appointments: (AppointmentRow & OfPet)[]
  plans: (PlanContractRow & { plan_name: string })[]
  stays: (StayRow & OfPet)[]
  sales: Purchase[]
  fiscalDocuments: FiscalDocument[]
  contracts: (ContractRow & OfPet)[]
  prescriptions: (PrescriptionRow & OfPet)[]
  documents: (DocumentRow & OfPet)[]
  notifications: NotificationRow[]
  timeline: TimelineRow[]
}

/**
 * Throws instead of returning nothing, so callers need no check of their own. A customer that
 * isKept() leaves out counts as not found.
 */
export function knownTutor(id: unknown): Tutor {
  const tutor = statement<Tutor>(
    state.db,
    `SELECT c.*, ${consentColumns('c.id')} FROM customers c WHERE id = ? AND ${isKept()}`,
  ).get(idOf(id))
  if (!tutor) throw new Error('Tutor não encontrado.')
  return tutor
}

/** All that the shop knows of somebody and their animals. */
export function tutorRecord(id: unknown): TutorRecord {
  // Comes first, so that an unknown id throws before the refresh runs or a list is read.
  const tutor = knownTutor(id)
  // Must run before debtOf below, which tells open from overdue by the stored status of each
  // installment.
  creditStatusRefresh()
  // Binds the tutor's id to the one placeholder, so each query passed in must have exactly one
  // question mark.
  const read = <Row>(sql: string) => statement<Row, [number]>(state.db, sql).all(tutor.id)
  // The left join keeps rows that have no pet; an inner join would drop them from the record.
  // Table, order and `more` are pasted into the SQL, so they must be fixed text from this code,
  // never input. `order` comes last and may therefore carry a LIMIT, as the appointments do.
  const ofPet = <Row>(table: string, order: string, more = '') =>
    read<Row & OfPet>(
      `SELECT r.*, COALESCE(p.name, '') AS pet_name FROM ${table} r LEFT JOIN customer_pets p ON p.id = r.pet_id
       WHERE r.customer_id = ? ${more} ORDER BY ${order}`,
    )
  // The id settles rows created at the same instant, so the order stays the same between reads.
  // Queries using this must call their table `r`.
  const newest = 'r.created_at DESC, r.id DESC'
  // Kept in a constant because the list is used twice: returned as it is, and handed to visitsIn,
  // which needs this order by latest start.
  const appointments = ofPet<AppointmentRow>(
    'petshop_appointments',
    'r.starts_at DESC, r.id DESC LIMIT 200',
    `AND ${isKept('r.')}`,
  )
  return {
    tutor,
    metrics: { ...purchasesOf(tutor.id), ...debtOf(tutor.id), ...visitsIn(appointments) },
    pets: read<PetRow>(`SELECT * FROM customer_pets WHERE customer_id = ? AND ${isKept()} ORDER BY ${petOrder}`),
    appointments,
    plans: read(
      `SELECT r.*, plan.name AS plan_name FROM petshop_plan_contracts r
         JOIN petshop_service_plans plan ON plan.id = r.plan_id WHERE r.customer_id = ? ORDER BY ${newest}`,
    ),
    stays: ofPet('petshop_stays', 'r.checkin_at DESC, r.id DESC'),
    sales: read(
      `SELECT id, number, total, status, payment_method, created_at, business_date, business_time,
         (SELECT group_concat(description || ' × ' || replace(printf('%g', quantity), '.', ','), '; ')
          FROM sale_items WHERE sale_id = s.id) AS item_summary
       FROM sales s WHERE customer_id = ? ORDER BY created_at DESC, id DESC LIMIT 100`,
    ),
    fiscalDocuments: read(
      `SELECT r.id, r.sale_id, r.document_type, r.number, r.status, r.access_key, r.error_message, r.created_at,
         s.number AS sale_number
       FROM sales s JOIN fiscal_documents r ON r.sale_id = s.id WHERE s.customer_id = ? ORDER BY ${newest} LIMIT 100`,
    ),
    contracts: ofPet('petshop_contracts', newest),
    prescriptions: ofPet('petshop_prescriptions', newest),
    documents: ofPet('petshop_documents', newest, "AND r.status = 'active'"),
    notifications: read(`SELECT * FROM petshop_notifications r WHERE customer_id = ? ORDER BY ${newest} LIMIT 200`),
    timeline: read(`SELECT * FROM petshop_timeline r WHERE customer_id = ? ORDER BY ${newest} LIMIT 300`),
  }
}

type Metrics = TutorRecord['metrics']

/** What was bought; money that came in for a debt was counted when the goods left. */
const purchasesOf = (customerId: number) =>
  statement<Pick<Metrics, 'sale_count' | 'total_spent' | 'average_ticket' | 'last_purchase_at'>>(
    state.db,
    `SELECT COUNT(*) AS sale_count, ROUND(TOTAL(total), 2) AS total_spent,
       ROUND(COALESCE(AVG(total), 0), 2) AS average_ticket, MAX(created_at) AS last_purchase_at
     FROM sales WHERE customer_id = ? AND ${reportSaleRecognitionSql('')}`,
  ).get(customerId)!

/**
 * MAX works on each installment before the sum: 100 with 30 paid leaves 70, and 100 with 120 paid
 * leaves 0 instead of taking 20 off another debt. An aggregate without GROUP BY gives one row even
 * for a tutor without credit, with zeros, which is why the result can be asserted.
 */
const debtOf = (customerId: number) =>
  statement<Pick<Metrics, 'open_balance' | 'overdue_balance' | 'overdue_count'>>(
    state.db,
    `SELECT ROUND(TOTAL(MAX(0, i.amount - i.paid_amount)), 2) AS open_balance,
       ROUND(TOTAL(MAX(0, i.amount - i.paid_amount)) FILTER (WHERE i.status = 'overdue'), 2) AS overdue_balance,
       COUNT(*) FILTER (WHERE i.status = 'overdue') AS overdue_count
     FROM credit_sales c JOIN credit_installments i ON i.credit_sale_id = c.id
     WHERE c.customer_id = ? AND c.status <> 'cancelled' AND i.status IN ('open', 'overdue')`,
  ).get(customerId)!

/**
 * Expects the latest start first, so the last of those still ahead is the nearest. With now on the
 * 5th and visits on the 20th, 12th and 3rd, the 20th and 12th remain and the 12th is next; were it
 * cancelled, the 20th would be. Starts are compared as text, so shopNow must write them the same
 * way.
 */
function visitsIn(latestFirst: readonly AppointmentRow[]) {
  const from = shopNow()
  const ahead = latestFirst.filter(
    ({ starts_at, status }) => starts_at >= from && status !== 'cancelled' && status !== 'no_show',
  )
  return { last_appointment_at: latestFirst[0]?.starts_at ?? '', next_appointment_at: ahead.at(-1)?.starts_at ?? '' }
}
