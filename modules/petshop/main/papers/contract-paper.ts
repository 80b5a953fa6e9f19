/*
 * Builds the printable sheet of a contract with its parties, conditions and signature, and returns
 * it with the id and number that belong to it.
 */
import { petStatusLabel } from '../../common/status-labels'
import { petshopCompany } from '../frame/company'
import { factsOf, petshopSheet } from '../frame/document'
import { knownContract } from './contracts'
import type { Paper } from './hand-over'

export function contractPaper(asked: unknown): Paper {
  // An unknown id throws here. The names of tutor and pet are joined as they are today, while the
  // conditions come from the text kept in the contract.
  const contract = knownContract(asked)
  const { id, contract_number: number, template_version: version } = contract
  // The body counts as HTML once a "<" is followed by a letter, "/" or "!": "<p>" does, "peso <
  // 10" stays plain text.
  const html = petshopSheet({
    title: contract.title,
    subtitle: number,
    company: petshopCompany(),
    sections: [
      {
        title: 'Tutor e pet',
        html: factsOf([
          ['Tutor', contract.customer_name],
          ['Pet', contract.pet_name || 'Não vinculado'],
        ]),
      },
      { title: 'Condições', ...textOrHtml(contract.body_html_snapshot) },
      {
        title: 'Assinatura',
        html: factsOf([
          ['Status', petStatusLabel(contract.status)],
          ['Assinado por', contract.signature_name || '—'],
          ['Hash', contract.signature_hash || '—'],
        ]),
      },
    ],
    footer: `Versão congelada do modelo: ${version}`,
  })
  return { id, number, html }
}

/** Who types a contract line by line, without a single tag, finds the same lines on paper. */
const textOrHtml = (body: string) => (/<[a-z!/]/i.test(body) ? { html: body } : { text: body })
