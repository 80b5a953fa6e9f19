import { Plus, X } from 'lucide-react'
import { flushSync } from 'react-dom'
import type { Negotiation } from '../../../../common/purchasing/import'
import type { InvoiceInstallment } from '../../../../common/purchasing/invoice'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { isInInstallments, withMode, withOneMore, withoutInstallment } from '../model/negotiation'

const modes = [
  ['paid', 'Pago à vista'],
  ['payable', 'Compra a prazo'],
  ['receivable', 'Crédito a receber'],
  ['none', 'Sem lançamento'],
] as const

const hints: Record<Negotiation['financialMode'], string> = {
  paid: 'Registra em Contas a pagar como quitado.',
  payable: 'Cria parcelas abertas em Contas a pagar.',
  receivable: 'Cria valores a receber do fornecedor.',
  none: 'Importa nota e estoque sem mexer no Financeiro.',
}

/** When and how the invoice is paid. */
export function PaymentPart({
  negotiation,
  total,
  today,
  onChange,
}: {
  negotiation: Negotiation
  total: number
  today: string
  onChange(negotiation: Negotiation): void
}) {
  const { financialMode: mode, financialInstallments: installments } = negotiation
  const set = (change: Partial<Negotiation>) => onChange({ ...negotiation, ...change })
  const edit = (at: number, change: Partial<InvoiceInstallment>) =>
    set({
      financialInstallments: installments.map((installment, place) =>
        place === at ? { ...installment, ...change } : installment,
      ),
    })
  return (
    <>
      <ChoiceField
        label="Como esta nota será liquidada?"
        value={mode}
        choices={modes}
        onChange={mode => onChange(withMode(negotiation, mode, total))}
      />
      <small className="quiet">{hints[mode]}</small>
      {mode === 'paid' && (
        <Field label="Data do pagamento">
          <input
            type="date"
            className="input"
            value={negotiation.paymentDate}
            onChange={event => set({ paymentDate: event.target.value })}
          />
        </Field>
      )}
      {isInInstallments(negotiation) && (
        <fieldset className="installments" aria-label="Parcelas e vencimentos">
          {installments.map((installment, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are told apart by their place.
            <div key={at}>
              <span>{at + 1}ª</span>
              <input
                type="date"
                className="input"
                aria-label={`Vencimento da ${at + 1}ª parcela`}
                value={installment.dueDate}
                onChange={event => edit(at, { dueDate: event.target.value })}
              />
              <MoneyInput
                ariaLabel={`Valor da ${at + 1}ª parcela`}
                value={installment.amount}
                onValueChange={amount => edit(at, { amount: amount ?? 0 })}
              />
              <IconButton
                icon={X}
                label="Remover parcela"
                disabled={installments.length === 1}
                onClick={() => onChange(withoutInstallment(negotiation, at))}
              />
            </div>
          ))}
          <Button
            look="ghost"
            icon={Plus}
            onClick={({ currentTarget }) => {
              flushSync(() => onChange(withOneMore(negotiation, total, today)))
              currentTarget.previousElementSibling?.querySelector('input')?.focus()
            }}
          >
            Adicionar parcela
          </Button>
        </fieldset>
      )}
      {mode !== 'none' && (
        <>
          <Field label="Condição de negociação">
            <input
              className="input"
              autoComplete="off"
              placeholder="Ex.: 30/60 dias, boleto, PIX..."
              value={negotiation.paymentTerms}
              onChange={event => set({ paymentTerms: event.target.value })}
            />
          </Field>
          <Field label={mode === 'paid' ? 'Forma usada no pagamento' : 'Forma prevista'}>
            <input
              className="input"
              autoComplete="off"
              placeholder="Dinheiro, PIX, boleto..."
              value={negotiation.paymentMethod}
              onChange={event => set({ paymentMethod: event.target.value })}
            />
          </Field>
        </>
      )}
    </>
  )
}
