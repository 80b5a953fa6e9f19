/*
 * Turns the state of one charge into the wording of its panel, from the heading to the labels of
 * the buttons and the advice. It first derives a few flags and amounts, then runs ordered lists of
 * rules over them, and the earliest rule that holds gives the text. Nothing is kept between calls
 * and the clock comes in as an argument, so a waiting time moves on only when the caller asks
 * again with a later one. The order of the rules carries the priorities: where both are tested,
 * approval comes before a lost connection.
 */
import { currency } from '../../../../common/money'
import { pixProviderName } from '../../../../common/selling/pix-providers'
import type { PendingCharge } from '../../../pos/types'
import { chargeAmount, elapsed, inParts, isByHand, isPix } from '../steps'

/**
 * The condition counts by truthiness, so a flag, an amount already formatted or an optional reason
 * can stand there as it is. The text is built before the rules are searched, even for a rule that
 * loses: an expression inside it must not throw when its own condition is false.
 */
type Rule = readonly [when: unknown, text: string]

/** The first that applies. */
const first = (...rules: readonly Rule[]): string => rules.find(([when]) => when)?.[1] ?? ''

/** Everything that the panel of a charge says. */
export function chargeWords(charge: PendingCharge, now: number, tableName = '') {
  const { type, approved, offline, reconnecting, manualWithoutQr, deferredCredit, tablePartial, methodName } = charge
  // Decides whether steps are numbered and the amount still to come is mentioned. A partial
  // payment of a table is a separate flag, and where both are tested the table is asked first.
  const several = inParts(charge)
  const byHand = isByHand(charge)
  // Without a stored total, the number of payments stands in for it. The texts fall back further
  // to 2 when this is still zero, while the percentage divides by at least 1.
  const stepTotal = charge.stepTotal || charge.payments.length
  const stepNumber = charge.stepNumber || 1
  // The amount of this charge, not of the whole sale: a second part with amountCents 2000 reads R$
  // 20,00 even if its payment row says something else.
  const amount = currency(chargeAmount(charge))
  // Doubles as a condition: it is falsy when nothing remains after this charge, which turns the
  // progress text into the one for the last part and drops the sentence about the next payment.
  const left = charge.remainingAfter > 0 ? currency(charge.remainingAfter) : ''
  const provider = pixProviderName(charge.provider || charge.pix?.provider)
  const waiting = elapsed(charge.startedAt, now)
  const unavailable = type === 'pix-unavailable'
  // Bound to the type 'pix', the one whose code was on show and whose status is being polled. The
  // offline flag on a charge of another type changes none of these texts.
  const lost = type === 'pix' && offline
  // An index outside the list gives undefined here, which is why the change below asks for the row
  // first.
  const row = charge.payments[charge.index]
  // Change exists only for cash and only when more was handed over than was due: 50 received for
  // 37.40 gives 12.60. An exact or smaller sum gives 0, and the sentence about change is then left
  // out.
  const change = type === 'manual-cash' && row && row.receivedAmount > row.amount ? row.receivedAmount - row.amount : 0

  // manualWithoutQr is asked before the types, because it describes how the PIX is received
  // whatever type the charge has. The last rule always holds, so a type not named here reads as a
  // connected terminal. The result is used again in the waiting line below.
  const kind = first(
    [manualWithoutQr, 'PIX sem QR Code'],
    [unavailable, `${provider} indisponível`],
    [type === 'pix-manual', 'PIX por chave da loja'],
    [type === 'pix', 'PIX Checkout automático'],
    [type === 'manual-cash', 'Recebimento em dinheiro'],
    [type === 'manual-other', methodName || 'Recebimento manual'],
    [type === 'manual-terminal', 'Maquininha confirmada pelo operador'],
    [true, 'Terminal conectado'],
  )
  // Approval comes first in the headings because an approved charge still carries the flags it had
  // while waiting, and would otherwise go on asking for money. Credit sold on account has its own
  // texts, as no money came in. The bar is held between 8 and 100 percent: step 1 of 4 gives 25,
  // while step 1 of 20 would give 5 and is raised to 8 so that it stays visible. progress, noCode
  // and hand are null where they do not apply, so a reader of the result has to test them first.
  return {
    amount,
    kind,
    time: approved ? 'OK' : byHand || manualWithoutQr ? 'CONFIRMAR' : waiting,
    eyebrow: first(
      [approved && deferredCredit, 'FIADO CONFIRMADO'],
      [approved, 'PAGAMENTO CONFIRMADO'],
      [manualWithoutQr, 'CONFIRMAÇÃO DO RECEBIMENTO'],
      [lost, 'SEM CONEXÃO • CONSULTA PIX PAUSADA'],
      [unavailable && reconnecting, 'CONEXÃO RESTABELECIDA • RETOMANDO PIX'],
      [tablePartial, 'PAGAMENTO PARCIAL DA COMANDA'],
      [several, `ETAPA ${stepNumber} DE ${stepTotal || 2}`],
      [unavailable, 'PIX INDISPONÍVEL NO MOMENTO'],
      [byHand, 'CONFIRMAÇÃO DO RECEBIMENTO'],
      [true, 'PAGAMENTO EM ANDAMENTO'],
    ),
    title: first(
      [approved && deferredCredit, 'Valor registrado a receber'],
      [approved, 'Recebimento aprovado'],
      [deferredCredit, `Registrar ${amount} em ${methodName}?`],
      [manualWithoutQr, `Recebeu ${amount} por PIX?`],
      [unavailable && reconnecting, 'Gerando PIX após reconexão'],
      [unavailable, 'Receba manualmente para continuar'],
      [type === 'pix-manual', 'Aguardando confirmação do PIX por chave'],
      [lost, 'Conexão perdida durante o PIX'],
      [type === 'pix', 'Aguardando pagamento no PIX'],
      [type === 'manual-cash', `Recebeu ${amount} em dinheiro?`],
      [type === 'manual-terminal', `${methodName}: ${amount} aprovado na maquininha?`],
      [type === 'manual-other', `Confirma o recebimento em ${methodName || 'outra forma'}?`],
      [true, 'Aguardando a maquininha conectada'],
    ),
    line: first(
      [approved && tablePartial, 'Atualizando o saldo pago. A comanda continuará aberta com o restante.'],
      [approved, 'Salvando a venda, baixando o estoque e preparando a impressão.'],
      [
        manualWithoutQr && tablePartial,
        'Confira o crédito na conta da loja. Confirme somente depois de receber; a comanda continuará aberta com o restante.',
      ],
      [
        manualWithoutQr,
        'Confira o crédito na conta da loja. Confirme somente depois de receber; a venda seguirá com estoque, cupom e nota fiscal conforme a configuração.',
      ],
      [unavailable && reconnecting, 'Tentando a mesma cobrança para evitar PIX duplicado. Aguarde a consulta.'],
      [unavailable, 'Integração indisponível. Receba por chave/maquininha e marque como recebido, ou troque a forma.'],
      [
        lost,
        'O QR anterior foi ocultado. Ao voltar a conexão, consultaremos o mesmo pagamento e daremos baixa se já estiver pago.',
      ],
      [deferredCredit, 'Este valor ficará a receber no cadastro do cliente. Confirme o fiado para continuar.'],
      [
        byHand,
        `Confira o recebimento antes de confirmar.${several && left ? ` Depois faltará ${left} na próxima forma.` : ''}`,
      ],
      [true, `${kind} • aguardando há ${waiting}`],
    ),
    /** Only where this is one of several parts. */
    progress:
      several || tablePartial
        ? {
            step: tablePartial ? 'PARCIAL' : `${stepNumber}/${stepTotal || 2}`,
            of: tablePartial ? tableName || 'Comanda aberta' : 'cobrança atual',
            percent: Math.min(100, Math.max(8, (stepNumber / Math.max(1, stepTotal)) * 100)),
            after: first(
              [tablePartial, 'será abatido agora'],
              [left, `depois faltará ${left}`],
              [true, 'última parte'],
            ),
          }
        : null,
    exact: first(
      [
        manualWithoutQr || unavailable || lost,
        'Sem QR Code automático. Confira o recebimento no banco ou na maquininha antes de concluir.',
      ],
      [type === 'pix', 'O provedor confirma automaticamente assim que receber.'],
      [isPix(charge), 'Confira o crédito na conta antes de marcar como pago.'],
    ),
    /** In place of a code that there is not, or that must not be paid again. */
    noCode:
      manualWithoutQr || unavailable || lost
        ? {
            title: first(
              [reconnecting, 'Reconectando e consultando o PIX…'],
              [type === 'pix', 'Conexão perdida · QR Code oculto'],
              [unavailable, `${provider} · PIX não gerado`],
              [true, 'Recebimento PIX manual · sem QR Code'],
            ),
            text: first(
              [unavailable && charge.pix?.offlineReason, String(charge.pix?.offlineReason ?? '')],
              [
                type === 'pix',
                `O QR anterior pode já ter sido pago. Ao reconectar, o PDV consultará esta mesma cobrança e dará baixa automaticamente se aprovada. Confira a conta ${provider} antes de confirmar manualmente ou trocar o método.`,
              ],
              [
                reconnecting,
                'Retomando a mesma referência para evitar cobrança duplicada. Aguarde a consulta antes de confirmar manualmente.',
              ],
              [tablePartial, 'Receba somente este valor e confirme. A comanda continuará aberta.'],
              [several, 'Receba o restante desta etapa e confirme; a parte anterior está preservada.'],
              [
                true,
                'Use a chave/maquininha do estabelecimento, confira o crédito e só então toque em “Já recebi PIX”. Sem confirmação, a venda não é concluída.',
              ],
            ),
          }
        : null,
    hand: byHand
      ? {
          caption: `COBRANÇA ${several ? `${stepNumber} DE ${stepTotal || 2}` : 'ATUAL'}`,
          method: methodName || (type === 'manual-cash' ? 'Dinheiro' : 'Pagamento manual'),
          text: first(
            [deferredCredit, 'Esta parte será registrada como pendente. Não representa dinheiro recebido.'],
            [
              type === 'manual-cash',
              `Confirme somente depois de receber.${change > 0 ? ` Troco: ${currency(change)}.` : ''}`,
            ],
            [true, 'Confira o visor ou o comprovante antes de confirmar.'],
          ),
          confirm: first(
            [deferredCredit, `Confirmar fiado de ${amount}`],
            [type === 'manual-cash', `Recebi ${amount}`],
            [type === 'manual-other', `Recebi ${amount} · ${methodName}`],
            [true, `Aprovado · ${amount}`],
          ),
        }
      : null,
    terminal:
      type === 'point'
        ? `${charge.orderId ? `Operação ${charge.orderId}` : 'Enviando a cobrança à maquininha'} • aguardando há ${waiting}`
        : '',
    state: first(
      [approved && deferredCredit, 'Fiado confirmado'],
      [approved, 'Pagamento aprovado'],
      [unavailable, 'Receba manualmente para continuar'],
      [lost, 'Sem conexão • consulte o pagamento ao voltar'],
      [type === 'pix', 'Retorno automático ativo'],
      [type === 'pix-manual', 'Confirmação manual protegida'],
      [byHand, 'Aguardando sua conferência'],
      [true, 'Consultando o terminal'],
    ),
    advice: advice(),
  }

  // Called in the object above before this point is reached, which works because a function
  // declaration is hoisted. It reads the flags and amounts of chargeWords directly. The branches
  // run from the most pressing state to the plain sale, and each returns, so a later branch can
  // rely on the earlier ones being false.
  function advice(): string {
    // A table stays open after a partial payment, so it must not be told that the sale is being
    // finished. Of several parts, one with money still to come announces the next charge; the last
    // part has nothing left and falls through to the closing text.
    if (approved)
      return first(
        [tablePartial, 'Atualizando o que já foi pago; a comanda continuará aberta com o saldo restante.'],
        [several && left, `Parte confirmada. A próxima cobrança de ${left} abrirá automaticamente.`],
        [true, 'A venda está sendo concluída. A impressão seguirá a opção escolhida para este caixa.'],
      )
    // Stands before the tables and the split sales because their texts for a PIX speak of a QR
    // Code on the screen, and with the connection lost it is hidden.
    if (lost)
      return 'A cobrança anterior será consultada antes de mostrar o QR novamente. Se já estiver paga, a venda será baixada sem gerar outro PIX.'
    // Credit is settled before the split is looked at, so a part left on account is never
    // described as money to be received.
    if (deferredCredit) return 'Confirme o valor que ficará a receber. O fiado não entra como recebimento no caixa.'
    // Asked before several parts: the remainder of a table stays on the table, whereas the
    // remainder of a split sale is charged next. These texts therefore promise that the table
    // stays open. The rule for byHand must follow those for PIX by key and for cash, or its
    // general text could hide the closer ones.
    if (tablePartial)
      return first(
        [
          unavailable,
          'O QR automático não foi criado. Receba por chave/maquininha e confirme, ou troque a forma sem perder a comanda.',
        ],
        [
          type === 'pix',
          'Este QR Code possui somente o valor parcial. Após a confirmação, os itens pagos serão marcados e a comanda seguirá aberta.',
        ],
        [
          type === 'pix-manual',
          'Confira o crédito deste valor parcial e confirme. O restante continuará aberto na comanda.',
        ],
        [type === 'manual-cash', 'Confirme depois de receber este valor. A comanda não será encerrada.'],
        [byHand, 'Confirme somente depois da aprovação. A comanda permanecerá aberta.'],
        [true, 'Aguardando a aprovação deste valor parcial.'],
      )
    // The amount named as remaining here is that of the present step. With R$ 20,00 in this step
    // and R$ 30,00 to follow, the texts say R$ 20,00; the R$ 30,00 appears in the line and the
    // progress above.
    if (several)
      return first(
        [
          unavailable,
          `A parte anterior foi mantida. Receba os ${amount} restantes manualmente ou troque somente esta forma.`,
        ],
        [type === 'pix', `Este QR Code cobra exatamente os ${amount} restantes desta etapa.`],
        [type === 'pix-manual', `Confirme os ${amount} restantes; a parte anterior já está preservada.`],
        [type === 'manual-cash', `Receba ${amount} para completar a venda.`],
        [byHand, `Confirme os ${amount} desta etapa antes de concluir.`],
        [true, 'Aguardando a aprovação da forma atual; a parte anterior está preservada.'],
      )
    // What is left is a sale paid by a single charge. manualWithoutQr leads because its text
    // explains why there is no QR Code, which the rule for a PIX by key would not say. The last
    // rule serves the connected terminal, where nobody at the till confirms anything.
    return first(
      [
        manualWithoutQr,
        'O PIX está disponível mesmo sem chave cadastrada. Ao configurar a chave da loja ou uma integração bancária, o QR Code será exibido automaticamente.',
      ],
      [
        unavailable,
        'O provedor ou a internet não respondeu. Use Pix da maquininha/chave manual, troque o método ou cancele a venda.',
      ],
      [
        type === 'pix',
        'O status é consultado continuamente, sem sobrecarregar o caixa. Você pode abrir outra venda sem perder este QR Code.',
      ],
      [
        type === 'pix-manual',
        'Você pode abrir outra venda; depois volte pelo aviso no canto e confirme o recebimento.',
      ],
      [type === 'manual-cash', 'Confirme somente depois de receber o dinheiro.'],
      [byHand, 'Confirme apenas depois de conferir o pagamento.'],
      [true, 'A venda será concluída assim que o terminal aprovar.'],
    )
  }
}
