import { type Fields, textOf } from '../../../../common/fields'
import { type FiscalPage, fields, validate } from '../../../../common/fiscal/sections'
import type { JsonRecord } from '../../../../common/json'
import { digitsOf } from '../../../../common/text'

/** A file that was chosen, and what opens it: here only until the cloud has confirmed them. */
export const noCertificate = { fileName: '', contentBase64: '', password: '', withoutPassword: false }
export type ChosenCertificate = typeof noCertificate

/** Each note counts them on while the form is open: sent back as they were read, the next note takes a used number. */
const countedElsewhere = ['nfceSeries', 'nfceNumber']

/** Sold goods without a code of their own get these: half a one would refuse every note. */
const wholeCodes = [
  ['defaultNcm', 'NCM', 8],
  ['defaultCest', 'CEST', 7],
] as const

function refuseHalfCodes(typed: Fields, page: FiscalPage): void {
  for (const [name, label, digits] of wholeCodes)
    if (fields[page].includes(name) && ![0, digits].includes(digitsOf(typed[name]).length))
      throw new Error(`O ${label} padrão precisa ter ${digits} dígitos. Complete o código ou deixe o campo vazio.`)
}

/** What a save of this page sends, or why it cannot be saved. */
export function pageToSend(config: Fields, typed: Fields, file: ChosenCertificate, page: FiscalPage): JsonRecord {
  refuseHalfCodes(typed, page)
  const sent = validate(
    {
      ...config,
      certificateBase64: file.contentBase64,
      certificateFileName: file.fileName,
      certificatePassword: file.password,
      allowEmptyCertificatePassword: file.withoutPassword,
    },
    page,
  )
  return Object.fromEntries(
    Object.entries(sent).filter(([name]) => !countedElsewhere.includes(name) || textOf(typed[name])),
  )
}
