/*
 * Draws the dialog in which a sale on credit is agreed, in two steps or three: customer, terms
 * and, if a charge is made, how it is charged. useCreditCheckout keeps the step, the debtor, the
 * terms and the schedule; the dialog shows them and passes each change back through the functions
 * it returns. Going on and concluding are both a submit of the one form, handled by
 * checkout.submit. The side panel stays visible throughout, with the sum, the interest and the
 * total due.
 */
import './credit.css'
import type { ReactNode } from 'react'
import { textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Check } from '../../shell/kit/choices/Check'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { leadToNextField } from '../../shell/kit/fields/next-field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { submitOnEnter } from '../sale/dialogs/use-apply'
import { CustomerStep } from './CustomerStep'
import { ChargeStep } from './charge/ChargeStep'
import { TermsStep } from './TermsStep'
import { type CreditCheckout, type CreditStep, useCreditCheckout } from './use-credit-checkout'
import { creditWords } from './words'

/**
 * The hook's own input and two additions for the dialog. The props are passed on whole, so a field
 * added to CreditCheckout reaches the hook without any wiring here.
 */
export type CreditCheckoutModalProps = CreditCheckout & {
  /** When the document of this sale is issued. */
  fiscalOptions?: ReactNode
  /**
   * Reached by the cancel button and by the modal's own ways of closing; both are held back while
   * work is going on.
   */
  onClose(): void
}

/** A sale that is paid later: who owes it, until when, how it is charged, and who allows it. */
export function CreditCheckoutModal(props: CreditCheckoutModalProps) {
  const { mode, customer, booklet, busy, onClose } = props
  const checkout = useCreditCheckout(props)
  const { step, debtor, terms, schedule, charge, edit, issuers } = checkout
  const words = creditWords[mode]
  // True while the sale is being worked on or the customer is being saved. It disables the steps
  // and the footer's cancel and print buttons, and swaps the modal's onClose for an empty
  // function, so the dialog cannot vanish before the answer comes.
  const rests = busy || debtor.saving
  // The step that concludes the sale is not fixed. With no charge made the terms are the end;
  // ticking the box there moves the end to the charge step, and the PIN field, which hangs on this
  // value, moves along with it.
  const last = step === 'charge' || (step === 'terms' && !charge.made)
  // Labels of the main button by step. The one for the terms shows only when a charge is made,
  // because otherwise the terms are the last step and "Concluir sem imprimir" takes its place.
  const next = {
    customer: words.toTerms,
    terms: 'Prosseguir para cobrança',
    charge: `${words.finish} sem receber agora`,
  }
  // Work on the sale goes before saving the customer when both are true. The footer hands these
  // words over only while the dialog rests, otherwise it passes false.
  const busyWords = busy ? (charge.made ? 'Gerando cobrança...' : 'Autorizando...') : 'Salvando...'

  // Both submit buttons send the same form; the one that prints carries data-print, which the
  // other lacks. The browser's own field checks are switched off in the customer step only, so
  // there an incomplete field does not keep the submit from reaching checkout.submit.
  return (
    <Modal
      title={words.title}
      extraWide
      topLayer
      className="side desk credit-form"
      // Once the customer is known, the next key belongs to the terms.
      initialFocus={debtor.searching ? '.debtor input' : '.next'}
      onClose={rests ? () => {} : onClose}
      onKeyDown={event => {
        // Keys bubble up to the dialog from whatever field has the focus, so the target decides
        // what they do. Text areas and date fields are left out of submitting on Enter, as that
        // key has a use of its own inside a text area.
        const target = event.target as Element
        // The customer search answers Enter itself but lets the event travel on. Without this
        // return the same key would also move the focus to another field.
        if (target.closest('.debtor .tools')) return
        // Who owes it is typed field by field; the terms are usually those that stand there.
        if (step === 'customer') leadToNextField(event)
        else if (!target.matches('textarea, [type="date"]')) submitOnEnter(event)
      }}
      form={{ onSubmit: checkout.submit, noValidate: step === 'customer' }}
      footer={
        <>
          <Button onClick={onClose} disabled={rests} shortcut="Esc">
            Cancelar
          </Button>
          {last && !charge.made && (
            <Button type="submit" className="start" data-print="yes" disabled={rests}>
              Concluir e imprimir termo
            </Button>
          )}
          <NextStep
            type="submit"
            busy={rests && busyWords}
            shortcut="Enter"
            disabled={step === 'customer' && debtor.searching}
          >
            {last && !charge.made ? 'Concluir sem imprimir' : next[step]}
          </NextStep>
        </>
      }
    >
      <section className="work">
        <Steps checkout={checkout} words={words} disabled={rests} />
        {props.fiscalOptions}
        {step === 'customer' && (
          <CustomerStep
            customer={customer}
            searching={debtor.searching}
            part={debtor.part}
            slip={charge.slip}
            onSearch={debtor.setSearching}
            onPart={debtor.setPart}
            onPick={debtor.pick}
            onNew={debtor.register}
            onEdit={debtor.edit}
          />
        )}
        {step === 'terms' && (
          <TermsStep
            terms={terms}
            schedule={schedule}
            fixedPrices={props.fixedTermPrices}
            single={mode === 'boleto'}
            slipOf={charge.slip ? charge.provider : null}
            onEdit={edit}
          >
            {mode === 'fiado' && (
              <Check checked={charge.made} onChange={checkout.chooseBooklet}>
                <span className="two">
                  Gerar cobrança junto com este fiado
                  <small className="quiet">
                    Opcional: cria carnê em PDF com PIX automático ou boleto Mercado Pago, sem lançar recebimento agora.
                  </small>
                </span>
              </Check>
            )}
          </TermsStep>
        )}
        {step === 'charge' && (
          <ChargeStep
            mode={mode}
            charge={charge}
            booklet={booklet}
            dueDays={terms.dueDays}
            issuers={issuers}
            onChoose={checkout.chooseCharge}
            onEdit={edit}
          />
        )}
      </section>
      <section className="aside">
        <Head above={words.above} title={textOf(customer.name) || words.heading} below={words.text} />
        <dl className="bill">
          <Line name="Valor da venda" strong>
            {moneyText(props.total)}
          </Line>
          <Line name="Juros combinados" strong>
            {moneyText(schedule.interestAmount)}
          </Line>
          <Line name="Total a receber" strong>
            {moneyText(schedule.totalDue)}
          </Line>
        </dl>
        {last && mode === 'fiado' && (
          <Field
            label="PIN do administrador ou gerente"
            hint="Obrigatório somente para liberar o fiado. O PIN não fica salvo."
          >
            <PinInput495
              name="adminPin"
              inputMode="numeric"
              autoComplete="one-time-code"
              maxLength={8}
              value={terms.adminPin}
              onChange={event => edit({ adminPin: digitsOf(event.target.value) })}
            />
          </Field>
        )}
        {checkout.message && (
          <Notice type="error">
            <strong>Não foi possível concluir ainda</strong>
            <br />
            {checkout.message}
          </Notice>
        )}
      </section>
    </Modal>
  )
}

