/*
 * Shows one supplier from the list beside it, with the keys to act on him. Name, contact and sums
 * come from the list's row and are there at once, while the roll of bills or purchases waits for
 * the detail request. Each key's id leads through a lookup table to its action: messages are
 * started from here, the rest is left to the parent's callbacks.
 */
import { Mail, MessageCircle, Pencil, ShoppingCart, Tags, Trash2, X } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import type { SupplierOverviewRow } from '../../../main/stock/suppliers/types'
import { HistoryRoll } from '../../customers/list/HistoryRoll'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { useRequest } from '../../shell/request'
import { phoneOf, writeEmail, writeWhatsApp } from '../contact'
import { lastPurchases, openBills } from './lines'
import { identityOf } from './SupplierListing'
import { useReloadOn } from './use-reload-on'

/** The supplier who was pressed in the list: what he is still to be paid, and how to reach him. */
export function ChosenSupplier({
  supplier,
  onClose,
  onPrices,
  onEdit,
  onPurchase,
  onRemove,
}: {
  supplier: SupplierOverviewRow
  onClose(): void
  onPrices(): void
  /**
   * The optional callbacks decide what is offered: without one, its button or key isn't drawn.
   */
  onEdit?(): void
  onPurchase?(): void
  onRemove?(): void
}) {
  const { data, error, reload } = useRequest('supplier:detail', { id: supplier.id })
  useReloadOn(supplier, reload)
  // Undefined until the detail has come. An empty list is a different case: with no open bills the
  // roll falls back to the last purchases, and its label changes with it.
  const bills = data && openBills(data)
  // Its names must match the ids in the keys below. An id without an action does nothing when
  // pressed, since the call is optional.
  const press: Record<string, (() => void) | undefined> = {
    whatsapp: () => writeWhatsApp(supplier),
    email: () => writeEmail(supplier),
    purchase: onPurchase,
    prices: onPrices,
    remove: onRemove,
  }
  // The WhatsApp key keeps its place and is disabled without a phone number, whereas the e-mail
  // key vanishes without an address. Entries that are false are filtered out before Keys gets
  // them.
  const keys: (KeyChoice | false)[] = [
    { id: 'whatsapp', label: 'WhatsApp', icon: MessageCircle, disabled: !phoneOf(supplier) },
    textOf(supplier.email) !== '' && { id: 'email', label: 'E-mail', icon: Mail },
    !!onPurchase && { id: 'purchase', label: 'Compra', icon: ShoppingCart, title: 'Registrar compra' },
    { id: 'prices', label: 'Preços', icon: Tags, title: 'Produtos e preços deste fornecedor' },
    !!onRemove && {
      id: 'remove',
      label: 'Excluir',
      icon: Trash2,
      shortcut: 'Delete',
      title: 'Remover fornecedor',
    },
  ]
  // Both figures are taken from the row, so they show even when the detail request fails.
  const sums: [string, string | number][] = [
    ['Compras', supplier.purchase_count],
    ['A pagar', moneyText(supplier.open_payables)],
  ]
  return (
    <section className="aside" aria-label="Fornecedor escolhido">
      <Head
        above={identityOf(supplier)}
        title={supplier.name}
        below={[phoneText(phoneOf(supplier)), textOf(supplier.contact_name)].filter(Boolean).join(' • ')}
      >
        <span className="tools">
          {onEdit && <IconButton icon={Pencil} label="Editar fornecedor" onClick={onEdit} />}
          <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
        </span>
      </Head>
      <HistoryRoll
        label={bills?.length ? 'Contas a pagar' : 'Últimas compras'}
        lines={bills?.length ? bills : data && lastPurchases(data)}
        error={error}
        nothing="Sem compras registradas"
        expected={3}
      />
      <dl className="sums">
        {sums.map(([name, text]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
      <Keys label="Este fornecedor" keys={keys.filter(key => key !== false)} onPress={id => press[id]?.()} />
    </section>
  )
}
