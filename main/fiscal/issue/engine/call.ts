import { type Fields, textOf } from '../../../../common/fields'
import { noteStanding } from '../../../../common/fiscal/standing'
import { complaintText } from '../../../../common/fiscal/status'
import { Failure, messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { assertTenantRequestContext, type TenantRequestContext } from '../../../frame/tenant-context'
import { isDenied } from '../../../server/outcome'
import { type CloudRecord, serverRequest } from '../../../server/request'
import { pullGlobalFiscalModeInBackground } from '../../mode/pull'
import {
  isFiscalModeRevisionMismatch,
  isFiscalNumberingConflict,
  isPendingConfirmation,
  isRejectedNote,
} from '../../texts'
import { readIssueAnswer } from '../answer'
import type { FiscalIssueRequest } from '../request/request'
import { noteAnswered, noteAsked, noteRejected, unanswered } from '../unanswered'

type Call = {
  saleId: number
  request: FiscalIssueRequest
  context: TenantRequestContext
  /** Asked again before the note is made: checking it beforehand takes its time. */
  assertStillWanted: () => void
}

/** Has the cloud check and then issue one note. Each is asked once: only the cloud knows whether a lost answer was a yes. */
async function callCloudFiscal({ saleId, request, context, assertStillWanted }: Call): Promise<CloudRecord> {
  const checked = await serverRequest('/api/fiscal/preflight', { method: 'POST', body: request, timeout: 45_000 })
  assertTenantRequestContext(context)
  if (checked.ready === false || checked.ok === false)
    throw new Failure('', `Pré-validação fiscal: ${complaintsOf(checked)}`, { body: checked })
  assertStillWanted()
  const doubted = noteAsked(saleId)
  /** A question that is refused has made no note; of an earlier one only the tax office can tell. */
  const refused = (said: unknown) => {
    if (isRejectedNote(said)) noteRejected(saleId)
    else if (!doubted) noteAnswered(saleId)
  }
  try {
    const answer = await serverRequest('/api/fiscal/issue', { method: 'POST', body: request, timeout: 120_000 })
    assertTenantRequestContext(context)
    const { status, reason } = readIssueAnswer(answer, 'nfce', request.environment)
    if (noteStanding(status) === 'refused') refused(`${status}: ${reason}`)
    return answer
  } catch (error) {
    assertTenantRequestContext(context)
    if (!isDenied(error) || isPendingConfirmation(error))
      throw new Failure(unanswered, messageOf(error), { body: (error as { body?: unknown }).body, cause: error })
    refused(error)
    throw error
  }
}

function complaintsOf(answer: Fields): string {
  const errors = Array.isArray(answer.errors) ? answer.errors.map(complaintText).filter(Boolean) : []
  return (
    errors.join(' • ') ||
    textOf(answer.error) ||
    complaintText(answer.diagnostic) ||
    'A configuração fiscal ainda não está pronta.'
  )
}

/**
 * As above. When the company's mode was changed meanwhile and is the same again, the note is asked for once more. Numbers
 * are the cloud's alone: nothing is ever repeated here for a number that was taken.
 */
export async function callCloudFiscalWithNumberingRecovery(call: Call): Promise<CloudRecord> {
  try {
    return await callCloudFiscal(call).catch(error => {
      if (!isFiscalModeRevisionMismatch(error)) throw error
      return onceMoreInTheNewMode(call, error)
    })
  } catch (error) {
    if (isFiscalNumberingConflict(error))
      appendRuntimeLog(
        `Fiscal nfce: o Cloud encerrou a recuperação protegida de numeração para a venda ${call.saleId}; aguardando reprocessamento explícito somente desta nota.`,
      )
    throw error
  }
}

async function onceMoreInTheNewMode(call: Call, refusal: unknown): Promise<CloudRecord> {
  const { saleId, request, context } = call
  assertTenantRequestContext(context)
  const mode = await pullGlobalFiscalModeInBackground({ priority: 'interactive', cacheTtl: 0 })
  assertTenantRequestContext(context)
  const environment = 'environment' in mode ? textOf(mode.environment).toLowerCase() : ''
  if (!('environment' in mode) || environment !== request.environment) {
    appendRuntimeLog(
      `Fiscal nfce: o Host mudou o ambiente de ${request.environment} para ${environment || 'desconhecido'} durante a venda ${saleId}; a emissão ficou salva para reprocessamento explícito.`,
    )
    throw refusal
  }
  const expectedFiscalModeRevision = Math.max(0, Number(mode.revision) || 0)
  appendRuntimeLog(
    `Fiscal nfce: modo do Host ressincronizado na revisão ${expectedFiscalModeRevision}; repetindo uma única vez a venda ${saleId}.`,
  )
  return callCloudFiscal({
    ...call,
    request: {
      ...request,
      expectedFiscalModeRevision,
      expectedTrainingMode: mode.trainingMode,
      expectedEnvironment: mode.environment,
      fiscalMode: mode.fiscalMode,
    },
  })
}

/** A failure of the emitter as it is kept: its words, and all that came with them. */
export function failureText(error: unknown): { text: string; body: string } {
  const body = (error as { body?: unknown } | null)?.body
  const json = body === undefined || body === null ? '' : JSON.stringify(body)
  return { text: [messageOf(error), json].filter(Boolean).join(' | '), body: json || '{}' }
}
