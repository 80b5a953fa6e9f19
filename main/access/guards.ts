import type { OperatorView } from '../../common/people/operator'
import { assertHostMasterWrite, deviceRoleState } from '../computer/role'
import { state } from '../frame/state'
import { requireRightOrApproval } from './approvals'
import { assertCurrentOperatorOwnerAdmin, requirePermission } from './rights'

type Handler = (payload: never) => unknown

/*
 * What a channel asks before its handler runs, named beside the channel: who may, and on which computer. Work of the
 * program's own, which no page asked for, calls the handler itself.
 *
 *   'categories:save': byRight('products', onHost('As categorias', saveCategory)),
 */

/** Who: the holders of a right, owner and administrators among them. */
export const byRight = <H extends Handler>(right: string, handler: H, refusal?: string): H =>
  before(() => requirePermission(right, refusal), handler)

/** Who: the holders of a right, and for a single request whoever one of them has just approved with a PIN. */
export const byRightOrApproval = <H extends Handler>(right: string, handler: H, refusal?: string): H =>
  before(() => requireRightOrApproval(right, refusal), handler)

/** Who: the owner and administrators. The action completes the sentence: "excluir funcionários". */
export const byOwner = <H extends Handler>(action: string, handler: H): H =>
  before(() => assertCurrentOperatorOwnerAdmin(action), handler)

/** Who: those whom a rule of the roles lets, where no single right says it. */
export const byRule = <H extends Handler>(
  allows: (operator: OperatorView | null) => boolean,
  refusal: string,
  handler: H,
): H =>
  before(() => {
    if (!allows(state.currentOperator)) throw new Error(refusal)
  }, handler)

/** Which computer: the one that owns the company's master data. The label begins the sentence: "Os fornecedores". */
export const onHost = <H extends Handler>(label: string, handler: H): H =>
  before(() => assertHostMasterWrite(label), handler)

/** Who and which computer: the company's master data is changed by the owner and administrators, at the Host. */
export const byOwnerOnHost = <H extends Handler>(label: string, handler: H): H =>
  byOwner(`alterar ${label.toLowerCase()}`, onHost(label, handler))

/** Which computer: the Host, for what it does with the company's other registers. */
export const fromHost = <H extends Handler>(refusal: string, handler: H): H =>
  before(() => {
    if (!deviceRoleState().isHost) throw new Error(refusal)
  }, handler)

function before<H extends Handler>(check: () => unknown, handler: H): H {
  const guarded = (payload: never) => {
    check()
    return handler(payload)
  }
  return guarded as H
}
