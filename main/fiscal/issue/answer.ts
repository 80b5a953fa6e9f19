/*
 * Turns the emitter's answer into the record that is kept. The answer is first weighed as a proof,
 * and that result, together with the stated status, chooses both the status and the reason. Fields
 * are read under several names, English and Portuguese.
 */
import { type Fields, textOf } from '../../../common/fields'
import { isAccessKey } from '../../../common/fiscal/access-key'
import { firstFilled } from '../../../common/fiscal/credentials'
import type { FiscalDocumentType } from '../../../common/fiscal/document-type'
import { firstPresent } from '../../../common/fiscal/mode'
import { type NoteStanding, noteStanding } from '../../../common/fiscal/standing'
import { digitsOf } from '../../../common/text'

/* What the emitter answered. Only the tax office's own marks prove a document; a friendly word proves nothing. */

const statusOf = (answer: Fields) => firstFilled(answer, 'status', 'situation').toLowerCase()
/** Half a key names no document. */
const keyOf = (answer: Fields) => {
  const key = firstFilled(answer, 'accessKey', 'access_key', 'chave')
  return isAccessKey(key) ? key : ''
}
const protocolOf = (answer: Fields) => firstFilled(answer, 'protocol', 'protocolo')

/**
 * Key and protocol must be present. Status, model, cStat and environment may be missing, but must
 * agree when given; a missing ok passes, too. A type other than nfce or nfe is never authorized.
 */
export function authorized(answer: Fields | null | undefined, type: string, environment: string): boolean {
  const model = ({ nfce: '65', nfe: '55' } as Record<string, string>)[type]
  if (!answer || answer.ok === false || !model) return false
  const status = statusOf(answer)
  const key = keyOf(answer)
  const statedModel = textOf(answer.model)
  const cStat = textOf(firstPresent(answer, 'cStat', 'cstat'))
  const statedEnvironment = textOf(answer.environment).toLowerCase()
  return (
    (!status || noteStanding(status) === 'authorized') &&
    key !== '' &&
    /^(\d{15}|\d{17})$/.test(protocolOf(answer)) &&
    key.slice(20, 22) === model &&
    (!statedModel || digitsOf(statedModel) === model) &&
    (!cStat || cStat === '100' || cStat === '150') &&
    (!statedEnvironment || statedEnvironment === environment)
  )
}

/**
 * The status is the emitter's own word in lower case unless a proof or an unproven claim replaces
 * it, so readers have to put it through noteStanding.
 */
export type IssueAnswer = {
  status: string
  /** Why there is no document; empty when there is one. */
  reason: string
  number: string
  series: string
  /**
   * Empty when the answer's key fails isAccessKey, even if one was sent.
   */
  accessKey: string
  protocol: string
  xml: string
  authorizedAt: string
}

/** An answer as it is kept. A claimed authorization without its proof waits for its confirmation. */
export function readIssueAnswer(answer: Fields, type: FiscalDocumentType, environment: string): IssueAnswer {
  const proven = authorized(answer, type, environment)
  const stated = statusOf(answer)
  const claimed = !proven && noteStanding(stated) === 'authorized'
  // With a wrong protocol, "Autorizada" becomes pending_confirmation; "denegada" stays as it is;
  // an answer without status or proof becomes rejected.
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

const undecided = 'Aguardando confirmação fiscal.'
/**
 * Typed by NoteStanding, so a new standing does not compile until it has a text here.
 */
const reasons: Record<NoteStanding, string> = {
  authorized: '',
  cancelled: 'A nota desta venda foi cancelada na SEFAZ.',
  refused: 'A SEFAZ não autorizou o documento fiscal.',
  maybe: undecided,
  waiting: undecided,
}

/**
 * The emitter's own words come first. Without them "submitting" yields the waiting text.
 */
const refusalOf = (answer: Fields, status: string) =>
  firstFilled(answer, 'error', 'message', 'reason', 'motivo', 'xMotivo') || reasons[noteStanding(status)]
