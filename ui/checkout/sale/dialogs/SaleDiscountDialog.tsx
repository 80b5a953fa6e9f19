import { type FormEvent, useEffect, useRef, useState } from 'react'
import { positive } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { adjustmentAmount } from '../../../../common/pricing/totals'
import { digitsOf } from '../../../../common/text'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Field } from '../../../shell/kit/fields/Field'
import { PinInput495 } from '../../../shell/kit/fields/PinInput495'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Notice } from '../../../shell/kit/notices/Notice'
import type { SaleDiscount } from '../adjustments'
import { AmountOrPercent } from './AmountOrPercent'
import { submitOnEnter, useApply } from './use-apply'

export type SaleDiscountDialogProps = {
  /** What a percentage is taken of. */
  subtotal: number
  /** The discount by hand that the sale has now. */
  current: number
  purchaseTotal: number
  alreadyPaid: number
  /** What is left to pay with this discount. */
  previewPayable(discount: number): number
  onClose(): void
  onConfirm(discount: SaleDiscount): Promise<unknown>
}

const usual = [
  ['5%', 'percent', 5],
  ['10%', 'percent', 10],
  ['15%', 'percent', 15],
  ['R$ 5', 'fixed', 5],
  ['R$ 10', 'fixed', 10],
] as const

const percentText = (percent: number) => `${percent.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%`

/** Takes something off the whole sale. Only an owner or administrator may. */
export function SaleDiscountDialog(props: SaleDiscountDialogProps) {
  const { subtotal, current, purchaseTotal, alreadyPaid, previewPayable, onClose } = props
  const [mode, setMode] = useState<SaleDiscount['mode']>('fixed')
  const [value, setValue] = useState(current)
  const [reason, setReason] = useState('')
  const [pin, setPin] = useState('')
  const { busy, error, run } = useApply(props.onConfirm)
  const typedPin = useRef<HTMLInputElement>(null)
  // Nobody mends hidden figures: what is typed next takes their place.
  useEffect(() => {
    if (error) typedPin.current?.select()
  }, [error])

  const { amount } = adjustmentAmount(subtotal, mode, value)
  const payable = roundCurrency(positive(previewPayable(amount)))
  const others = roundCurrency(positive(subtotal - amount - payable))
  const choose = (nextMode: SaleDiscount['mode'], next: number) => {
    setMode(nextMode)
    setValue(next)
  }

  function submit(event: FormEvent) {
    event.preventDefault()
    event.stopPropagation()
    run({ mode, value, reason: reason.trim(), pin }, 'Não foi possível aplicar o desconto.')
  }
  const remove = () =>
    run(
      { mode: 'fixed', value: 0, reason: 'Desconto removido no checkout', pin },
      'Não foi possível remover o desconto.',
    )

  return (
    <Modal
      title="Desconto da venda"
      wide
      topLayer
      onClose={busy ? () => {} : onClose}
      onKeyDown={submitOnEnter}
      form={{ onSubmit: submit }}
      footer={
        <>
          <Button onClick={onClose} disabled={busy}>
            Cancelar
          </Button>
          {current > 0 && (
            <Button onClick={remove} disabled={busy}>
              Remover desconto
            </Button>
          )}
          <Button type="submit" look="primary" busy={busy && 'Aplicando...'}>
            {amount > 0 ? `Aplicar ${currency(amount)}` : 'Continuar sem desconto'}
          </Button>
        </>
      }
    >
      <div className="figures three" aria-live="polite">
        <Figure name="Total da compra" hint="Antes deste desconto">
          {currency(purchaseTotal)}
        </Figure>
        <Figure
          name="Desconto da venda"
          hint={`${percentText(mode === 'percent' ? value : subtotal > 0 ? (amount / subtotal) * 100 : 0)} de desconto`}
        >
          − {currency(amount)}
        </Figure>
        <Figure name="Total a pagar" hint="Com o desconto informado">
          {currency(payable)}
        </Figure>
      </div>
      {(alreadyPaid > 0 || others > 0) && (
        <p className="caption quiet">
          {[
            alreadyPaid > 0 && `Já recebido: ${currency(alreadyPaid)}`,
            others > 0 && `Outros abatimentos: ${currency(others)}`,
          ]
            .filter(Boolean)
            .join(' • ')}
        </p>
      )}
      <div className="fields">
        <AmountOrPercent of="desconto" mode={mode} value={value} onChange={choose} usual={usual} />
        <div className="adjustment">
          <Field label="Motivo / observação (opcional)">
            <input
              className="input"
              maxLength={180}
              placeholder="Ex.: negociação no balcão"
              value={reason}
              onChange={event => setReason(event.target.value)}
            />
          </Field>
          <Field label="PIN do proprietário ou administrador">
            <PinInput495
              ref={typedPin}
              autoComplete="one-time-code"
              minLength={4}
              required
              placeholder="Digite o PIN para autorizar"
              value={pin}
              onChange={event => setPin(digitsOf(event.target.value))}
            />
          </Field>
          <Notice type="error">{error}</Notice>
        </div>
      </div>
    </Modal>
  )
}
