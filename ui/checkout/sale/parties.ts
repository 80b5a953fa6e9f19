import { isValidCpfCnpj } from '../../../common/documents'
import { type Fields, idOf, isSet, listOf, textOf } from '../../../common/fields'
import type { CheckoutCustomer } from '../../../common/selling/sale'
import { sharedRun } from '../../../common/shared-run'
import { checkoutCustomer543 } from '../../fiscal/sale/customer'
import type { Recipient } from '../../fiscal/sale/recipient'
import { emptyCheckoutCustomer } from '../../pos/drafts'
import { pos, setPos, updateDraft } from '../../pos/state'
import { setWindows, windows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { withClientTimeout } from '../../shell/with-timeout'
import { fiscalState } from './fiscal'
import { isGasDelivery } from './neighbours'

const loading = sharedRun<void>()
let loaded = false

const isActive = ({ active }: Fields) => active === undefined || isSet(active)
const isDeleted = (row: Fields) => Boolean(textOf(row.deleted_at ?? row.deletedAt))

async function listOfParties(table: 'customers' | 'vendors', known: readonly Fields[]): Promise<Fields[] | null> {
  if (known.length) return [...known]
  const answer = await withClientTimeout(
    rendererApi.invoke('db:list', { table, limit: 500 }),
    5000,
    'Cadastro indisponível.',
  )
  return Array.isArray(answer) ? listOf(answer) : null
}

/** Customers and vendors to choose from. Whoever asks while they are on their way waits for the same answer. */
export const loadCheckoutParties = async (): Promise<void> => {
  if (!loaded) await loading.join(readParties)
}

async function readParties(): Promise<void> {
  const { customers: knownCustomers, vendors: knownVendors } = windows()
  const read = [listOfParties('customers', knownCustomers), listOfParties('vendors', knownVendors)]
  const [customers, vendors] = await Promise.all(read.map(list => list.catch(() => null)))
  if (customers) {
    const live = customers.filter(row => isActive(row) && !isDeleted(row))
    if (live.length !== windows().customers.length) setWindows({ customers: live })
  }
  if (vendors && !windows().vendors.length) setWindows({ vendors: vendors.filter(isActive) })
  loaded = Boolean(customers && vendors)
}

/** Among those to choose from, with what is stored of them now. */
export const toFront = (row: Fields): void => {
  const others = windows().customers.filter(({ id }) => idOf(id) !== idOf(row.id))
  setWindows({ customers: [row, ...others] })
}

/** How the last delivery was agreed stays, whoever the customer is. */
export function withDelivery(customer: CheckoutCustomer): CheckoutCustomer {
  const { deliveryMethod524, deliveryChangeFor524, deliveryNotes524 } = pos().draft.customer
  return { ...customer, deliveryMethod524, deliveryChangeFor524, deliveryNotes524 }
}

/** Who receives the note is the sale's customer, too. */
export function putOnNote({ customer, document, includeDocument }: Recipient): void {
  const { draft } = pos()
  const { production, goodsOnly, defaultType } = fiscalState()
  // What was typed for this sale, such as where it is taken, is not in the customer's record yet.
  const typed = draft.customer.dirty && idOf(customer.id) > 0 && idOf(draft.customer.id) === idOf(customer.id)
  const named = typed ? draft.customer : withDelivery(customer)
  updateDraft({
    customer: { ...named, document: includeDocument ? document : customer.document },
    documentType: production && goodsOnly ? defaultType : 'non_fiscal',
    cpfRequested: includeDocument,
    fiscalChoiceConfirmed: true,
  })
  setWindows({ customerFields: true })
}

/** Writes fields of the customer. Somebody who is registered is then stored with the sale. */
export function editCustomer(change: Partial<CheckoutCustomer>, marks = true): void {
  const { customer } = pos().draft
  const dirty = Boolean(customer.dirty) || (marks && idOf(customer.id) > 0)
  const before: Fields = customer
  const changed = Object.entries(change).filter(([field, value]) => marks && value !== before[field])
  const typed = [...new Set([...(customer.typed ?? []), ...changed.map(([field]) => field)])]
  updateDraft({ customer: { ...customer, ...change, dirty, typed } })
}

function showCustomer(): void {
  setWindows({ customerFields: true, window: null })
  // Where the address of a delivery stands.
  if (pos().checkoutOpen) setPos({ checkoutStep: isGasDelivery() ? 'payment' : 'details' })
}

/** The customer that the picker found; without an id the sale is nobody's again. */
export function selectCheckoutCustomer(id: unknown, record?: Fields): void {
  const given = record && idOf(record.id) === idOf(id) ? record : undefined
  if (given) toFront(given)
  const found = idOf(id) ? (given ?? windows().customers.find(row => idOf(row.id) === idOf(id))) : undefined
  const customer = withDelivery(found ? checkoutCustomer543(found) : emptyCheckoutCustomer)
  const named = fiscalState().production && isValidCpfCnpj(customer.document)
  updateDraft({ customer, ...((named || !found) && { cpfRequested: named }) })
  showCustomer()
}

/** Registers a customer in passing. Somebody with the same CPF or CNPJ is taken instead of stored twice. */
export async function submitCheckoutCustomer({
  vehicle,
  ...values
}: Fields & { vehicle?: Fields }): Promise<CheckoutCustomer> {
  const typed: CheckoutCustomer = {
    ...emptyCheckoutCustomer,
    ...values,
    id: '',
    name: textOf(values.name),
    phone: textOf(values.phone),
    document: textOf(values.document),
    email: textOf(values.email),
    save: true,
  }
  if (!typed.name) throw new Error('Informe o nome do cliente.')
  const saved = await rendererApi.invoke('checkout:customer-save', { ...typed, createOnly: true })
  toFront(saved)
  const customer = withDelivery(checkoutCustomer543(saved))
  const withVehicle = vehicle && pos().businessProfile === 'autoparts'
  const vehicleContext = withVehicle ? await saveVehicle(vehicle, saved.id) : null
  updateDraft({ customer, ...(vehicleContext && { vehicleContext }) })
  showCustomer()
  notify(
    vehicleContext
      ? 'Cliente e veículo cadastrados e vinculados à venda.'
      : 'Cliente cadastrado e selecionado para esta venda.',
  )
  return customer
}

async function saveVehicle(typed: Fields, customerId: number): Promise<Record<string, unknown>> {
  const sent = { ...typed, customerId, manufactureYear: typed.year, modelYear: typed.year }
  const { vehicle } = await rendererApi.invoke('autoparts:checkout-customer-vehicle:save', sent)
  const of = (field: keyof typeof vehicle) => vehicle[field] ?? typed[field]
  const year = vehicle.model_year || vehicle.manufacture_year || typed.year
  return {
    id: vehicle.catalog_vehicle_id ?? null,
    customer_vehicle_id: vehicle.id,
    vehicle_type: of('vehicle_type') || 'car',
    make: of('make'),
    model: of('model'),
    version: of('version'),
    year,
    year_start: year,
    year_end: year,
    plate: of('plate'),
    notes: of('notes'),
    description: [of('make'), of('model'), of('version'), year].map(textOf).filter(Boolean).join(' • '),
  }
}
