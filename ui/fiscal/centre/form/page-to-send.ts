import { type Fields, textOf } from '../../../../common/fields'
import { type FiscalPage, validate } from '../../../../common/fiscal/sections'
import type { JsonRecord } from '../../../../common/json'

/** A file that was chosen, and what opens it: here only until the cloud has confirmed them. */
export const noCertificate = { fileName: '', contentBase64: '', password: '', withoutPassword: false }
export type ChosenCertificate = typeof noCertificate

/** Each note counts them on while the form is open: sent back as they were read, the next note takes a used number. */
const countedElsewhere = ['nfceSeries', 'nfceNumber']

/** What a save of this page sends, or why it cannot be saved. */
export function pageToSend(config: Fields, typed: Fields, file: ChosenCertificate, page: FiscalPage): JsonRecord {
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
