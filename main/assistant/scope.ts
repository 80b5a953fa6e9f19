import { Failure } from '../frame/failure'
import { state } from '../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../frame/tenant-context'

/** Who asks, and in which company. Another one never reads the answer. */
export type AssistantScope = {
  tenant: string
  operatorId: number
  role: string
  permissions: readonly string[]
  context: TenantRequestContext
}

export function currentScope(): AssistantScope {
  const operator = state.currentOperator
  if (!operator) throw new Error('Entre com seu PIN para usar o assistente.')
  const context = tenantRequestContext()
  return {
    tenant: context.tenantId,
    operatorId: operator.id,
    role: operator.role,
    permissions: operator.permissions,
    context,
  }
}

export const scopeKey = (scope: AssistantScope): string => JSON.stringify(scope)

const changed = () => new Failure('ASSISTANT_SCOPE_CHANGED', 'A conta ou o operador mudou. Inicie uma nova conversa.')

/** Before and after everything that waits: somebody may have logged out while the assistant was thinking. */
export function assertScope(scope: AssistantScope): void {
  assertTenantRequestContext(scope.context)
  if (!state.currentOperator || scopeKey(currentScope()) !== scopeKey(scope)) throw changed()
}
