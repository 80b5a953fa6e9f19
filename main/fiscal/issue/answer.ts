import { type Fields, textOf } from '../../../common/fields'
import { firstFilled } from '../../../common/fiscal/credentials'
import { firstPresent } from '../../../common/fiscal/mode'
import { digitsOf } from '../../../common/text'
import { FISCAL_AUTHORIZED_STATUSES, type FiscalDocumentType } from './documents'

/* What the emitter answered. Only the tax office's own marks prove a document; a friendly word proves nothing. */

const acceptedWords = new Set([...FISCAL_AUTHORIZED_STATUSES, 'aprovada', 'aprovado'])

const statusOf = (answer: Fields) => firstFilled(answer, 'status', 'situation').toLowerCase()
/** Half a key names no document. */
const keyOf = (answer: Fields) => {
  const key = firstFilled(answer, 'accessKey', 'access_key', 'chave')
  return /^\d{44}$/.test(key) ? key : ''
}
const protocolOf = (answer: Fields) => firstFilled(answer, 'protocol', 'protocolo')

export function authorized(answer: Fields | null | undefined, type: string, environment: string): boolean {
  const model = ({ nfce: '65', nfe: '55' } as Record<string, string>)[type]
  if (!answer || answer.ok === false || !model) return false
  const status = statusOf(answer)
  const key = keyOf(answer)
  const statedModel = textOf(answer.model)
  const cStat = textOf(firstPresent(answer, 'cStat', 'cstat'))
  const statedEnvironment = textOf(answer.environment).toLowerCase()
  return (
    (!status || acceptedWords.has(status)) &&
    key !== '' &&
    /^(\d{15}|\d{17})$/.test(protocolOf(answer)) &&
    key.slice(20, 22) === model &&
    (!statedModel || digitsOf(statedModel) === model) &&
    (!cStat || cStat === '100' || cStat === '150') &&
    (!statedEnvironment || statedEnvironment === environment)
  )
}

export type IssueAnswer = {
  status: string
  /** Why there is no document; empty when there is one. */
  reason: string
  number: string
  series: string
  accessKey: string
  protocol: string
  xml: string
  authorizedAt: string
}

const waiting = ['submitting', 'retrying', 'pending_confirmation']
/** The document may exist: nobody may issue another one before that is known. */
export const awaitsConfirmation = (status: string): boolean => waiting.includes(status)

/** An answer as it is kept. A claimed authorization without its proof waits for its confirmation. */
export function readIssueAnswer(answer: Fields, type: FiscalDocumentType, environment: string): IssueAnswer {
  const proven = authorized(answer, type, environment)
  const stated = statusOf(answer)
  const claimed = !proven && acceptedWords.has(stated)
  const status = proven ? 'authorized' : claimed ? 'pending_confirmation' : stated || 'rejected'
  return {
    status,
    reason: proven ? '' : claimed ? unproven : refusalOf(answer, status),
    number: firstFilled(answer, 'number', 'numero'),
    series: firstFilled(answer, 'series', 'serie'),
    accessKey: keyOf(answer),
    protocol: protocolOf(answer),
    xml: firstFilled(answer, 'xml', 'xmlContent'),
    authorizedAt: firstFilled(answer, 'authorizedAt', 'authorized_at'),
  }
}

const unproven =
  'O emissor informou autorização, mas chave, protocolo, modelo ou ambiente não conferem. Consulte esta nota antes de tentar nova emissão.'

const refusalOf = (answer: Fields, status: string) =>
  firstFilled(answer, 'error', 'message', 'reason', 'motivo', 'xMotivo') ||
  (awaitsConfirmation(status) ? 'Aguardando confirmação fiscal.' : 'A SEFAZ não autorizou o documento fiscal.')
