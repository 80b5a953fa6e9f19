/*
 * Creates or updates a tutor from a form and returns the row as it is stored afterwards. The
 * customer, the consents and the timeline entry are written in one transaction; the notices to the
 * rest of the program follow once it has gone through.
 */
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { digitsOf } from '../../../../../common/text'
import { type CustomerRow, saveCustomer } from '../../../../../main/customers/save'
import { state } from '../../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../../frame/changed'
import { activeOf, readForm } from '../../frame/form'
import { addTimeline } from '../../frame/timeline'
import { consentIn, writeConsents } from './consents'
import { knownTutor, type Tutor } from './read'

/**
 * Keeps the last 13 digits: of 15, the first two go.
 */
const phoneDigits = (value: unknown) => digitsOf(value).slice(-13)

const columns = {
  name: 180,
  document: 24,
  phone: phoneDigits,
  whatsapp: phoneDigits,
  email: 180,
  zip_code: 12,
  address: 220,
  number: 30,
  complement: 100,
  neighborhood: 100,
  city: 100,
  state: 3,
  notes: 3000,
  active: activeOf,
} as const

/** Stores who brings an animal. A family shares a document, and some give only their name. */
export function saveTutor(form: Fields): Tutor {
  // An id that is given but unknown throws here, rather than creating a second customer.
  const stored = idOf(form.id) ? knownTutor(form.id) : undefined
  const row = readForm<CustomerRow>(form, columns, stored)
  if (!textOf(row.name ?? stored?.name)) throw new Error('Informe o nome do tutor.')
  // A form shows both numbers: whoever corrects one of them leaves the other as it is.
  row.whatsapp = (row.whatsapp ?? stored?.whatsapp) || (row.phone ?? stored?.phone ?? '')
  // Undefined leaves the stored consents alone, while an empty list is still truthy below and
  // withdraws them all.
  const consent = consentIn(form)

  const id = state.db.transaction(() => {
    const customerId = saveCustomer(row, stored, { withoutPhone: true, sharedDocument: true })
    if (consent) writeConsents(customerId, consent)
    addTimeline({
      customerId,
      type: stored ? 'tutor_updated' : 'tutor_created',
      title: stored ? 'Cadastro do tutor atualizado' : 'Tutor cadastrado',
    })
    return customerId
  })()
  // Outside the transaction, so nobody is told of a change that was rolled back.
  notePetChange('petshop.tutor.saved', { customerId: id })
  petshopChanged('do cadastro do tutor Pet Shop')
  return knownTutor(id)
}
