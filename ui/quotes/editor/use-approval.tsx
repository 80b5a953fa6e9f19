import { useState } from 'react'
import { currency, toCents } from '../../../common/money'
import { discountOnPart } from '../../../common/selling/quote-line'
import { rendererApi } from '../../shell/client'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { isAdministrator } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { quoteSums } from './sums'
import type { Editing, QuoteEditing } from './use-editing'

type Asked = { amount: number; answer(allowed: boolean): void }

/** The discount that somebody else has to allow; 0 while it is no more than what was granted in the quote before. */
export function discountToApprove({ loaded, draft }: Pick<Editing, 'loaded' | 'draft'>): number {
  const [before, now] = [quoteSums(loaded), quoteSums(draft)]
  const [listed, sold] = [before.subtotal - before.itemDiscount, now.subtotal - now.itemDiscount]
  const granted = loaded.id ? discountOnPart(before.globalDiscount, listed, sold) : 0
  return toCents(now.globalDiscount) > toCents(granted) ? now.globalDiscount : 0
}

/** Whoever may not grant a discount at the till may not write one into a quote either: the owner's PIN allows it. */
export function useApproval({ current, allow }: QuoteEditing) {
  const { operator } = useShell('operator')
  const [asked, ask] = useState<Asked>()

  /** Whether the quote may be saved as it is. Once allowed, a save that failed for another reason asks nobody again. */
  async function permit(): Promise<boolean> {
    const editing = current()
    // The sale's own rules hold for a quote that became one.
    if (!editing || editing.draft.saleId || isAdministrator(operator)) return true
    const amount = discountToApprove(editing)
    if (!amount || editing.permission.manualDiscount === amount) return true
    return new Promise(answer => ask({ amount, answer }))
  }

  function end(allowed: boolean) {
    asked?.answer(allowed)
    ask(undefined)
  }

  const dialog = asked && (
    <PinAuthorizationDialog
      title="Autorizar desconto"
      description={`Permite o desconto de ${currency(asked.amount)} somente neste orçamento.`}
      reasonLabel="Motivo (opcional)"
      onClose={() => end(false)}
      onConfirm={async ({ pin, reason }) => {
        const { amount } = asked
        const message = `Desconto de ${currency(amount)} em orçamento`
        const { token } = await rendererApi.invoke('sales:authorize-discount', { pin, reason, amount, message })
        allow({ manualDiscount: amount, discountAuthorizationToken: token })
        end(true)
      }}
    />
  )
  return { permit, dialog }
}

export type Approval = ReturnType<typeof useApproval>
