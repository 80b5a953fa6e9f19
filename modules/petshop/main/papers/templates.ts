/*
 * Keeps the templates that contracts are made from. Saving inserts a new row with a higher version
 * under the same name, and earlier versions stay as they are. Listing shows active templates,
 * newest version first within a name.
 */
import { randomUUID } from 'node:crypto'
import { idOf } from '../../../../common/fields'
import { petContractTemplates } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { given, shortened, wholeText } from '../frame/form'
import type { ContractTemplateRow } from '../records'

export type TemplateForm = {
  name: string
  category?: string
  bodyHtml: string
  /** At least this one; usually the next after the stored ones. */
  version?: number
  variables?: readonly unknown[]
}

/** The text of a contract, or of what one is made from. */
export const contractText = (typed: unknown): string => wholeText(typed, 50_000, 'O texto do contrato passa')

export const listTemplates = (): ContractTemplateRow[] =>
  statement<ContractTemplateRow>(
    state.db,
    `SELECT * FROM petshop_contract_templates WHERE active = 1
     ORDER BY category, pdv_fold(name), version DESC, id DESC`,
  ).all()

/**
 * Unlike the list, this does not ask whether the template is active.
 */
export const templateById = (id: unknown): ContractTemplateRow | undefined =>
  statement<ContractTemplateRow>(state.db, 'SELECT * FROM petshop_contract_templates WHERE id = ?').get(idOf(id))

/** A new version, always: contracts name the one that they were made from. */
export function saveTemplate(form: TemplateForm): ContractTemplateRow {
  const { db } = state
  const name = shortened(form.name, 160)
  const body_html = contractText(given(form, 'body_html'))
  if (!name || !body_html) throw new Error('Informe nome e conteúdo do modelo.')
  // Inactive versions count too, so their numbers are not given out again. NOCASE lets "Banho" and
  // "BANHO" share one sequence, and a new name starts from 0.
  const latest = statement<number>(
    db,
    'SELECT COALESCE(MAX(version), 0) FROM petshop_contract_templates WHERE name = ? COLLATE NOCASE',
  )
    .pluck()
    .get(name)!
  // With 2 stored, asking for 7 gives 7; asking for nothing after that gives 8. Asking for 1 while
  // 2 is stored gives 3, so a version can skip ahead but never repeat.
  const version = Math.max(idOf(form.version), latest + 1)
  const stamp = now()
  const id = insertRow(db, petContractTemplates, {
    name,
    category: shortened(form.category, 40) || 'service',
    version,
    body_html,
    variables_json: JSON.stringify(Array.isArray(form.variables) ? form.variables : []),
    created_by: state.currentOperator?.id ?? null,
    sync_uuid: randomUUID(),
    created_at: stamp,
    updated_at: stamp,
  })
  notePetChange('petshop.contract_template.created', { id, version })
  petshopChanged('do modelo de contrato')
  return templateById(id)!
}
