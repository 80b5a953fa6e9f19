/*
 * Offers the assistant to the screens as three channels, all behind a PIN login. Asking is left to
 * askAssistant, while status and reset work from the current scope.
 */
import type { Fields } from '../../common/fields'
import { byOperator } from '../access/guards'
import { serverRequest } from '../server/request'
import { askAssistant } from './ask'
import { forgetConversation } from './conversations'
import { assertScope, currentScope, scopeKey } from './scope'

async function status(): Promise<{ enabled: boolean }> {
  const scope = currentScope()
  const answer = await serverRequest('/api/assistant469.php', { timeout: 10_000, retries: 0, cacheTtl: 60_000 })
  assertScope(scope)
  // Both flags must be exactly true; a missing one counts as off.
  return { enabled: answer.enabled === true && answer.configured === true }
}

function reset({ conversationId }: Fields): { ok: true } {
  // A conversation of another scope is left alone, and the reply is ok all the same.
  forgetConversation(conversationId, scopeKey(currentScope()))
  return { ok: true }
}

export const assistantChannels = byOperator(
  { 'assistant469:status': status, 'assistant469:ask': askAssistant, 'assistant469:reset': reset },
  'Entre com seu PIN para usar o assistente.',
)
