/*
 * Gathers what work with the shared image library needs around its cloud calls: who asks, how a
 * request is sent, and how a failed one is told. The user is built only with a stored cloud token,
 * and carries the tenant context that later steps can check again after waiting.
 */
import { isRecord, recordOf } from '../../../common/json'
import type { DeviceRoleState } from '../../../common/people/device-role'
import type { OperatorView } from '../../../common/people/operator'
import { deviceRoleState } from '../../computer/role'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CloudRecord, type CloudRequest, serverRequest } from '../../server/request'

/** Who works with the shared library, from which computer and for which company. */
export type LibraryUser = { operator: OperatorView; deviceRole: DeviceRoleState; context: TenantRequestContext }

export function libraryUser(): LibraryUser {
  if (!getSetting('auth_token'))
    throw new Error('Entre na conta Cloud da empresa antes de usar a Biblioteca Compartilhada de Imagens.')
  return { operator: state.currentOperator!, deviceRole: deviceRoleState(), context: tenantRequestContext() }
}

/**
 * A caller may set its own cacheTtl, but retries and priority come after the spread and can't be
 * overridden.
 */
export const libraryRequest = (path: string, options: CloudRequest): Promise<CloudRecord> =>
  serverRequest(path, { cacheTtl: 0, ...options, retries: 0, priority: 'interactive' })

/** A refusal of the cloud as a record: its screen shows the plan or the limit that it names. */
export type CloudFailure = CloudRecord & {
  ok: false
  status: number
  access: CloudRecord | null
  offline: boolean
  error: string
}

export function cloudFailure(error: unknown, fallback: string): CloudFailure {
  const { status, body } = recordOf(error)
  const answer = recordOf(body)
  // An error without a usable status gets 0 and so counts as offline, as 503 does; 403 doesn't.
  const code = Math.max(0, Number(status || answer.status) || 0)
  // The cloud's answer is spread first, so that its own fields can't replace the ones set here.
  return {
    ...answer,
    ok: false,
    status: code,
    access: isRecord(answer.access) ? answer.access : null,
    offline: code === 0 || code >= 500,
    error: String(answer.error || answer.message || messageOf(error) || fallback),
  }
}
