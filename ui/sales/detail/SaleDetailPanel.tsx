/*
 * Opens one sale or online order in a large dialog: four figures on top, then tabs, of which one
 * is drawn at a time. `kindOf`, `debtFacts` and `cardsOf` work everything out from the same
 * details, so figures and tabs agree with each other. `state` holds which sale and which tab are
 * open, `dialogs` opens the further dialogs and rereads the sale after a change. An online order
 * also gets its control in the footer, its pickup code and `OrderTab` in place of `FiscalTab`.
 */
import { Tabs } from '../../shell/kit/choices/Tabs'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Figure } from '../../shell/kit/figures/Figure'
import { Loading } from '../../shell/kit/lists/Loading'
import { PickupCode } from '../../storefront/orders/PickupCode'
import { useWithOrderChange } from '../actions/online/change'
import { OnlineOrderControl } from '../actions/online/OnlineOrderControl'
import { orderOf } from '../actions/online/order'
import { momentOf, saleNumberOf } from '../list/row'
import { CreditTab } from './CreditTab'
import { FiscalTab } from './FiscalTab'
import { cardsOf, debtFacts, kindOf } from './facts'
import { ItemsTab } from './ItemsTab'
import { OrderTab } from './OrderTab'
import { PaymentTab } from './PaymentTab'
import type { OpenSaleState } from './use-open-sale'
import type { SaleDialogs } from './use-sale-dialogs'

/** Everything about one sale or online order, and all that can be done with it. */
export function SaleDetailPanel({
  state,
  dialogs,
  isHostAdministrator,
}: {
  state: OpenSaleState
  dialogs: SaleDialogs
  isHostAdministrator: boolean
}) {
  // Needs an open sale, as `SaleColumn` does. With no tab named, the items come first.
  const { known, tab = 'items' } = state.open!
  // Everything below reads this result and not `state.open.details`, so that a change to the order
  // shows in all parts alike. As a hook it has to run before the early return, on every render.
  const details = useWithOrderChange(state.open!.details)
  // `show` without a tab closes the panel. `ItemsTab` gets `state.close` instead, because it
  // leaves for another screen.
  const onClose = () => state.show()
  // Past this point the details are there, which `kindOf`, `debtFacts` and `cardsOf` rely on.
  if (!details)
    return (
      <Modal title="Carregando" extraWide className="sale-panel" onClose={onClose}>
        <Loading title="Abrindo pelo banco local..." />
      </Modal>
    )
  // Worked out once and passed down, so that the tabs judge origin and obstacles alike.
  const kind = kindOf(details, isHostAdministrator)
  const debt = debtFacts(details)
  const { origin, total, customer, payment } = cardsOf(details)
  // The credit tab is listed only where there is a debt. If it was asked for and there is none, as
  // may happen after a reread, the items show instead. Otherwise no tab would be selected, the
  // section would be empty and `initialFocus` would find nothing.
  const shown = tab === 'credit' && !debt ? 'items' : tab
  // The props that the tabs share. `refresh` is the same reread that `dialogs` carries, given by
  // itself to the tabs that pass it on.
  const section = { details, kind, dialogs, refresh: dialogs.reread }
  // The title lays the loaded sale over the list's row, so loaded fields win and the row fills in
  // those that the sale does not have.
  return (
    <Modal
      title={`${kind.isOnline ? 'Pedido' : 'Venda'} ${saleNumberOf({ ...known, ...details.sale })}`}
      extraWide
      className="sale-panel"
      initialFocus='[aria-selected="true"]'
      onClose={onClose}
      footer={kind.isOnline && <OnlineOrderControl details={details} refresh={dialogs.reread} />}
    >
      <div className="figures">
        <Figure name="ORIGEM" hint={origin.hint}>
          {origin.value}
        </Figure>
        <Figure
          name="TOTAL"
          hint={
            <>
              {total.hint && <span>{total.hint} • </span>}
              {momentOf(details.sale)}
            </>
          }
        >
          {total.value}
        </Figure>
        <Figure name="CLIENTE" hint={customer.hint}>
          {customer.value}
        </Figure>
        <Figure name="PAGAMENTO" hint={payment.hint}>
          {payment.value}
        </Figure>
      </div>
      {kind.isOnline && <PickupCode order={orderOf(details)} onChanged={dialogs.reread} />}
      <Tabs
        label="Partes da venda"
        panel="sale-part"
        value={shown}
        onChange={state.show}
        tabs={[
          {
            value: 'items',
            label: (
              <>
                Itens <b>{details.items.length}</b>
              </>
            ),
          },
          { value: 'payment', label: 'Pagamento' },
          ...(debt ? [{ value: 'credit' as const, label: debt.name }] : []),
          { value: 'flow', label: kind.isOnline ? 'Fluxo' : 'Fiscal' },
        ]}
      />
      <section id="sale-part" role="tabpanel" className="sale-part">
        {shown === 'items' && <ItemsTab {...section} onLeave={state.close} />}
        {shown === 'payment' && <PaymentTab {...section} onCredit={() => state.show('credit')} />}
        {shown === 'credit' && <CreditTab {...section} />}
        {shown === 'flow' && (kind.isOnline ? <OrderTab details={details} /> : <FiscalTab {...section} />)}
      </section>
    </Modal>
  )
}
