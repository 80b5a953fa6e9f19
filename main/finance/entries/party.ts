/*
 * Settles which customer or supplier an entry is linked to and which name it shows. A chosen id
 * goes first; failing that, a payable looks for a supplier and a receivable resolves a customer
 * from the typed name. Only a payable can register a new supplier, and only when the form asks for
 * it.
 */
import { documentOf } from '../../../common/documents'
import type { Account } from '../../../common/finance/ledger'
import { byOwnerOnHost } from '../../access/guards'
import { suppliers } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { financeAudit } from '../audit'
import { resolveCustomer } from '../ledger/customers'
import { linked } from '../ledger/edit'
import { findSupplier } from '../slips/find-supplier'
import { type TypedField, typedType } from './typed'

type Party = Pick<Account, 'customer_id' | 'supplier_id' | 'person'>

/**
 * Whom a new entry belongs to: who was chosen, or whom the typed name or document stands for. That may make a customer or
 * a supplier, so it runs in the transaction that stores the entry.
 */
export function partyOf(field: TypedField): Party {
  const type = typedType(field)
  const customer = linked('customers', field('customer_id'))!
  const supplier = linked('suppliers', field('supplier_id'))!
  const person = field('person')
  const chosen = { customer_id: customer.id, supplier_id: supplier.id }
  // A supplier that is found also gives its registered name to the entry, in place of the typed
  // one. If none is found, the typed name stays without a link.
  if (type === 'payable' && !supplier.id) {
    const found = supplierOf(field)
    return found ? { ...chosen, supplier_id: found.id, person: found.name } : { ...chosen, person }
  }
  // What a supplier owes is the supplier's.
  if (type === 'receivable' && !customer.id && !supplier.id && person)
    return { ...chosen, customer_id: resolveCustomer(person), person }
  // A typed name wins over that of the linked record.
  return { ...chosen, person: person || (type === 'payable' ? supplier : customer).name }
}

function supplierOf(field: TypedField): { id: number; name: string } | undefined {
  const name = field('supplier_name') || field('person')
  const document = documentOf(field('supplier_document'))
  const known = findSupplier(document, name)
  // A known supplier is used even when creation was asked for, which avoids a second record.
  // Without a name or the form's '1', nothing is created.
  if (known || !name || field('create_supplier') !== '1') return known
  return registerSupplier({ name, document, accountDocument: field('document_number') })
}

type FromSlip = { name: string; document: string; accountDocument: string }

/**
 * The guard surrounds only the registration, so matching a known supplier does not go through it.
 */
const registerSupplier = byOwnerOnHost(
  'O cadastro automático do fornecedor',
  ({ name, document, accountDocument }: FromSlip) => {
    const stamp = now()
    // `trim` removes the space left at the end of the note when there is no document number.
    const id = insertRow(state.db, suppliers, {
      name,
      document,
      note: `Cadastrado ao importar o boleto ${accountDocument}`.trim(),
      created_at: stamp,
      updated_at: stamp,
    })
    // The audit gets only the last four characters of the supplier's document, and an empty one
    // stays empty.
    financeAudit('finance.supplier_created_from_boleto', {
      supplierId: id,
      name,
      document: document && `***${document.slice(-4)}`,
      accountDocument,
    })
    return { id, name }
  },
)
