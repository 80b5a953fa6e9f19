import { useRef, useState } from 'react'
import { currency, toCents } from '../../../common/money'
import { discountOnPart } from '../../../common/selling/quote-line'
import { rendererApi } from '../../shell/client'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { isAdministrator } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { quoteSums } from './sums'
import type { Editing, Permission } from './use-editing'

type Asked = { amount: number; answer(permission: Permission | undefined): void }

/** The discount that somebody else has to allow; 0 while it is no more than what was granted in the quote before. */
export function discountToApprove({ loaded, draft }: Pick<Editing, 'loaded' | 'draft'>): number {
  const [before, now] = [quoteSums(loaded), quoteSums(draft)]
  const [listed, sold] = [before.subtotal - before.itemDiscount, now.subtotal - now.itemDiscount]
  const granted = loaded.id ? discountOnPart(before.globalDiscount, listed, sold) : 0
  return toCents(now.globalDiscount) > toCents(granted) ? now.globalDiscount : 0
}

/** Whoever may not grant a discount at the till may not write one into a quote either: the owner's PIN allows it. */
export function useApproval() {
  const { operator } = useShell('operator')
  const [asked, ask] = useState<Asked>()

  /** Holds until a quote was saved with it: a save that failed for another reason asks nobody again. */
  const given = useRef<Permission>({})

  /** What the save takes along; nothing when the discount was not allowed after all. */
  async function permit(editing: Editing | undefined): Promise<Permission | undefined> {
    // The sale's own rules hold for a quote that became one.
    const amount = !editing || editing.draft.saleId || isAdministrator(operator) ? 0 : discountToApprove(editing)
    if (!amount) return {}
    if (given.current.manualDiscount === amount) return given.current
    return new Promise(answer => ask({ amount, answer }))
  }

  function end(permission?: Permission) {
    asked?.answer(permission)
    ask(undefined)
  }

  const dialog = asked && (
    <PinAuthorizationDialog
      title="Autorizar desconto"
      description={`Permite o desconto de ${currency(asked.amount)} somente neste orçamento.`}
      reasonLabel="Motivo (opcional)"
      onClose={() => end()}
      onConfirm={async ({ pin, reason }) => {
        const { amount } = asked
        const message = `Desconto de ${currency(amount)} em orçamento`
        const { token } = await rendererApi.invoke('sales:authorize-discount', { pin, reason, amount, message })
        given.current = { manualDiscount: amount, discountAuthorizationToken: token }
        end(given.current)
      }}
    />
  )
  const spend = () => {
    given.current = {}
  }
  return { permit, spend, dialog }
}

export type Approval = ReturnType<typeof useApproval>
