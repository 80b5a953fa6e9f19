import { now, Refusal } from '../ask'
import type { Rule } from '../behaviours'
import { type NoteWord, noteByKey, noteWords } from '../routes/fiscal/notes'
import { isPaid } from '../routes/payments/payments'
import type { Company, State } from '../state'

/** Whoever else the company deals with: customers who pay, the tax office, and the platform's administrator. */

export function setCharge(state: State, paymentId: string, status: string, cents = 0): void {
  const charge = state.companies.flatMap(company => company.charges).find(one => one.paymentId === paymentId)
  if (!charge) throw new Refusal(422, `No charge ${paymentId}.`)
  charge.status = status
  if (cents) charge.amountCents = cents
  if (isPaid(charge)) charge.paidAt = now()
}

/**
 * "/fiscal/rejected" refuses the next note, "/fiscal/<access key>/cancelled" cancels one behind the program's back, and
 * "/fiscal/<access key>/2026-03-14T12:00:00Z" makes one as old as that.
 */
export function playTaxOffice(state: State, rules: Rule[], id: string, status: string): void {
  const word = noteWords.find(known => known === id)
  const note = state.companies.map(company => noteByKey(company, id)).find(Boolean)
  if (word) nextNote(state, rules, word)
  else if (note && status === 'cancelled') note.status = 'cancelled'
  else if (note && Date.parse(status)) Object.assign(note, { issuedAt: status, authorizedAt: status })
  else throw new Refusal(422, `Neither a note nor one of ${noteWords.join(', ')}.`)
}

export function nextNote(state: State, rules: Rule[], word: NoteWord): void {
  const route = '/api/fiscal/issue'
  if (word === 'late') rules.push({ route, behaviour: { as: 'lost', once: true } })
  else if (word === 'down')
    rules.push({ route, behaviour: { status: 503, body: { error: 'SEFAZ fora do ar' }, once: true } })
  else for (const { fiscal } of state.companies) fiscal.next = word === 'authorized' ? '' : word
}

/** The new Host, by its id or fingerprint, starts by recovering the company's data. */
export function moveHost(company: Company, computer: string): void {
  const device = company.devices.find(({ id, fingerprint }) => [id, fingerprint].includes(computer))
  if (!device) throw new Refusal(422, `No computer ${computer} in ${company.name}.`)
  device.bootstrapRequired = true
  company.hostDeviceId = device.id
  company.hostAssignedAt = now()
}
