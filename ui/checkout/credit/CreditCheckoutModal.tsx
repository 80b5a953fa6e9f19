import './credit.css'
import { type FormEvent, type ReactNode, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { CheckoutCustomer, CreditTerms } from '../../../common/selling/sale'
import { digitsOf } from '../../../common/text'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { submitOnEnter } from '../sale/dialogs/use-apply'
import { CustomerStep } from './CustomerStep'
import { focusLater } from './focus-later'
import { TermsStep } from './TermsStep'
import { type CreditDefaults, isAdminPin } from './terms'
import { useDebtor } from './use-debtor'
import { useTerms } from './use-terms'

export type CreditCheckoutModalProps = {
  customer: CheckoutCustomer
  setCustomer(customer: CheckoutCustomer): void
  defaults: CreditDefaults
  /** What is sold on credit. */
  total: number
  busy: boolean
  fixedTermPrices: boolean
  /** When the document of this sale is issued; still open, nothing can be confirmed. */
  fiscalOptions?: ReactNode
  fiscalChoiceRequired: boolean
  /** The paper that the customer signs can be printed here. */
  printsAgreement: boolean
  onClose(): void
  onConfirm(terms: CreditTerms): Promise<unknown>
}

/* TODO(credit): a booklet or a bank slip that goes with the sale is a third step of this dialog. */

/** A sale that is paid later: who owes it, until when, and who allows it. */
export function CreditCheckoutModal(props: CreditCheckoutModalProps) {
  const { customer, setCustomer, total, busy, fixedTermPrices, onClose } = props
  const [step, setStep] = useState<'customer' | 'terms'>('customer')
  const [message, setMessage] = useState('')
  const debtor = useDebtor({ customer, setCustomer, tell: setMessage })
  const { terms, schedule, edit } = useTerms(props.defaults, total, fixedTermPrices)
  // Beside the state: a second press comes before the screen is drawn again.
  const working = useRef(false)

  async function settleDebtor(): Promise<boolean> {
    if (debtor.check()) return debtor.save()
    setStep('customer')
    return false
  }

  async function toTerms() {
    if (!(await settleDebtor())) return
    debtor.setSearching(false)
    setStep('terms')
    focusLater('[data-first-term]')
  }

  async function confirm(printAgreement: boolean, byKey: boolean) {
    if (props.fiscalChoiceRequired)
      return setMessage('Escolha quando emitir a nota: agora, ao quitar ou depois em Vendas.')
    if (!isAdminPin(terms.adminPin)) {
      // Enter leads from the terms to the PIN; only who wanted to finish without it is told.
      if (!byKey || terms.adminPin)
        setMessage(
          'Informe o PIN administrativo de 4 a 8 números. A mesa continua aberta e nenhum produto será perdido.',
        )
      return void focusLater('[name="adminPin"]', 30)
    }
    if (!(await settleDebtor())) return
    try {
      await props.onConfirm({
        ...terms,
        interestPercent: fixedTermPrices ? 0 : terms.interestPercent,
        whatsapp: customer.phone,
        printAgreement,
        generateBooklet: false,
        boletoStandalone: false,
        confirmed: true,
      })
    } catch (failure) {
      setStep('terms')
      setMessage(errorMessage(failure, 'Não foi possível concluir. Os produtos e a mesa continuam salvos.'))
      focusLater('[name="adminPin"]')
    }
  }

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    event.stopPropagation()
    if (working.current || busy) return
    working.current = true
    const { submitter } = event.nativeEvent as SubmitEvent
    const byKey = document.activeElement !== submitter
    try {
      if (step === 'customer') await toTerms()
      else await confirm(submitter?.dataset.print === 'yes', byKey)
    } finally {
      working.current = false
    }
  }

  const rests = busy || debtor.saving
  const stepButton = (id: typeof step, label: string, small: string, onPress: () => void) => (
    <button type="button" aria-current={step === id ? 'step' : undefined} disabled={rests} onClick={onPress}>
      <span className="two">
        {label}
        <small>{small}</small>
      </span>
    </button>
  )
  return (
    <Modal
      title="Autorizar venda fiada / convênio"
      extraWide
      topLayer
      className="side desk credit-form"
      onClose={rests ? () => {} : onClose}
      onKeyDown={event => {
        const target = event.target as Element
        if (!target.matches('textarea, [type="date"]') && !target.closest('.debtor .tools')) submitOnEnter(event)
      }}
      form={{ onSubmit: submit, noValidate: step === 'customer' }}
      footer={
        <>
          <Button onClick={onClose} disabled={rests} shortcut="Esc">
            Cancelar
          </Button>
          {step === 'terms' && props.printsAgreement && (
            <Button type="submit" className="start" data-print="yes" disabled={rests}>
              Concluir e imprimir termo
            </Button>
          )}
          <NextStep
            type="submit"
            busy={rests && (busy ? 'Autorizando...' : 'Salvando...')}
            shortcut="Enter"
            disabled={step === 'customer' && debtor.searching}
          >
            {step === 'customer' ? 'Prosseguir para parcelas' : 'Concluir sem imprimir'}
          </NextStep>
        </>
      }
    >
      <section className="work">
        <fieldset className="tabs steps" aria-label="Etapas do fiado">
          {stepButton('customer', '1. Cliente', 'Dados e endereço', () => setStep('customer'))}
          {stepButton('terms', '2. Parcelas', 'Datas e juros', toTerms)}
        </fieldset>
        {props.fiscalOptions}
        {step === 'customer' ? (
          <CustomerStep
            customer={customer}
            searching={debtor.searching}
            onSearch={debtor.setSearching}
            onPick={debtor.pick}
            onNew={debtor.register}
            onEdit={debtor.edit}
          />
        ) : (
          <TermsStep terms={terms} schedule={schedule} fixedPrices={fixedTermPrices} onEdit={edit} />
        )}
      </section>
      <section className="aside">
        <Head
          above="FIADO DIGITAL COM CONTROLE"
          title={textOf(customer.name) || 'Venda agora, cobre com data e histórico'}
          below="O estoque baixa normalmente. O valor fica no cliente, gera parcelas e aparece nos alertas de cobrança."
        />
        <dl className="bill">
          <Line name="Valor da venda" strong>
            {moneyText(total)}
          </Line>
          <Line name="Juros combinados" strong>
            {moneyText(schedule.interestAmount)}
          </Line>
          <Line name="Total a receber" strong>
            {moneyText(schedule.totalDue)}
          </Line>
        </dl>
        {step === 'terms' && (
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
        {message && (
          <Notice type="error">
            <strong>Não foi possível concluir ainda</strong>
            <br />
            {message}
          </Notice>
        )}
      </section>
    </Modal>
  )
}
