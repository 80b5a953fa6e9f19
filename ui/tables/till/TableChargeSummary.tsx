import './till.css'
import type { ReactNode } from 'react'
import { moneyText } from '../../shell/kit/fields/money-text'

const states = {
  dirty: 'Alterações aguardando salvamento',
  saving: 'Salvando itens da mesa…',
  checking: 'Conferindo os itens antes de cobrar…',
  error: 'Salvamento pendente. Tente salvar novamente; os itens continuam nesta aba.',
  saved: 'Itens atualizados',
}

export type ChargeState = keyof typeof states

/** Whose bill it is, what of it is paid, and whether it is stored. */
export function TableChargeSummary({
  name,
  count,
  state = 'saved',
  sums,
  children,
}: {
  name: string
  count: number
  state?: ChargeState
  /** Left out where the sums of the sale stand right below. */
  sums?: { subtotal: number; paid: number; total: number }
  children?: ReactNode
}) {
  const empty = count === 0 && state === 'saved'
  return (
    <section className="table-charge" aria-label="Resumo da cobrança da mesa" data-state={state}>
      <p className="two">
        <small>
          MESA / COMANDA • {count} {count === 1 ? 'item' : 'itens'}
        </small>
        <strong>{name || 'Conta da mesa'}</strong>
      </p>
      {children}
      {sums && (
        <dl>
          <div>
            <dt>Itens da mesa</dt>
            <dd>{moneyText(sums.subtotal)}</dd>
          </div>
          <div>
            <dt>Já recebido</dt>
            <dd>{moneyText(sums.paid)}</dd>
          </div>
          <div>
            <dt>A cobrar</dt>
            <dd>
              <b>{moneyText(sums.total)}</b>
            </dd>
          </div>
        </dl>
      )}
      <small role="status">{empty ? 'Mesa sem itens. Não há cobrança a iniciar.' : states[state]}</small>
    </section>
  )
}
