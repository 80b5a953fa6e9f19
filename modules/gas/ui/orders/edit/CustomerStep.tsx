/*
 * Fills the customer part of an order draft. A customer is either found by search or created in a
 * dialog, and both ways end in `choose`, which writes the id and an address into the draft through
 * `edit`. The fields below then change that address in the draft only, without a call to save the
 * customer. As long as `customerId` is 0, neither the address nor the last orders are shown.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { Finder } from '../../../../../ui/quotes/editor/Finder'
import { rendererApi } from '../../../../../ui/shell/client'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { formatPhone } from '../../../../../ui/shell/words/formats'
import type { DeliveryCustomerRow } from '../../../main/customers/search'
import { CustomerDialog } from '../../customers/CustomerDialog'
import { CustomerFields } from '../../customers/CustomerFields'
import { addressBookOf, newCustomer, reachedAt } from '../../customers/customer'
import { LastOrders } from '../../customers/History'
import { useHistory } from '../../customers/use-history'
import type { Deliveries } from '../../frame/use-deliveries'
import type { Draft } from './draft'

/**
 * Upper limit for the rows offered by the finder.
 */
const mostFound = 8

/** Who gets the order, and the address that is printed on it. */
export function CustomerStep({
  screen,
  draft: { customerId, customer },
  edit,
}: {
  screen: Deliveries
  draft: Draft
  /**
   * Takes just the changed fields: choosing a customer passes two of them, typing in the address
   * only `customer`.
   */
  edit(change: Partial<Draft>): void
}) {
  // Holds the fields the dialog starts with, and undefined while it is closed. The plus key opens
  // it blank and a search without a hit opens it with the typed text, both only with
  // `canCustomers`.
  const [created, create] = useState<Fields>()
  // Stands outside any condition, as hooks must, and so also runs before a customer is chosen.
  const history = useHistory(customerId)
  // Id and address go into one `edit`, so the draft does not pair one customer's id with the
  // address of another. It takes rows from the search as well as what the dialog has saved, hence
  // the loose `Fields`.
  const choose = (chosen: Fields) => edit({ customerId: idOf(chosen.id), customer: addressBookOf(chosen) })

  async function search(text: string): Promise<DeliveryCustomerRow[]> {
    // Asks for a page of 24 by name and keeps the first 8 of it. An answer with 5 rows is passed
    // on whole. A failed request is not caught here but rejects the promise given to Finder.
    const { rows } = await rendererApi.invoke('gas:customers', { search: text, pageSize: 24, sort: 'name' })
    return rows.slice(0, mostFound)
  }

  return (
    <section>
      <Head above="1" title="Cliente e endereço da entrega">
        {screen.found?.canCustomers && (
          <IconButton icon={Plus} label="Novo cliente" onClick={() => create(newCustomer())} />
        )}
      </Head>
      <Finder
        label="Pesquisar cliente do pedido"
        placeholder="Buscar pelo telefone ou nome completo"
        adds
        search={search}
        rowKey={({ id }) => id}
        nothing="Nenhum cliente nesses filtros. Ajuste o período ou busque outro nome."
        onPick={row => {
          // The draft keeps what `addressBookOf` makes of the row, not the row itself.
          choose(row)
          return undefined
        }}
        onNothing={text => text && screen.found?.canCustomers && create(newCustomer(text))}
      >
        {row => (
          <span className="two">
            <b>{row.name}</b>
            <small className="quiet">
              {[formatPhone(reachedAt(row)), row.neighborhood].filter(Boolean).join(' · ')}
            </small>
          </span>
        )}
      </Finder>
      {customerId > 0 && (
        <>
          <p className="remark">
            Cliente selecionado. O endereço abaixo vale para este pedido e será impresso na entrega.
          </p>
          <div className="fields delivery-address">
            <CustomerFields value={customer} onChange={customer => edit({ customer })} />
          </div>
          <LastOrders of={history} name={textOf(customer.name)} />
        </>
      )}
      {created && (
        <CustomerDialog screen={screen} customer={created} onSaved={choose} onClose={() => create(undefined)} />
      )}
    </section>
  )
}
