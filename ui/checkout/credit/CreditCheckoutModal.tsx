import './credit.css'
import { type FormEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { idOf, textOf } from '../../../common/pricing/fields'
import type { CheckoutCustomer, CreditTerms } from '../../../common/sale'
import { digitsOf } from '../../../common/text'
import type { FoundCustomer } from '../../customers/picker/use-customer-search'
import { emptyCheckoutCustomer } from '../../pos/drafts'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { submitOnEnter } from '../sale/dialogs/use-apply'
import { checkoutCustomerOf } from '../sale/parties'
import { CustomerStep } from './CustomerStep'
import { buildInstallmentSchedule } from './schedule'
import { TermsStep } from './TermsStep'
import { type CreditDefaults, isAdminPin, refusedDebtor, startingTerms, type WorkingTerms, withDefaults } from './terms'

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

const focusLater = (selector: string, delay = 50) =>
  setTimeout(() => {
    const field = document.querySelector<HTMLElement>(`.credit-form ${selector}`)
    field?.focus()
    if (field instanceof HTMLInputElement) field.select()
  }, delay)

/** A sale that is paid later: who owes it, until when, and who allows it. */
export function CreditCheckoutModal(props: CreditCheckoutModalProps) {
  const { customer, setCustomer, defaults, total, busy, fixedTermPrices, onClose } = props
  const [step, setStep] = useState<'customer' | 'terms'>('customer')
  const [searching, setSearching] = useState(!idOf(customer.id) && !textOf(customer.name))
  const [terms, setTerms] = useState(() => startingTerms(defaults, customer, fixedTermPrices))
  const [message, setMessage] = useState('')
  const [saving, setSaving] = useState(false)
  const edited = useRef(new Set<string>())
  // Beside the state: a second press comes before the screen is drawn again.
  const working = useRef(false)

  useEffect(
    () => setTerms(known => withDefaults(known, defaults, edited.current, fixedTermPrices)),
    [defaults, fixedTermPrices],
  )

  // The payment below opens in the same moment and asks for the focus as well; the question on top gets it.
  const opened = useRef(false)
  useEffect(() => {
    const first = !opened.current
    opened.current = true
    if (!searching && !first) return
    const timer = focusLater(searching ? '.debtor input' : '.next', 70)
    return () => clearTimeout(timer)
  }, [searching])

  const { installments, interestPercent, interestMode, firstDueDate, installmentDueDates, dueDays } = terms
  const schedule = useMemo(
    () =>
      buildInstallmentSchedule({
        principal: total,
        installments,
        interestPercent,
        interestMode,
        firstDueDate,
        dueDates: installmentDueDates,
        intervalDays: dueDays || 30,
      }),
    [total, installments, interestPercent, interestMode, firstDueDate, installmentDueDates, dueDays],
  )

  function edit(change: Partial<WorkingTerms>) {
    for (const field of Object.keys(change)) edited.current.add(field)
    setTerms(known => ({ ...known, ...change }))
  }

  function editCustomer(change: Partial<CheckoutCustomer>) {
    const registered = idOf(customer.id) > 0
    setCustomer({
      ...customer,
      ...change,
      dirty: Boolean(customer.dirty) || registered,
      save: Boolean(customer.save) || !registered,
    })
    if (change.phone !== undefined) setTerms(known => ({ ...known, whatsapp: change.phone! }))
  }

  function pick(row: FoundCustomer) {
    const chosen = checkoutCustomerOf(row)
    setCustomer(chosen)
    setTerms(known => ({ ...known, whatsapp: chosen.phone ?? '' }))
    setSearching(false)
    setMessage('')
    // The customer is known: the next key belongs to the terms.
    focusLater('.next')
  }

  function register(name: string) {
    setCustomer({ ...emptyCheckoutCustomer, name, save: true })
    setTerms(known => ({ ...known, whatsapp: '' }))
    setSearching(false)
    setMessage('')
    focusLater(name ? '[name="phone"]' : '[name="name"]', 30)
  }

  /** False when somebody still has to be named; the field that is wrong then has the focus. */
  function checkDebtor(): boolean {
    const refusal = refusedDebtor(customer, terms.whatsapp || (customer.phone ?? ''))
    setMessage(refusal?.message ?? '')
    if (!refusal) return true
    setStep('customer')
    if (!searching) focusLater(`[name="${refusal.field}"]`, 30)
    return false
  }

  /** Stores somebody new, and what was changed of somebody known. */
  async function saveDebtor(): Promise<boolean> {
    if (idOf(customer.id) && !customer.dirty && !customer.save) return true
    setSaving(true)
    try {
      const saved = await rendererApi.invoke('checkout:customer-save', customer)
      setCustomer({ ...customer, id: saved.id, dirty: false, save: false })
      return true
    } catch (failure) {
      setMessage(errorMessage(failure, 'Não foi possível salvar o cliente.'))
      return false
    } finally {
      setSaving(false)
    }
  }

  async function toTerms() {
    if (!checkDebtor() || !(await saveDebtor())) return
    setSearching(false)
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
    if (!checkDebtor() || !(await saveDebtor())) return
    try {
      await props.onConfirm({
        ...terms,
        interestPercent: fixedTermPrices ? 0 : interestPercent,
        whatsapp: terms.whatsapp || customer.phone,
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

  const rests = busy || saving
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
      className="side credit-form"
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
            disabled={step === 'customer' && searching}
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
            searching={searching}
            onSearch={setSearching}
            onPick={pick}
            onNew={register}
            onEdit={editCustomer}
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
          <Sum name="Valor da venda">{total}</Sum>
          <Sum name="Juros combinados">{schedule.interestAmount}</Sum>
          <Sum name="Total a receber">{schedule.totalDue}</Sum>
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

const Sum = ({ name, children }: { name: string; children: number }) => (
  <div>
    <dt>{name}</dt>
    <dd>
      <b>{moneyText(children)}</b>
    </dd>
  </div>
)
