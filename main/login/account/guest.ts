import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { startBackgroundSyncController } from '../../sync/cycle/background'
import { synchronizeEverything } from '../../sync/cycle/everything'
import { registerCurrentAccountDevice } from '../../sync/device/registration'
import { syncAccountOperators } from '../../sync/people/operators'
import { later } from './switch'

/**
 * Signs in to the open company for somebody who only visits it. This computer gets its part there before anything is
 * exchanged: an empty file would else be uploaded as the company's own.
 */
export async function joinAsGuest(token: string): Promise<void> {
  const { role } = (await registerCurrentAccountDevice({ token })).deviceRole
  if (role !== 'host' && role !== 'terminal')
    throw new Error('O Cloud não informou a função deste computador nessa empresa. Nenhum dado foi enviado.')
  setSetting('auth_token', token)
  if (role === 'terminal') await receivePeople()
  startBackgroundSyncController()
  later(300, 'Sincronização do acesso técnico', synchronizeEverything)
}

/** They may still be on their way from the Host; a guest needs none of them to look around. */
async function receivePeople(): Promise<void> {
  const context = tenantRequestContext()
  const { error } = await syncAccountOperators({ required: true }).catch(failure => ({ error: messageOf(failure) }))
  assertTenantRequestContext(context)
  if (error) appendRuntimeLog(`Acesso técnico sem a lista de funcionários: ${error}`)
  setSetting('first_admin_pin_pending', '0')
}
