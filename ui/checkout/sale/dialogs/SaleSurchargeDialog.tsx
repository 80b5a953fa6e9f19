import { type FormEvent, useState } from 'react'
import { currency, roundCurrency } from '../../../../common/money'
import { adjustmentAmount } from '../../../../common/pricing/totals'
import type { SurchargeCategory } from '../../../../common/selling/sale'
import { Button } from '../../../shell/kit/buttons/Button'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { type SaleSurcharge, SURCHARGE_CATEGORIES, surchargeCategory, surchargeLabel } from '../adjustments'
import { AmountOrPercent } from './AmountOrPercent'
import { submitOnEnter, useApply } from './use-apply'

export type SaleSurchargeDialogProps = {
  subtotal: number
  currentMode: string
  currentValue: number
  currentCategory: string
  currentLabel: string
  onClose(): void
  onConfirm(surcharge: SaleSurcharge): Promise<unknown>
}

const usual = [10, 20, 30, 100].map(percent => [`+${percent}%`, 'percent', percent] as const)
const categories = Object.entries(SURCHARGE_CATEGORIES) as [SurchargeCategory, { label: string }][]

/** Adds freight, packaging or a fee to the sale, under its own name. */
export function SaleSurchargeDialog(props: SaleSurchargeDialogProps) {
  const { subtotal, currentValue, onClose } = props
  const [mode, setMode] = useState<SaleSurcharge['mode']>(props.currentMode === 'fixed' ? 'fixed' : 'percent')
  const [value, setValue] = useState(currentValue)
  const [category, setCategory] = useState(surchargeCategory(props.currentCategory))
  const [label, setLabel] = useState(props.currentLabel)
  const { busy, error, run } = useApply(props.onConfirm)

  const { amount } = adjustmentAmount(subtotal, mode, value)
  const kind = SURCHARGE_CATEGORIES[category].label
  const choose = (nextMode: SaleSurcharge['mode'], next: number) => {
    setMode(nextMode)
    setValue(next)
  }

  function submit(event: FormEvent) {
    event.preventDefault()
    event.stopPropagation()
    run({ mode, value, category, label: label.trim() }, 'Não foi possível aplicar o acréscimo.')
  }
  const remove = () =>
    run({ mode: 'percent', value: 0, category: 'other', label: '' }, 'Não foi possível remover o acréscimo.')

  return (
    <Modal
      title="Frete, embalagem ou taxa"
      wide
      topLayer
      className="sale-surcharge-modal-r2070"
      onClose={busy ? () => {} : onClose}
      onKeyDown={submitOnEnter}
      form={{ onSubmit: submit }}
      footer={
        <>
          <Button onClick={onClose} disabled={busy}>
            Cancelar
          </Button>
          {currentValue > 0 && (
            <Button onClick={remove} disabled={busy}>
              Remover acréscimo
            </Button>
          )}
          <Button type="submit" look="primary" busy={busy && 'Aplicando...'}>
            {amount > 0 ? `Cobrar ${surchargeLabel(category, label)} · ${currency(amount)}` : 'Continuar sem acréscimo'}
          </Button>
        </>
      }
    >
      <Head
        above="CUSTO ADICIONAL"
        title="Identifique o que será cobrado"
        below="O valor aparece separado no comprovante e nos relatórios."
      >
        <b className="amount">+ {currency(amount)}</b>
      </Head>
      <Segmented
        label="Tipo do custo adicional"
        choices={categories.map(([key, { label: name }]) => ({ value: key, label: name }))}
        value={category}
        onChange={next => {
          setCategory(next)
          if (next !== 'other') setLabel('')
        }}
      />
      <div className="fields">
        <AmountOrPercent of="acréscimo" mode={mode} value={value} onChange={choose} usual={usual} />
        <div className="adjustment">
          <Field label="Descrição no comprovante (opcional)" hint={`Se ficar vazio, será usado “${kind}”.`}>
            <input
              className="input"
              maxLength={80}
              placeholder={category === 'other' ? 'Ex.: montagem, urgência ou taxa personalizada' : kind}
              value={label}
              onChange={event => setLabel(event.target.value)}
            />
          </Field>
          <dl className="bill">
            <Line name="Subtotal">{currency(subtotal)}</Line>
            <Line name="Acréscimo">{currency(amount)}</Line>
            <Line name="Total antes do desconto" strong>
              {currency(roundCurrency(subtotal + amount))}
            </Line>
          </dl>
          <Notice type="error">{error}</Notice>
        </div>
      </div>
    </Modal>
  )
}
