import { documentText } from '../../../common/documents'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import { moneyText } from '../../shell/kit/fields/money-text'

export const priceTables = [
  ['retail', 'Varejo'],
  ['wholesale', 'Atacado'],
  ['special', 'Especial / negociada'],
] as const

const joined = (texts: readonly unknown[], mark = ' • ') =>
  texts
    .map(text => text && textOf(text))
    .filter(Boolean)
    .join(mark)

export const contactLine = ({ name, whatsapp, document, email }: Fields): string =>
  joined([name, phoneText(whatsapp), documentText(document), email])

const streetLine = ({ address, number, complement }: Fields): string => joined([address, number, complement], ', ')

const cityLine = ({ neighborhood, city, state }: Fields): string => joined([neighborhood, joined([city, state], '/')])

const postcodeLine = ({ zip_code }: Fields): string =>
  joined([zip_code && `CEP ${textOf(zip_code).replace(/^(\d{5})(\d{3})$/, '$1-$2')}`])

/** As on an envelope. */
export const addressLines = (customer: Fields): string[] =>
  [streetLine(customer), cityLine(customer), postcodeLine(customer)].filter(Boolean)

export const creditLine = (customer: Fields): string => {
  const [limit, credit] = [numberOf(customer.credit_limit), numberOf(customer.store_credit_balance)]
  const table = priceTables.find(([code]) => code !== 'retail' && code === customer.price_table)
  // A line: the first words of a long note.
  const notes = textOf(customer.notes).slice(0, 200)
  return joined([
    limit > 0 && `Limite ${moneyText(limit)}`,
    credit > 0 && `Crédito ${moneyText(credit)}`,
    table?.[1],
    customer.tags,
    notes,
  ])
}
