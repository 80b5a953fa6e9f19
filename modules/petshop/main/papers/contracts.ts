/*
 * Lists, creates and loads contracts. saveContract checks the form, then takes a number, works out
 * the signature, inserts the row and adds a timeline entry in one durable step, and announces the
 * contract afterwards. The row holds its own copy of text and variables, so later changes to a
 * template do not reach it. List and single read share the same joins, but the list leaves the
 * long columns out.
 */
import { randomUUID } from 'node:crypto'
import { wholeDate } from '../../../../common/dates'
import { idOf } from '../../../../common/fields'
import { type JsonRecord, recordOf } from '../../../../common/json'
import { foldSearchText } from '../../../../common/text'
import { durably } from '../../../../main/database/durable'
import { petContracts } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import type { Page, PageRequest } from '../../../../main/frame/paging'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { given, shortened } from '../frame/form'
import { freeNumber } from '../frame/free-number'
import { petshopPage } from '../frame/pages'
import { addTimeline } from '../frame/timeline'
import type { ContractRow } from '../records'
import { partyOf } from './party'
import { contractText, templateById } from './templates'

type Named = { customer_name: string; pet_name: string | null }

/** A contract as a list shows it. Its text, which may fill many pages, stays behind. */
export type ContractListRow = Omit<ContractRow, 'body_html_snapshot' | 'variables_snapshot_json'> & Named

/**
 * The pet is joined with LEFT JOIN because a contract may have none; its pet_name is then null and
 * the contract still appears.
 */
const named = `FROM petshop_contracts JOIN customers ON customers.id = petshop_contracts.customer_id
  LEFT JOIN customer_pets ON customer_pets.id = petshop_contracts.pet_id`
const names = 'customers.name AS customer_name, customer_pets.name AS pet_name'

/**
 * Taken from the schema, so a new column shows up in the list by itself; a long one has to be
 * excluded here. The table prefix is needed because the joined tables have columns such as id and
 * created_at too.
 */
const listed = Object.keys(petContracts.columns)
  .filter(column => column !== 'body_html_snapshot' && column !== 'variables_snapshot_json')
  .map(column => `petshop_contracts.${column}`)
  .join(', ')

/** By number, title, tutor or pet; the latest first. */
export function listContracts(request: PageRequest & { query?: string } = {}): Page<ContractListRow> {
  const { db } = state
  // The search text is folded here and the columns by pdv_fold in SQL. Both have to fold alike, or
  // matches are missed.
  const query = foldSearchText(shortened(request.query, 120))
  // An empty query matches every row. concat_ws skips nulls, so a contract without a pet can still
  // be found; joined with || the missing name would make the whole text null.
  const found = `${named} WHERE @query = '' OR instr(pdv_fold(concat_ws(' ', contract_number, title, customers.name,
    customer_pets.name)), @query) > 0`
  const total = statement<number>(db, `SELECT COUNT(*) ${found}`).pluck().get({ query })!
  // Total and page use the same condition, so they agree. The id settles the order of contracts
  // with the same created_at, which keeps a row from turning up on two pages.
  return petshopPage(total, request, (limit, offset) =>
    statement<ContractListRow>(
      db,
      `SELECT ${listed}, ${names} ${found}
         ORDER BY petshop_contracts.created_at DESC, petshop_contracts.id DESC LIMIT @limit OFFSET @offset`,
    ).all({ query, limit, offset }),
  )
}

export type ContractForm = {
  customerId: number
  petId?: number | null
  templateId?: number | null
  /** Left empty, the template's name and text. */
  title?: string
  bodyHtml?: string
  /**
   * Stored beside the text as a snapshot; saveContract does not work them into the body.
   */
  variables?: JsonRecord
  status?: string
  /** Dates as "2026-07-31". */
  startsOn?: string
  expiresOn?: string
  /** Whoever signs it now; nobody leaves a draft. */
  signatureName?: string
  signatureDocument?: string
}

