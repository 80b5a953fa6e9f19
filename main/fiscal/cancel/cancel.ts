/*
 * Cancels a note by its access key: finds the key, asks the server, writes the confirmed result
 * locally and then tells screens and the sync. All of it runs under the global fiscal lock, one
 * request at a time. The company that was active at the call is remembered and compared again
 * after every wait, so that an answer for one company is not written into another's data.
 */
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import { accessKeyOf } from '../../../common/fiscal/readers'
import { scheduleOperationalSync } from '../../changes/schedule'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../../server/request'
import { askForDocument, documentIn } from '../documents/cloud-document'
import { withFiscalGlobalLock } from '../locks'
import { withoutSecrets } from '../setup/without-secrets'
import { announceFiscalCancellation492 } from './announce'
import { applyConfirmed, cancellationMessage, type FiscalCancellationApplied } from './confirmed'

/**
 * localId is not read here, but travels to the server with the rest of the request.
 */
type Asked = { accessKey?: unknown; documentId?: unknown; localId?: unknown; reason?: unknown }

/** The tax office takes no longer one. */
const longestReason = 255

/** Cancels one note at the tax office. Its sale, with stock and payments, stays as it is. */
export async function cancelFiscalDocument(
  asked: Asked = {},
): Promise<CloudRecord & { local: FiscalCancellationApplied }> {
  // Checked before the lock, so a reason that is too long fails without waiting. The default
  // covers undefined, and the question marks cover null.
  if (textOf(asked?.reason).length > longestReason)
    throw new Error(`A justificativa do cancelamento pode ter até ${longestReason} caracteres. Resuma o motivo.`)
  // Must be taken before the lock: taken inside, it would describe whichever company is active
  // when the turn comes.
  const context = tenantRequestContext()
  return withFiscalGlobalLock(async () => {
    // Its turn may come after a change of company.
    assertTenantRequestContext(context)
    const accessKey = await keyOf(asked ?? {}, context)
    // The bare key comes last and so replaces the one that was typed, blanks and all.
    const answer = await askToCancel({ ...asked, accessKey }, context)
    assertTenantRequestContext(context)
    // Throws unless the answer confirms the cancellation, so nothing below is announced or synced
    // for a note that still stands.
    const local = applyConfirmed(state.db, { accessKey, reason: asked.reason }, answer, now())
    announceFiscalCancellation492(local)
    scheduleOperationalSync('do cancelamento fiscal')
    return withoutSecrets({ ...answer, local })
  })
}

async function keyOf({ accessKey, documentId }: Asked, context: TenantRequestContext): Promise<string> {
  const given = bareAccessKey(accessKey)
  // A given key wins; the cloud is asked for one only when there is none and documentId is a
  // number other than 0.
  const key =
    given || !numberOf(documentId) ? given : bareAccessKey(accessKeyOf(documentIn(await askForDocument(documentId))))
  assertTenantRequestContext(context)
  if (!isAccessKey(key))
    throw new Error('Não foi possível confirmar a chave da nota. Atualize o Fiscal antes de cancelar.')
  return key
}

function askToCancel(body: Fields, context: TenantRequestContext): Promise<CloudRecord> {
  return serverRequest('/api/fiscal/cancel', { method: 'POST', body, timeout: 90_000 }).catch(error => {
    // After a change of company that error comes first, instead of advice about a note of the
    // former one.
    assertTenantRequestContext(context)
    throw new Error(cancellationMessage(error))
  })
}
