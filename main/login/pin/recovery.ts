import { hostname } from 'node:os'
import { pinRecoveryRefusal } from '../../../common/people/device-role'
import { digitsOf } from '../../../common/text'
import { ensureUniquePinHash, pinHashOf, validateAdminPin } from '../../access/operators/pin-hash'
import { closeOperatorSessions, leaveTill } from '../../access/till/sessions'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { deviceRoleState } from '../../computer/role'
import { audit } from '../../frame/audit'
import { forgetPinGuesses } from '../../frame/pin-attempts'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { saysSomething } from '../../server/answer'
import { serverRequest } from '../../server/request'
import { firstOwnerAdmin, storePin } from './first-access'

type Recovery = { recoveryCode: string; newPin: string; confirmPin: string }

/** An owner without a PIN gets a new one with a code from the customer area. Only the cloud knows whether it is right. */
export async function recoverAdminPin({ recoveryCode, newPin, confirmPin }: Recovery) {
  // The Host's list would bring the forgotten one back within seconds, and the code is good for one time.
  const refusal = pinRecoveryRefusal(deviceRoleState())
  if (refusal) throw new Error(refusal)
  const pin = validateAdminPin(newPin)
  const code = digitsOf(recoveryCode)
  if (code.length !== 8) throw new Error('Informe o código temporário de 8 dígitos gerado no Portal do Cliente.')
  if (digitsOf(confirmPin) !== pin) throw new Error('Os novos PINs não conferem.')
  if (!getSetting('auth_token'))
    throw new Error('Este computador precisa estar conectado à conta QuorvoOnline para recuperar o PIN.')
  const owner = firstOwnerAdmin()
  if (!owner) throw new Error('Nenhum administrador local foi encontrado.')
  const pinHash = pinHashOf(pin)
  ensureUniquePinHash(pinHash, owner.id)

  const context = tenantRequestContext()
  const answer = await serverRequest('/api/operator-pin/recover', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), recoveryCode: code, newPin: pin },
    // Somebody stands before a locked till; and a code is good for one time.
    priority: 'interactive',
    retries: 0,
  })
  assertTenantRequestContext(context)
  if (!saysSomething(answer)) throw new Error('O Cloud não confirmou o código. Tente novamente.')

  state.db
    .transaction(() => {
      storePin(owner.id, pinHash)
      setSetting('first_admin_pin_pending', '0')
      closeOperatorSessions()
      audit(owner.id, 'operator.pin_recovered', { source: 'portal', device: hostname() })
    })
    .immediate()
  // Who has the code from the customer area is no guesser.
  forgetPinGuesses()
  leaveTill()
  syncLocalDataInBackground()
  return { ok: true as const, message: 'PIN administrativo atualizado com sucesso.' }
}