type StepsProps = {
  /**
   * Derived from the hook, so it follows what the hook returns without being kept in step by hand.
   */
  checkout: ReturnType<typeof useCreditCheckout>
  /**
   * The words of one mode, whichever it is; their steps hold a label and a small text for the
   * second and third buttons.
   */
  words: (typeof creditWords)[keyof typeof creditWords]
  disabled: boolean
}

/**
 * Lets the user move between steps directly, without submitting the form. The customer step is
 * reached through showCustomer rather than goTo, and the charge step has a button only while a
 * charge is made.
 */
function Steps({ checkout: { step, charge, showCustomer, goTo }, words, disabled }: StepsProps) {
  // A plain function that returns markup, not a component. Its type is "button", since inside a
  // form a button without one would submit. An undefined aria-current leaves the attribute out for
  // the steps not shown.
  const button = (id: CreditStep, [label, small]: readonly [string, string], onPress: () => void) => (
    <button type="button" aria-current={step === id ? 'step' : undefined} disabled={disabled} onClick={onPress}>
      <span className="two">
        {label}
        <small>{small}</small>
      </span>
    </button>
  )
  return (
    <fieldset className="tabs steps" aria-label="Etapas da cobrança">
      {button('customer', ['1. Cliente', 'Dados e endereço'], showCustomer)}
      {button('terms', words.steps.terms, () => goTo('terms'))}
      {charge.made && button('charge', words.steps.charge, () => goTo('charge'))}
    </fieldset>
  )
}
