/*
 * Builds the work behind the buttons of a charge. Each builder takes the charge first and returns
 * a function that does nothing until `act` in `useCharges` calls it. That function has three ways
 * to end: a message is told, undefined stays silent, and a thrown error is shown as a failure.
 */
import type { SlipAction } from '../../../main/credit/slips/types'
import { preparedMessage, type Told } from '../../credit/booklet/words'
import { rendererApi } from '../../shell/client'
import { ledgerChanged } from '../ledger/changed'
import { type Charge, kindOf } from './charge'

/** Answers what to say; nothing when somebody changed their mind. */
export type ChargeWork = () => Promise<Told | undefined>

const done = (message: string): Told => ({ message, type: 'success' })
/**
 * Must stand above `slipWords`, which reads its message while the module loads.
 */
const concluded = done('Solicitação concluída.')

const slipWords: Record<SlipAction, string> = {
  open: 'Boleto aberto no navegador.',
  save: 'PDF do boleto salvo.',
  print: concluded.message,
  whatsapp: 'WhatsApp aberto com o link do boleto. Confira a mensagem antes de enviar.',
}

/** The slip as its bank wrote it. */
export const handSlip =
  ({ credit_sale_id: creditSaleId, id: installmentId }: Charge, action: SlipAction): ChargeWork =>
  async () => {
    // A hint from the answer goes before the fixed words for the action.
    const answer = await rendererApi.invoke('credit:boleto:document', { creditSaleId, installmentId, action })
    return answer.ok && done(answer.hint || slipWords[action])
  }

export const openPix =
  ({ id: installmentId }: Charge): ChargeWork =>
  async () => {
    await rendererApi.invoke('finance:charge-open', { installmentId })
    return concluded
  }

/**
 * `name` only serves the message, as in `Pix copiado.`
 */
export const copyText =
  (text: string, name: 'Pix' | 'Código'): ChargeWork =>
  async () => {
    try {
      await rendererApi.invoke('clipboard:write', { text })
    } catch {
      throw new Error('Não foi possível copiar. Selecione o código e copie manualmente.')
    }
    return done(`${name} copiado.`)
  }

/**
 * Also used by the background rounds, so both say the same when no provider is connected.
 */
export const nobodyToAsk = 'Nenhum provedor está conectado: os pagamentos não foram consultados.'

/** Asks about all charges of the debt. */
export const consultCharge =
  ({ credit_sale_id: creditSaleId }: Charge): ChargeWork =>
  async () => {
    const answer = await rendererApi.invoke('credit:booklet:refresh-payments', { creditSaleId, consultOnly: true })
    // Comes before the errors below. If one payment was found and another question failed, the
    // ledger still hears of the payment before the failure is thrown.
    if (answer.paid > 0) ledgerChanged()
    // Tested before `ok`, so that a missing provider gets its own words and not the general ones.
    if (answer.skipped) throw new Error(nobodyToAsk)
    if (!answer.ok)
      throw new Error(answer.errors[0]?.error || 'A consulta não foi concluída. Confira a situação abaixo.')
    return done('Consulta concluída. O status abaixo mostra o resultado.')
  }

/** Makes what is still missing of the debt's charges. */
export const issueCharge = (charge: Charge): ChargeWork => {
  // The provider already tied to the charge goes first; the configured one steps in when that is
  // empty.
  const { credit_sale_id: creditSaleId, booklet_payment_provider, configured_provider } = charge
  return async () => {
    const answer = await rendererApi.invoke('credit:booklet:generate', {
      creditSaleId,
      chargeType: kindOf(charge),
      provider: booklet_payment_provider || configured_provider,
      savePdf: false,
    })
    // The first result that carries a warning explains the failure.
    if (!answer.ok)
      throw new Error(
        answer.results.find(({ warning }) => warning)?.warning ||
          'A consulta não foi concluída. Confira a situação abaixo.',
      )
    return preparedMessage(answer)
  }
}

/** The stubs of a booklet, in place of the bank's own document. */
export const saveBooklet =
  ({ credit_sale_id: creditSaleId }: Charge): ChargeWork =>
  async () => {
    // An answer that is not ok counts as a change of mind here: nothing is told and no error is
    // shown.
    const answer = await rendererApi.invoke('credit:booklet:pdf', { creditSaleId, askPath: true, asBooklet: true })
    return answer.ok ? concluded : undefined
  }

export const printBooklet =
  ({ credit_sale_id: creditSaleId }: Charge): ChargeWork =>
  async () => {
    const answer = await rendererApi.invoke('credit:booklet:print', { creditSaleId, showDialog: true, asBooklet: true })
    return answer.ok ? concluded : undefined
  }
