import { type Fields, idOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import type { OperatorView } from '../../common/people/operator'
import { assertHostMasterWrite, deviceRoleState } from '../computer/role'
import type { Table } from '../database/schema/table'
import { statement } from '../database/statements'
import type { Handler, Offered } from '../frame/registration'
import { state } from '../frame/state'
import { requireRightOrApproval } from './approvals'
import { assertCurrentOperatorOwnerAdmin, requirePermission } from './rights'

/*
 * What a channel asks before its handler runs, named beside the channel: who may, and on which computer. The page is
 * offered no channel that does not say who. A rule is for one channel, or for all of a group that name none themselves:
 *
 *   export const categoryChannels = byOperator({
 *     'categories:list': listCategories,
 *     'categories:save': byRight('products', onHost('As categorias', saveCategory)),
 *   })
 *
 * Work of the program's own, which no page asked for, calls the handler itself.
 */

type Channels = Handler | Readonly<Record<string, Handler>>

/** The same handler, or the same group, with a rule beside each name. */
export type Ruled<C> = C extends Handler ? C & Offered : { readonly [Name in keyof C]: C[Name] & Offered }

/** Who: anybody, while nobody is logged in too. For what leads to a PIN, and nothing else. */
export const byAnybody = <C extends Channels>(channels: C): Ruled<C> => ruled(channels, () => {}, 'nobody')

/** Who: whoever is logged in. */
export const byOperator = <C extends Channels>(
  channels: C,
  refusal = 'Entre com o seu PIN para continuar.',
): Ruled<C> => byRule(operator => operator !== null, refusal, channels)

/**
 * Who: the holders of the right that the channel's own name asks for. Money has such names, and whoever adds one cannot
 * forget its right (main/frame/channel-rights.ts).
 */
export const byItsName = byOperator

/** Who: the holders of a right, owner and administrators among them. */
export const byRight = <C extends Channels>(right: string, channels: C, refusal?: string): Ruled<C> =>
  ruled(channels, () => requirePermission(right, refusal))

/** Who: the holders of a right, and for a single request whoever one of them has just approved with a PIN. */
export const byRightOrApproval = <C extends Channels>(right: string, channels: C, refusal?: string): Ruled<C> =>
  ruled(channels, () => requireRightOrApproval(right, refusal))

/** Who: the owner and administrators. The action completes the sentence: "excluir funcionários". */
export const byOwner = <C extends Channels>(action: string, channels: C): Ruled<C> =>
  ruled(channels, () => assertCurrentOperatorOwnerAdmin(action))

/** Who: those whom a rule of the roles lets, where no single right says it. */
export const byRule = <C extends Channels>(
  allows: (operator: OperatorView | null) => boolean,
  refusal: string,
  channels: C,
): Ruled<C> =>
  ruled(channels, () => {
    if (!allows(state.currentOperator)) throw new Error(refusal)
  })

/** Which computer: the one that owns the company's master data. The label begins the sentence: "Os fornecedores". */
export const onHost = <H extends Handler>(label: string, handler: H): H =>
  before(() => assertHostMasterWrite(label), handler)

/** Who and which computer: the company's master data is changed by the owner and administrators, at the Host. */
export const byOwnerOnHost = <H extends Handler>(label: string, handler: H): Ruled<H> =>
  byOwner(`alterar ${label.toLowerCase()}`, onHost(label, handler))

/**
 * The same for records that lie on one computer alone. When another one becomes the Host, the former one still has what no
 * other computer knows, and brings it to its end.
 */
export const byOwnerWhereItIs = <H extends Handler>(label: string, { name }: Table, handler: H): Ruled<H> =>
  byOwner(
    `alterar ${label.toLowerCase()}`,
    before(asked => {
      const known = statement(state.db, `SELECT 1 FROM ${name} WHERE id = ?`).get(idOf(asked.id))
      if (!known) assertHostMasterWrite(label)
    }, handler),
  )

/** Which computer: the Host, for what it does with the company's other registers. */
export const fromHost = <H extends Handler>(refusal: string, handler: H): H =>
  before(() => {
    if (!deviceRoleState().isHost) throw new Error(refusal)
  }, handler)

function ruled<C extends Channels>(channels: C, check: () => unknown, needs: Offered['needs'] = 'operator'): Ruled<C> {
  const one = (handler: Handler) => Object.assign(before(check, handler), { needs })
  const all = () =>
    Object.entries(channels).map(([name, handler]) => [name, 'needs' in handler ? handler : one(handler)])
  return (typeof channels === 'function' ? one(channels) : Object.fromEntries(all())) as Ruled<C>
}

function before<H extends Handler>(check: (asked: Fields) => unknown, handler: H): H {
  const guarded = (payload: never) => {
    check(recordOf(payload))
    return handler(payload)
  }
  return Object.assign(guarded, 'needs' in handler && { needs: handler.needs }) as unknown as H
}
