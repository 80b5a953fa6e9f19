/*
 * Shows the customer of the order and passes each press on to its parent through callbacks; it
 * keeps no state of its own.
 */
import { History, UserRoundPlus } from 'lucide-react'
import { idOf, textOf } from '../../../../common/fields'
import type { CheckoutCustomer } from '../../../../common/selling/sale'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { formatPhone } from '../../../../ui/shell/words/formats'

export type CustomerStripProps = {
  customer: CheckoutCustomer
  disabled?: boolean
  /** The next key belongs here: nobody was chosen, or the driver could not call them. */
  next?: boolean
  onSelect(): void
  onCreate(): void
  /**
   * Left out, there is no history button; given, the button still waits until a customer is
   * chosen.
   */
  onHistory?(): void
}

/** Whose order it is. */
export function CustomerStrip524({ customer, disabled, next, onSelect, onCreate, onHistory }: CustomerStripProps) {
  // An id above 0 counts as chosen. A name without such an id is still displayed, but the button
  // goes on saying Selecionar cliente.
  const chosen = idOf(customer.id) > 0
  // When next is false the data-door-next attribute is left off entirely, since a selector for the
  // attribute would also match the value "false".
  return (
    <section className="door-customer" aria-label="Cliente desta venda">
      <p className="two">
        <small className="quiet">CLIENTE DO PEDIDO</small>
        <span>
          <strong>{textOf(customer.name) || 'Selecione um cliente'}</strong>{' '}
          {customer.phone && <span className="quiet">{formatPhone(textOf(customer.phone))}</span>}
        </span>
      </p>
      {chosen && onHistory && (
        <Button look="ghost" icon={History} disabled={disabled} onClick={onHistory}>
          Histórico
        </Button>
      )}
      <Button look="ghost" icon={UserRoundPlus} disabled={disabled} onClick={onCreate}>
        Cadastrar
      </Button>
      <Button data-door-next={next || undefined} disabled={disabled} onClick={onSelect}>
        {chosen ? 'Trocar cliente' : 'Selecionar cliente'}
      </Button>
    </section>
  )
}
