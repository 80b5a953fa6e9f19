import { Banknote, type LucideIcon, QrCode, TicketPercent } from 'lucide-react'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Field } from '../../shell/kit/fields/Field'
import { ReturningCustomer } from '../dialogs/ReturningCustomer'
import type { SaleReturn, Settlement } from './use-sale-return'

const settlements: readonly [Settlement, LucideIcon, string, string][] = [
  ['credit', TicketPercent, 'Crédito', 'Saldo para outra compra ou OS'],
  ['cash', Banknote, 'Dinheiro', 'Saída de dinheiro do caixa'],
  ['pix', QrCode, 'PIX', 'Registrar o PIX já realizado'],
]

/** Who gets what back, and why. */
export function SettlementEntry({ state: { customer, setCustomer, form, change } }: { state: SaleReturn }) {
  return (
    <>
      <Field label="Cliente da devolução">
        <ReturningCustomer value={customer} onChange={setCustomer} />
      </Field>
      <fieldset className="menu settlement" aria-label="Como devolver ao cliente?">
        <legend>Como devolver ao cliente?</legend>
        {settlements.map(([settlement, icon, name, text]) => (
          <MenuEntry
            key={settlement}
            icon={icon}
            small={text}
            aria-pressed={form.settlement === settlement}
            onClick={() => change({ settlement, adminPin: '', refunded: false })}
          >
            {name}
          </MenuEntry>
        ))}
      </fieldset>
      <Field label="Motivo / observação">
        <textarea
          className="input"
          rows={2}
          maxLength={1000}
          placeholder="Descreva o motivo da devolução"
          value={form.notes}
          onChange={event => change({ notes: event.target.value })}
        />
      </Field>
      <small className="quiet">
        {form.settlement === 'credit'
          ? 'Qualquer pessoa com o código pode usar o crédito total em uma única compra no caixa de origem. A compra precisa ser igual ou maior que o crédito, sem troco em dinheiro.'
          : 'Exige PIN do administrador. Não gera crédito. O PIX é feito pelo operador no banco; aqui fica o registro do reembolso.'}
      </small>
    </>
  )
}
