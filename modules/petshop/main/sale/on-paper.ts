/*
 * Turns a sale's link rows into words for print. Both functions read the same joined rows, in the
 * order of the sold items: one builds a receipt section with a line per item, the other a short
 * sentence that names each pair of pet and tutor once. Either gives an empty string when there is
 * nothing to tell.
 */
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { div, section, text, titled } from '../../../../main/printing/receipt/elements'
import { classes } from '../../../../main/printing/receipt/markup'

type Served = { pet: string | null; tutor: string | null; professional: string | null; credits: number }

/**
 * Left joins keep the row when a pet, tutor or professional is not set; that name is then null and
 * is left out of the text.
 */
const servedOf = (saleId: number) =>
  statement<Served>(
    state.db,
    `SELECT p.name AS pet, c.name AS tutor, u.name AS professional, l.credits_used AS credits
     FROM petshop_sale_item_links l LEFT JOIN customer_pets p ON p.id = l.pet_id
       LEFT JOIN customers c ON c.id = l.customer_id LEFT JOIN users u ON u.id = l.professional_id
     WHERE l.sale_id = ? ORDER BY l.sale_item_id`,
  ).all(saleId)

/** Who was served, by whom, and what a plan paid. */
export function receiptSection(saleId: number, paper: 'receipt' | 'a4'): string {
  const lines = servedOf(saleId)
    .map(({ pet, tutor, professional, credits }) =>
      [
        pet && `Pet: ${pet}`,
        tutor && `Tutor: ${tutor}`,
        professional && `Profissional: ${professional}`,
        credits > 0 && `${credits} crédito(s)`,
      ]
        .filter(Boolean)
        .join(' • '),
    )
    .filter(Boolean)
  if (!lines.length) return ''
  return section(
    `${classes.section} petshop-receipt${paper === 'a4' ? ' box' : ''}`,
    titled('ATENDIMENTO PET', 'Pet Shop'),
    div(classes.customerCard, ...lines.map(line => div(classes.customerDocument, text(line)))),
  )
}

/** For which pets and tutors a sale is, as its fiscal document tells it. */
export function fiscalText(saleId: number): string {
  // Two baths for Rex and one for Luna give “Rex / Ana; Luna / Ana”, as the set drops the repeated
  // pair.
  const pairs = servedOf(saleId).map(({ pet, tutor }) => [pet, tutor].filter(Boolean).join(' / '))
  const told = [...new Set(pairs)].filter(Boolean)
  return told.length ? `Atendimento Pet Shop: ${told.join('; ')}`.slice(0, 500) : ''
}
