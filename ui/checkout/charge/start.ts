/*
 * Takes the payment rows of a sale or of a table part, refuses what cannot go through, and then
 * collects the rows in order until one has to wait. A waiting row is handed to awaitCharge or
 * startPix with its place among the others, and startCharge ends there with undefined. Once that
 * row is confirmed, startCharge runs again from the top with all rows, and the settled ones are
 * passed over. Only a run that finds nothing left to wait for reaches finalizeSale, or
 * tablePartials.pay for a table part. Nothing is kept here between runs, so every check has to
 * bear being repeated.
 */
import { idOf, isSet, textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { asPaymentKind, type PaymentKind } from '../../../common/selling/payment-kinds'
import type { CreditTerms, SaleCheckoutSnapshot } from '../../../common/selling/sale'
import { checkoutFigures, isConfirmed, isCustomerCredit } from '../../pos/figures'
import { awaitCharge } from '../../pos/payments/paying'
import { printChoiceOf, setPrintChoice } from '../../pos/print-choices'
import { pos, setPos } from '../../pos/state'
import type { ChargeOptions, Paying, PaymentRow, PendingCharge, PosPaymentMethod } from '../../pos/types'
import { setWindows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { depositQuestion, isDepositOpen, showDepositQuestion } from '../sale/deposit-question'
import { foundEarlierSale } from '../sale/earlier-sale'
import { finalizeSale, type SaleCompletion } from '../sale/finalize'
import { buildSalePayload } from '../sale/payload'
import { askReceiptPrintChoice } from '../sale/print-choice'
import { agreeOnSale } from './agree'
import { agreedAhead } from './agree-ahead'
import { paymentMethodForRow, paymentProviderLabel } from './methods'
import { randomMark, startPix } from './pix'
import { isSettled, stepFigures } from './steps'
import { tablePartials } from './table-partials'

/** A part of a payment that is collected now, with all that the next parts need. */
export type ChargeStep = {
  row: PaymentRow
  /**
   * Counted from zero, and the same as charge.index; the stepNumber in the charge is one higher.
   */
  index: number
  options: ChargeOptions & SaleCheckoutSnapshot
  /** What the till is at; the charge takes its place. */
  work: Paying
  /**
   * What a pending charge carries whatever its kind. collect spreads it and adds the type, the
   * provider and the start time.
   */
  charge: Pick<
    PendingCharge,
    | 'index'
    | 'payments'
    | 'creditTerms529'
    | 'stepNumber'
    | 'stepTotal'
    | 'confirmedBefore'
    | 'remainingAfter'
    | 'tablePartial'
  >
}

/**
 * Collects the parts of a payment one after the other, then stores the sale. It stops at the first part that somebody
 * else has to confirm; that confirmation calls it again. Whatever can be refused is refused before anything is charged.
 */
export async function startCharge(
  rows: readonly PaymentRow[],
  creditTerms: CreditTerms | null = null,
  given: ChargeOptions = {},
): Promise<SaleCompletion | undefined> {
  // Taken before the first await, so that a change of pos().paying during the waits below can be
  // noticed by comparing references.
  const work = pos().paying
  refuseQuote(creditTerms)
  const payments = rows.map(named)
  // What the caller gives wins over the payload built from the screen, because it is spread last.
  const options = { ...buildSalePayload(), ...given }
  const { tablePartial } = options
  // This has to run before isAskedOutside and collect: both take the method of a row for granted
  // with "!", and here a missing one is refused.
  for (const row of payments) refuseMethod(row)
  await validateVouchers(payments, Boolean(tablePartial))
  // A table part pays only some of the bill, so it is not held against the checkout total, and the
  // deposit, the receipt and the agreement on the sale are not asked for.
  if (tablePartial) {
    if (!tablePartials.pay) throw new Error('Pagamentos parciais de mesa ainda não estão disponíveis neste caixa.')
  } else {
    refuseOpenDeposit()
    const printAfterSale = await printChoice(options.tabId, given.printAfterSale)
    // Compared with null and not by truth: false is a valid answer and means no receipt.
    if (printAfterSale === null) return undefined
    options.printAfterSale = printAfterSale
    refuseWrongTotal(payments)
    if (payments.some(row => isAskedOutside(row, payments.length > 1))) {
      // When a part other than customer credit is already confirmed, this run continues a sale
      // whose money has begun to come in, and the search for an earlier sale is left out. Customer
      // credit alone does not count as such money.
      const isPaid = payments.some(row => isConfirmed(row) && !isCustomerCredit(row))
      if (!isPaid && (await foundEarlierSale(options))) return undefined
      const stillHere = () => pos().paying === work
      if (!(await agreeOnSale(options, payments, creditTerms, stillHere)))
        throw new Error('A venda saiu da tela antes de a cobrança começar. Nenhuma cobrança foi feita agora.')
    } else {
      await agreedAhead()
      // It had been stored before, and has left the screen with that.
      if (pos().paying !== work) return undefined
    }
  }

  // Read after the waits above, so it is the total as it stands now.
  const due = tablePartial?.amount ?? checkoutFigures(pos()).checkoutTotal
  for (const [index, row] of payments.entries()) {
    // A row of zero needs no collecting, and store credit that pays the whole sale goes straight
    // to storing; beside other parts it waits like them. Example: 100 split into cash 30 and PIX
    // 70. The first run stops at the cash with step 1 of 2 and 70 remaining. After its
    // confirmation the next run skips it and starts the PIX as step 2, with 30 confirmed before
    // and 0 remaining.
    if (isSettled(row) || !toCents(row.amount) || (row.methodKind === 'credit' && payments.length === 1)) continue
    const figures = stepFigures(payments, index, due)
    const charge = { index, payments, creditTerms529: creditTerms, tablePartial: tablePartial ?? null, ...figures }
    // Undefined tells the caller only that no sale was stored by this run, not that something
    // failed.
    if (await collect({ row, index, options, work, charge })) return undefined
  }
  if (!tablePartial) return finalizeSale(payments, creditTerms, options)
  // Only the first row is booked for a table part. That pay is there was checked before the loop.
  await tablePartials.pay!(tablePartial, payments[0]!)
}

/**
 * Fills in only an empty code or kind. The kind matters later: isSettled and the loop in
 * startCharge recognise store credit by the row's methodKind. An unknown method leaves both empty,
 * and refuseMethod then stops it.
 */
function named(row: PaymentRow): PaymentRow {
  const method = paymentMethodForRow(row)
  return {
    ...row,
    methodCode: row.methodCode || (method?.code ?? ''),
    methodKind: row.methodKind || (method?.kind ?? ''),
  }
}

/** Money that does not come into the drawer cannot simply be handed back when the sale is refused. */
function isAskedOutside(row: PaymentRow, inParts: boolean): boolean {
  // Decides whether the sale must be agreed on before charging. A lone debit card with a manual
  // provider gives false, the same card beside a cash part gives true, and PIX gives true in both
  // cases.
  const method = paymentMethodForRow(row)!
  if (isSettled(row) || !toCents(row.amount) || isCustomerCredit(row)) return false
  if (['cash', 'credit'].includes(method.kind)) return false
  // A single card of the shop's own terminal is confirmed by storing its sale, which was agreed when it was chosen.
  return inParts || method.kind === 'pix' || providerOf(method) !== 'manual'
}

/**
 * A method without a provider counts as manual, and lower case lets the comparisons below be
 * exact.
 */
const providerOf = (method: PosPaymentMethod) => textOf(method.provider).toLowerCase() || 'manual'

/**
 * On the quote step only terms that generate a booklet may pass; even then an unapproved quote is
 * stopped by refuseOpenQuote.
 */
function refuseQuote(creditTerms: CreditTerms | null): void {
  const { checkoutOpen, checkoutStep } = pos()
  if (checkoutOpen && checkoutStep === 'quote' && !creditTerms?.generateBooklet)
    throw new Error('Salve o orçamento antes de iniciar qualquer cobrança.')
  refuseOpenQuote()
}

/** Nobody has approved it yet. */
export function refuseOpenQuote(): void {
  const { source } = pos()
  if (source?.type !== 'quote' || source.readyToCharge) return
  // Where that can be done.
  setPos({ checkoutStep: 'quote', expressCheckout: false })
  throw new Error(
    'Este orçamento ainda não foi aprovado para cobrança. Use ‘Concluir orçamento’ antes de registrar uma venda.',
  )
}

/** What nobody here could confirm is not charged. */
function refuseMethod(row: PaymentRow): void {
  const method = paymentMethodForRow(row)
  if (!method) throw new Error('Forma de pagamento não encontrada')
  // These need no provider check: the money is confirmed or zero, or the kind is handled without
  // looking at the provider.
  if (isConfirmed(row) || !toCents(row.amount) || ['pix', 'credit'].includes(method.kind) || isCustomerCredit(row))
    return
  const provider = providerOf(method)
  if (provider === 'tef')
    throw new Error('Pin pad indisponível no momento. Selecione Débito ou Crédito da maquininha avulsa.')
  // Keep this list in step with collect. A provider without a branch there makes collect return
  // false, and the sale would be stored without waiting for the money.
  if (!['manual', 'mercado_pago_point'].includes(provider))
    throw new Error(
      `${paymentProviderLabel(method)} não tem uma confirmação disponível nesta integração. Configure a forma como manual ou selecione uma integração compatível antes de cobrar.`,
    )
  if (provider === 'mercado_pago_point' && !pos().paymentConfig.pointConfigured)
    throw new Error('Configure e teste o terminal Mercado Pago Point antes de receber por esta forma.')
}

async function validateVouchers(payments: readonly PaymentRow[], partial: boolean): Promise<void> {
  // Asked one after the other, and the first rejection ends startCharge before any part is
  // charged. Confirmed rows are included, so each run of startCharge validates the credit anew.
  for (const { creditAuthorizationToken: token, amount } of payments.filter(isCustomerCredit)) {
    if (partial) throw new Error('Use o crédito ao concluir a venda da mesa, depois da conferência final.')
    await rendererApi.invoke('customer-credit:validate', {
      token: textOf(token),
      amount,
      customerId: idOf(pos().draft.customer.id),
    })
  }
}

/** Whoever takes a container home must be found again. */
export function refuseOpenDeposit(): void {
  const { draft } = pos()
  if (!draft.cart.some(line => isSet(line.returnable_enabled))) return
  if (isDepositOpen()) {
    showDepositQuestion()
    throw new Error(depositQuestion)
  }
  const { id, save, name } = draft.customer
  // A customer already on file is enough, and so is a named one marked to be saved with this sale.
  if (idOf(id) || (save && textOf(name))) return
  setPos({ checkoutStep: 'details', expressCheckout: false })
  throw new Error('Selecione ou cadastre o cliente para acompanhar a devolução do vasilhame.')
}

/** Null when the operator closed the question: then nothing is charged. */
async function printChoice(tabId: string, given: boolean | undefined): Promise<boolean | null> {
  // The caller's answer comes first, then the one remembered for the tab, and the question last.
  // "??" lets a false stand as an answer.
  const print = given ?? printChoiceOf(tabId) ?? (await askReceiptPrintChoice(tabId))
  // Remembered for the tab, so that the run after a confirmation need not ask again.
  if (print !== null) setPrintChoice(tabId, print)
  return print
}

function refuseWrongTotal(payments: readonly PaymentRow[]): void {
  const figures = checkoutFigures(pos())
  const due = figures.checkoutTotal
  // Rounded because adding decimals leaves tiny remainders, as 0.1 + 0.2 does.
  const paid = roundCurrency(payments.reduce((sum, { amount }) => sum + amount, 0))
  const remaining = roundCurrency(due - paid)
  // The limits differ by side. With 50.00 due, 49.99 leaves one cent and is refused, 50.02 still
  // passes, and 50.03 is refused below.
  if (toCents(remaining) >= 1) {
    const reason =
      'O total mudou ou a distribuição entre as formas ficou incompleta. Confira os valores antes de iniciar uma nova cobrança.'
    // Already paid at the table and no longer in the amount due, so the window adds it back: 60
    // due and 40 paid before show a total of 100.
    const partial = figures.tablePaidAmount
    setPos({ quickPixRequest: null })
    setWindows({
      failure: {
        total: roundCurrency(due + partial),
        balance: due,
        paid,
        partial,
        remaining,
        subtotal: figures.totalBeforeDiscount,
        discount: roundCurrency(pos().draft.discount + figures.petPlanCredit),
        surcharge: figures.saleSurchargeAmount,
        displayedTotal: due,
        reason,
        changed: false,
      },
    })
    throw new Error(`Falta distribuir ${currency(remaining)} para concluir. ${reason}`)
  }
  if (toCents(remaining) < -2)
    throw new Error(
      `As formas somam ${currency(paid)}, acima do total de ${currency(due)}. Revise a distribuição antes de cobrar.`,
    )
}

/**
 * The prefix "manual-" is what isByHand looks for. PIX is absent because collect hands it to
 * startPix first.
 */
const handTypes: Record<Exclude<PaymentKind, 'pix'>, PendingCharge['type']> = {
  credit_card: 'manual-terminal',
  debit_card: 'manual-terminal',
  cash: 'manual-cash',
  voucher: 'manual-other',
  credit: 'manual-other',
  custom: 'manual-other',
}

/** One attempt at the card terminal has one reference: whatever became of it, the next one gets another. */
const orderReference = (ofTable: boolean): string => `${ofTable ? 'PDV-PARCIAL' : 'PDV'}-${Date.now()}-${randomMark()}`

/** True when the payment now waits for somebody. */
async function collect(step: ChargeStep): Promise<boolean> {
  const { row, charge, work } = step
  const method = paymentMethodForRow(row)!
  const kind = asPaymentKind(method.kind)
  const provider = providerOf(method)
  const { tablePartial, payments } = charge
  // Comes before the look at the provider, so PIX takes this way whatever its provider is.
  if (kind === 'pix') {
    await startPix(step)
    return true
  }
  // Store credit is confirmed by hand even if its method names another provider.
  if (provider === 'manual' || kind === 'credit') {
    // Money on the counter needs nobody else's word, unless another part follows it.
    if (payments.length === 1 && !tablePartial) return false
    awaitCharge(work, {
      ...charge,
      type: handTypes[kind],
      provider,
      methodId: method.id,
      methodName: paymentProviderLabel(method),
      deferredCredit: kind === 'credit',
      startedAt: Date.now(),
      approved: false,
    })
    return true
  }
  if (provider !== 'mercado_pago_point') return false

  // Nothing is sent to the terminal here. The charge has no orderId yet, and followOrder places
  // the order when it finds none, with this externalReference.
  awaitCharge(work, {
    ...charge,
    type: 'point',
    provider,
    externalReference: orderReference(Boolean(tablePartial)),
    startedAt: Date.now(),
    approved: false,
  })
  return true
}
