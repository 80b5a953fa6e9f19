import './till.css'
import type { Ref } from 'react'
import { currency } from '../../../../common/money'

export type ContainerAnswer = '' | 'paid' | 'unpaid'

const answers = [
  ['paid', 'Pagou o vasilhame', 'Entra na cobrança; continuar acompanhando a devolução.'],
  ['unpaid', 'Não pagou o vasilhame', 'Não entra na venda; cliente devolve ou acerta depois.'],
] as const

/** Whether the driver brings empties back is known before he leaves. */
export function ContainerQuestion({
  price,
  answer,
  onAnswer,
  disabled,
  ref,
}: {
  /** In reais, of all that are meant. */
  price: number
  answer: ContainerAnswer
  onAnswer(answer: ContainerAnswer): void
  disabled?: boolean
  ref?: Ref<HTMLFieldSetElement>
}) {
  return (
    <div className="door-containers">
      <strong>Vasilhame • {currency(price)}</strong>
      {/* The question itself has the focus: an Enter out of habit must not answer it. */}
      <fieldset
        ref={ref}
        className="tabs"
        aria-label="Vasilhame"
        tabIndex={-1}
        data-door-next={answer === '' || undefined}
      >
        {answers.map(([value, label, hint]) => (
          <button
            key={value}
            type="button"
            title={hint}
            aria-pressed={answer === value}
            disabled={disabled}
            onClick={() => onAnswer(value)}
          >
            {label}
          </button>
        ))}
      </fieldset>
    </div>
  )
}