/** Makes a contract. Its text is frozen: whatever changes, in the template too, leads to a new contract. */
export function saveContract(form: ContractForm): ContractRow {
  // A contract needs a tutor, and the insert below relies on this check when it takes customer_id
  // as present.
  if (!idOf(given(form, 'customer_id'))) throw new Error('Selecione o tutor do contrato.')
  const { customer_id, pet_id } = partyOf(form)
  const template = templateById(given(form, 'template_id'))
  // Text from the form wins over the template's. The template's id and version are recorded either
  // way, so they do not prove that the text is the template's own.
  const body = contractText(given(form, 'body_html')) || template?.body_html
  if (!body) throw new Error('O contrato está sem conteúdo.')
  const starts_on = wholeDate(given(form, 'starts_on'))
  const expires_on = wholeDate(given(form, 'expires_on'))
  // Dates with the year first compare correctly as text: a start of 2026-08-01 with an expiry of
  // 2026-07-31 is refused. The same day for both passes, and so does a missing date.
  if (starts_on && expires_on && expires_on < starts_on)
    throw new Error('O vencimento do contrato não pode ser anterior ao início.')

  const { db } = state
  // One stamp serves creation, signing and the hash, so signed_at and the hashed time cannot
  // differ.
  const stamp = now()
  const contract = durably(db, (): ContractRow => {
    const number = freeNumber(petContracts, 'contract_number', 'CTR-PET')
    // The number must be known before this, since the signature's hash covers it.
    const signature = signatureIn(form, { number, body, stamp })
    const id = insertRow(db, petContracts, {
      ...signature,
      contract_number: number,
      template_id: template?.id ?? null,
      template_version: template?.version ?? 1,
      customer_id: customer_id!,
      pet_id,
      title: shortened(form.title, 200) || template?.name || 'Contrato Pet Shop',
      body_html_snapshot: body,
      variables_snapshot_json: JSON.stringify(recordOf(form.variables)),
      starts_on,
      expires_on,
      created_by: state.currentOperator?.id ?? null,
      sync_uuid: randomUUID(),
      created_at: stamp,
      updated_at: stamp,
    })
    // Comes after the insert because the entry points to the new contract's id.
    addTimeline({
      customerId: customer_id,
      petId: pet_id,
      type: 'contract',
      title: `Contrato ${number}`,
      description: signature.signed_at ? 'Contrato assinado e congelado.' : 'Contrato criado como rascunho.',
      entity: { type: 'contract', id },
    })
    return statement<ContractRow>(db, 'SELECT * FROM petshop_contracts WHERE id = ?').get(id)!
  })
  // Announced once the durable step has returned; if anything in it throws, nobody hears of a
  // contract.
  const { id, contract_number: number, status } = contract
  notePetChange('petshop.contract.created', { id, number, status })
  petshopChanged('do contrato Pet Shop')
  return contract
}

type Signed = Pick<ContractRow, 'status' | 'signed_at' | 'signature_name' | 'signature_document' | 'signature_hash'>

/** Whoever is named signs it now, and exactly this text. */
function signatureIn(form: ContractForm, { number, body, stamp }: Record<'number' | 'body' | 'stamp', string>): Signed {
  const signer = shortened(given(form, 'signature_name'), 180)
  // The requested status matters just for unsigned contracts: without a signer "signed" or nothing
  // becomes "draft" and other values are kept, while with a signer the result is "signed" whatever
  // was asked.
  const asked = shortened(form.status, 30)
  // The hash joins number, body, signer and stamp with "|" in this order. To compute it again,
  // take contract_number, body_html_snapshot, signature_name and signed_at from the row; another
  // order or separator gives another hash.
  return {
    // What nobody signed is not signed, whatever the request calls it.
    status: signer ? 'signed' : asked && asked !== 'signed' ? asked : 'draft',
    signed_at: signer ? stamp : null,
    signature_name: signer,
    signature_document: shortened(given(form, 'signature_document'), 30),
    signature_hash: signer ? sha256([number, body, signer, stamp].join('|')) : '',
  }
}

/**
 * Unlike the list, this brings the full text along, as the printed contract needs it.
 */
export function knownContract(id: unknown): ContractRow & Named {
  const contract = statement<ContractRow & Named>(
    state.db,
    `SELECT petshop_contracts.*, ${names} ${named} WHERE petshop_contracts.id = ?`,
  ).get(idOf(id))
  if (!contract) throw new Error('Contrato não encontrado.')
  return contract
}
