import { useRef, useState } from 'react'
import { numberOf, textOf } from '../../../common/fields'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { newLocalId } from '../../returns/local-id'
import { rendererApi } from '../../shell/client'
import { askedField, errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { formatQuantity3 } from '../../shell/words/formats'

export type Returnable = CustomerDetail['returnables'][number]

/** How many come back: as typed, or all of them. What has no product any more is closed whole. */
export const quantityBack = ({ product_unavailable, quantity_remaining }: Returnable, typed?: number): number =>
  numberOf(product_unavailable ? quantity_remaining : (typed ?? quantity_remaining))

/** Takes containers back with one press, from what is still owed. */
export function useQuickReturn(refresh: () => Promise<unknown>) {
  const [typed, setTyped] = useState<{ readonly [id: number]: number }>({})
  const { busy, run } = useRun()
  /** Pressed again after a lost answer, it is still the same return. */
  const requests = useRef(new Map<string, string>())
  /** The operator may not take it back alone: somebody's PIN allows it. */
  const [refused, refuse] = useState<{ of: Returnable; message: string }>()

  const quantityOf = (returnable: Returnable): number => quantityBack(returnable, typed[returnable.id])

  function giveBack(returnable: Returnable) {
    const quantity = quantityOf(returnable)
    if (quantity <= 0 || quantity > numberOf(returnable.quantity_remaining) + 0.000001)
      return notify('Informe uma quantidade dentro do saldo pendente.', 'error')
    const request = `${returnable.id} ${quantity}`
    const localUuid = requests.current.get(request) ?? newLocalId()
    requests.current.set(request, localUuid)
    run(String(returnable.id), () =>
      register(returnable, quantity, localUuid).catch(failure => {
        if (!askedField(failure)) throw failure
        refuse({ of: returnable, message: errorMessage(failure) })
      }),
    )
  }

  async function register(returnable: Returnable, quantity: number, localUuid: string, pin = '') {
    const { orphanClosed } = await rendererApi.invoke('returns:quick-return', {
      returnableId: returnable.id,
      quantity,
      localUuid,
      pin,
    })
    requests.current.delete(`${returnable.id} ${quantity}`)
    notify(
      orphanClosed
        ? 'Pendência do produto excluído removida, sem movimentar estoque ou pagamento.'
        : `${formatQuantity3(quantity)} ${textOf(returnable.unit) || 'UN'} devolvido(s) e somado(s) ao estoque.`,
    )
    setTyped(({ [returnable.id]: _done, ...others }) => others)
    refuse(undefined)
    // The containers are back, whatever becomes of this: told as a failure of its own, nobody books them twice.
    await refresh().catch(failure =>
      notify(`A devolução foi registrada. A ficha não foi atualizada: ${errorMessage(failure)}`, 'warning', 9000),
    )
  }

  /** With the PIN of somebody who may. A wrong one fails, to be typed anew. */
  async function allow(pin: string) {
    const { of } = refused!
    const quantity = quantityOf(of)
    await register(of, quantity, requests.current.get(`${of.id} ${quantity}`)!, pin)
  }

  return {
    /** Id of the one that is being registered. */
    registering: busy,
    quantityOf,
    type: (id: number, quantity: number) => setTyped(known => ({ ...known, [id]: quantity })),
    giveBack,
    refused,
    leave: () => refuse(undefined),
    allow,
  }
}
