import { randomUUID } from 'node:crypto'
import { wholeDate } from '../../../../common/dates'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { type JsonRecord, recordOf } from '../../../../common/json'
import { escapeHtml, foldSearchText } from '../../../../common/text'
import { durably } from '../../../../main/database/durable'
import { petContracts } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import type { Page, PageRequest } from '../../../../main/frame/paging'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { petStatusLabel } from '../../common/status-labels'
import { notePetChange, petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import { petshopSheet } from '../frame/document'
import { addTimeline } from '../frame/timeline'
import type { ContractRow } from '../records'
import { freeNumber } from '../records/free-number'
import { petshopPage } from '../records/search'
import { partyOf } from './party'
import { contractText, templateById } from './templates'

type Named = { customer_name: string; pet_name: string | null }

/** A contract as a list shows it. Its text, which may fill many pages, stays behind. */
export type ContractListRow = Omit<ContractRow, 'body_html_snapshot' | 'variables_snapshot_json'> & Named

const named = `FROM petshop_contracts JOIN customers ON customers.id = petshop_contracts.customer_id
  LEFT JOIN customer_pets ON customer_pets.id = petshop_contracts.pet_id`
const names = 'customers.name AS customer_name, customer_pets.name AS pet_name'

const listed = Object.keys(petContracts.columns)
  .filter(column => column !== 'body_html_snapshot' && column !== 'variables_snapshot_json')
  .map(column => `petshop_contracts.${column}`)
  .join(', ')

/** By number, title, tutor or pet; the latest first. */
export function listContracts(request: PageRequest & { query?: string } = {}): Page<ContractListRow> {
  const { db } = state
  const query = foldSearchText(textOf(request.query).slice(0, 120))
  const found = `${named} WHERE @query = '' OR instr(pdv_fold(concat_ws(' ', contract_number, title, customers.name,
    customer_pets.name)), @query) > 0`
  const total = statement<number>(db, `SELECT COUNT(*) ${found}`).pluck().get({ query })!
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
  const given: Fields = form ?? {}
  if (!idOf(given.customerId ?? given.customer_id)) throw new Error('Selecione o tutor do contrato.')
  const { customer_id, pet_id } = partyOf(given)
  const template = templateById(given.templateId ?? given.template_id)
  const body = contractText(given.bodyHtml ?? given.body_html) || template?.body_html
  if (!body) throw new Error('O contrato está sem conteúdo.')
  const starts_on = wholeDate(given.startsOn ?? given.starts_on)
  const expires_on = wholeDate(given.expiresOn ?? given.expires_on)
  if (starts_on && expires_on && expires_on < starts_on)
    throw new Error('O vencimento do contrato não pode ser anterior ao início.')

  const { db } = state
  const stamp = now()
  const signer = textOf(given.signatureName ?? given.signature_name).slice(0, 180)
  const asked = textOf(given.status).slice(0, 30)
  // Nobody signed it, whatever the request calls it.
  const status = signer ? 'signed' : asked && asked !== 'signed' ? asked : 'draft'
  const contract = durably(db, (): ContractRow => {
    const number = freeNumber(petContracts, 'contract_number', 'CTR-PET')
    const id = insertRow(db, petContracts, {
      contract_number: number,
      template_id: template?.id ?? null,
      template_version: template?.version ?? 1,
      customer_id: customer_id!,
      pet_id,
      title: textOf(given.title).slice(0, 200) || template?.name || 'Contrato Pet Shop',
      body_html_snapshot: body,
      variables_snapshot_json: JSON.stringify(recordOf(given.variables)),
      status,
      starts_on,
      expires_on,
      signed_at: signer ? stamp : null,
      signature_name: signer,
      signature_document: textOf(given.signatureDocument ?? given.signature_document).slice(0, 30),
      signature_hash: signer ? sha256([number, body, signer, stamp].join('|')) : '',
      created_by: state.currentOperator?.id ?? null,
      sync_uuid: randomUUID(),
      created_at: stamp,
      updated_at: stamp,
    })
    addTimeline({
      customerId: customer_id,
      petId: pet_id,
      type: 'contract',
      title: `Contrato ${number}`,
      description: signer ? 'Contrato assinado e congelado.' : 'Contrato criado como rascunho.',
      entity: { type: 'contract', id },
    })
    return statement<ContractRow>(db, 'SELECT * FROM petshop_contracts WHERE id = ?').get(id)!
  })
  notePetChange('petshop.contract.created', { id: contract.id, number: contract.contract_number, status })
  petshopChanged('do contrato Pet Shop')
  return contract
}

export function contractPaper(asked: unknown) {
  const contract = statement<ContractRow & Named>(
    state.db,
    `SELECT petshop_contracts.*, ${names} ${named} WHERE petshop_contracts.id = ?`,
  ).get(idOf(asked))
  if (!contract) throw new Error('Contrato não encontrado.')
  const { id, contract_number: number } = contract
  const tutor = `<b>Tutor:</b> ${escapeHtml(contract.customer_name)}`
  const signature = [
    ['Status', petStatusLabel(contract.status)],
    ['Assinado por', contract.signature_name],
    ['Hash', contract.signature_hash],
  ].map(([label, value]) => `<p><b>${label}:</b> ${escapeHtml(value || '—')}</p>`)
  const html = petshopSheet({
    title: contract.title,
    subtitle: number,
    company: petshopCompany(),
    sections: [
      {
        title: 'Tutor e pet',
        html: `<p>${tutor}</p><p><b>Pet:</b> ${escapeHtml(contract.pet_name || 'Não vinculado')}</p>`,
      },
      { title: 'Condições', ...textOrHtml(contract.body_html_snapshot) },
      { title: 'Assinatura', html: signature.join('') },
    ],
    footer: `Versão congelada do modelo: ${contract.template_version}`,
  })
  return { id, number, html }
}

/** Who types a contract line by line, without a single tag, finds the same lines on paper. */
const textOrHtml = (body: string) => (/<[a-z!/]/i.test(body) ? { html: body } : { text: body })
