/*
 * Words what a cancellation brings about: before it, what stands in its way and what goes with it,
 * and afterwards what became of it. A preview tells of a sale stored here; when it is null the
 * sale is another register's, and the money to give back is worked out from its payments instead.
 * All functions are pure and return text, where an empty one means there is nothing to say.
 */
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { giveBackText, moneyBackText } from '../../../../common/selling/money-back'
import type { SaleCancelled } from '../../../../main/sales-history/cancel/cancel'
import type { CancelPreview } from '../../../../main/sales-history/cancel/channels'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'

/**
 * Called just for amounts above zero, by the debt text and the general one alike.
 */
const toGiveBack = (amount: number) =>
  `${currency(amount)} já recebidos serão registrados em Contas a pagar para devolução ao cliente. Os recebimentos ficam no histórico; este botão não devolve dinheiro pelo banco.`

type Elsewhere = Pick<SaleDetailAnswer, 'sale' | 'payments'>

/** That register may refuse, and only says so when it is reached: no money leaves before. */
const onceConfirmed = 'Antes de devolver dinheiro, espere a venda aparecer como cancelada.'

/** Of another register's sale only its payments are known, and not whether that register is still open. */
export function toGiveBackElsewhere({ sale, payments }: Elsewhere): string {
  // Cancelled payments go first, so they neither count as money to return nor, further down, as
  // pending.
  const standing = payments.filter(({ status }) => textOf(status) !== 'cancelled')
  // What was paid for a debt becomes a bill there.
  if (sale.sale_type === 'credit_origin' || standing.some(({ status }) => status === 'pending')) return ''
  const isCash = ({ method_code }: Fields) => method_code === 'cash'
  // Rounded after adding up: 0.1 and 0.2 make 0.30000000000000004, which becomes 0.3. A sum of 0
  // drops the cash sentence below.
  const cash = roundCurrency(standing.filter(isCash).reduce((sum, { amount }) => sum + numberOf(amount), 0))
  // Cash has its own sentence, and customer credit and TEF are left out. A code such as pix_mp is
  // told as PIX, whatever the name of its method.
  const received = standing
    .filter(payment => !isCash(payment) && payment.method_code !== 'customer_credit' && payment.provider !== 'tef')
    .map(({ method_code, method_name, amount }) => ({
      name: textOf(method_code).startsWith('pix') ? 'PIX' : textOf(method_name),
      amount: numberOf(amount),
    }))
  const inCash = cash
    ? `Devolva ${currency(cash)} em dinheiro, da gaveta do caixa que vendeu. Se ele já fechou, registre a sangria.`
    : ''
  const back = [inCash, moneyBackText(received)].filter(Boolean)
  // The warning to wait stands in front only if something is to be given back. Cash of 9.99 and
  // PIX of 60 give three parts: warning, drawer, PIX.
  return back.length ? [onceConfirmed, ...back].join(' ') : ''
}

/** What a cancellation will bring about, for whoever is about to allow it. */
export function cancellationNotice(number: string, preview: CancelPreview | null, details: Elsewhere): string {
  const back = preview ? giveBackText(preview) : toGiveBackElsewhere(details)
  // The money comes first; filtering keeps an empty part from leaving a stray space in front.
  return [back, whatGoesWithIt(number, preview)].filter(Boolean).join(' ')
}

function whatGoesWithIt(number: string, preview: CancelPreview | null): string {
  // For another register's sale all of these are missing: no notes, nothing refunded and no
  // credit, so the general text at the end is used. The count of installments is read just in the
  // credit text, which needs a preview.
  const {
    fiscalDocuments: notes = [],
    credit,
    rootNumber,
    installments,
    refundAmount = 0,
    noteUnanswered,
  } = preview ?? {}
  // An unanswered note outranks the count of authorized ones. Each piece ends in a space, so that
  // the next can follow directly.
  const first = noteUnanswered
    ? 'Uma nota foi enviada e a resposta não chegou: a SEFAZ será consultada antes de alterar estoque e financeiro. '
    : notes.length
      ? `${notes.length} nota(s) autorizada(s): o cancelamento será solicitado à SEFAZ antes de alterar estoque e financeiro. `
      : ''
  // One such note among several is enough, and the deadline is told beside either opening.
  const deadline = notes.some(({ spNfce }) => spNfce)
    ? 'NFC-e em SP: prazo normal de 30 minutos após a autorização, mesmo no dia da emissão, e sem saída da mercadoria. '
    : ''
  if (credit)
    return `${first}${deadline}Cancelar o fiado inteiro da venda ${rootNumber || number}, incluindo ${installments} parcela(s). O estoque da venda de origem será devolvido uma única vez. ${
      refundAmount > 0 ? toGiveBack(refundAmount) : 'Não há recebimentos a devolver.'
    } Se houver nota autorizada, seu cancelamento será solicitado primeiro.`
  // The debt is over, but what was paid for it is still the customer's.
  const received = refundAmount > 0 ? ` ${toGiveBack(refundAmount)}` : ''
  return `${first}${deadline}Se existir nota 55/65 autorizada ou pagamento TEF, o cancelamento fiscal e o estorno TEF serão confirmados primeiro. A nota pendente será retirada da fila; a venda será cancelada, o estoque devolvido e a auditoria registrada.${received}`
}

/** Why there is nothing to confirm; empty where there is. */
export function obstacleTo({ alreadyCancelled, receipt, blocked }: CancelPreview): string {
  // Asked before blocked: a sale that is both is told as cancelled, since there is no charge left
  // to settle first.
  if (alreadyCancelled)
    return receipt
      ? 'O fiado vinculado já foi cancelado. Os recebimentos permanecem no histórico.'
      : 'Esta venda já foi cancelada.'
  return blocked ? 'Há uma cobrança bancária ativa. Cancele ou estorne essa cobrança antes de cancelar o fiado.' : ''
}

/**
 * A cancelled debt is told as such even if a fiscal note went with it; a refund of 0 says that the
 * installments are closed.
 */
export function cancelledMessage({ credit, fiscal }: SaleCancelled): string {
  if (credit)
    return `Fiado cancelado. ${
      credit.refundAmount > 0
        ? `${currency(credit.refundAmount)} a devolver em Contas a pagar.`
        : 'Parcelas encerradas.'
    }`
  return fiscal ? 'Nota fiscal cancelada, venda cancelada e estoque devolvido.' : 'Venda cancelada e estoque devolvido.'
}
