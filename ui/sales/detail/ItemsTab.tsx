/*
 * Lists the goods of a sale page by page, offers to return, exchange or edit them, and shows below
 * the containers linked to the sale. Prices pass through `goodsAsShown` for the whole sale and
 * then through `itemFacts` for each cell. Dialogs open over the sale through `dialogs`, whereas
 * other screens are reached through `go`, which puts the sale away first. What is offered depends
 * on `kind.obstacle`, on an authorized note and on which screens are open.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { ExchangeAction } from '../../returns/exchange/ExchangeAction'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatQuantity3 } from '../../shell/words/formats'
import { hasNote, itemFacts, type kindOf } from './facts'
import type { SaleDialogs } from './use-sale-dialogs'

/**
 * With 17 items there are three pages, and the last takes `slice(16, 24)`, which holds a single
 * row.
 */
const pageSize = 8

/** What was sold, and the containers that the customer still has. */
export function ItemsTab({
  details,
  kind,
  dialogs,
  onLeave,
}: {
  details: SaleDetailAnswer
  kind: ReturnType<typeof kindOf>
  dialogs: SaleDialogs
  /** Another screen opens: the sale is put away before. */
  onLeave(): void
}) {
  // The page that was asked for, not always the one shown: the list can shrink after a reread
  // while this number stays. Read `page` below instead.
  const [asked, setPage] = useState(1)
  const navigate = useNavigate()
  // Decides whether a product's name is a button that opens it for editing or plain text.
  const catalog = useScreenOpen('/produtos')
  // Decides where `Devolvido` leads: to the returns screen with the container, the sale and the
  // customer in the address, or else to the customer's own page.
  const returns = useScreenOpen('/devolucoes')
  const { sale, returnables } = details
  // Works on the whole sale because the surcharge is taken out of the item prices: with 10 percent
  // on top, an item stored at 11 shows as 10. Paging and row keys use this array too. An item
  // without an id is keyed by its place in the full list, so its key does not depend on the page.
  const items = goodsAsShown(sale, details.items)
  // An empty list still counts as one page. With zero pages, `page` would be 0 and the slice would
  // start at a negative index.
  const pages = Math.max(1, Math.ceil(items.length / pageSize))
  // Asked for page 3, with only 8 items left, this gives page 1. The buttons count on from this
  // value, so they never start from a page that is gone.
  const page = Math.min(asked, pages)
  // The order matters: the sale is put away before the address changes, so it does not stay open
  // behind the new screen.
  const go = (address: string) => {
    onLeave()
    navigate(address)
  }
  const columns: Column<Fields>[] = [
    { key: 'quantity', label: 'Qtd.', cell: item => <b>{itemFacts(item).quantity}x</b> },
    {
      key: 'name',
      label: 'Produto / serviço',
      // The name is a button only with a product id and an open catalog. `itemFacts` gives id 0
      // for a deleted product, so such an item falls to the plain text, where the tag tells why.
      cell: item => {
        const { name, code, productId, gone } = itemFacts(item)
        return (
          <span className="two">
            {productId && catalog ? (
              <button
                type="button"
                title="Abrir e editar este produto"
                onClick={() => go(`/produtos?edit=${productId}`)}
              >
                {name}
              </button>
            ) : (
              <span>
                {name} {gone && <Tag>Excluído do cadastro</Tag>}
              </span>
            )}
            <small className="quiet">{code}</small>
          </span>
        )
      },
    },
    { key: 'price', label: 'Valor unitário', number: true, cell: item => moneyText(itemFacts(item).price) },
    { key: 'total', label: 'Total', number: true, cell: item => <b>{moneyText(itemFacts(item).total)}</b> },
  ]
  // One obstacle hides the whole group of actions, and its reason stands under the heading unless
  // the sale is an online order. Editing asks for more than the other two: no obstacle to `correct
  // goods` and no authorized note.
  const obstacle = kind.obstacle('return goods')
  return (
    <>
      <Head above="ITENS DA VENDA" title="Produtos e quantidades" below={!kind.isOnline && obstacle}>
        {!obstacle && (
          <span className="sale-actions">
            <Button onClick={() => dialogs.show('return')}>Devolver produtos</Button>
            <ExchangeAction saleId={idOf(sale.id)} onDone={dialogs.reread} />
            {!kind.obstacle('correct goods') && !hasNote(details) && (
              <Button onClick={() => dialogs.show('items')}>Editar produtos</Button>
            )}
          </span>
        )}
      </Head>
      <Table
        columns={columns}
        rows={items.slice((page - 1) * pageSize, page * pageSize)}
        rowKey={item => String(item.id ?? items.indexOf(item as never))}
      />
      {pages > 1 && (
        <nav className="more" aria-label="Páginas dos itens">
          <Button disabled={page === 1} onClick={() => setPage(page - 1)}>
            Anterior
          </Button>
          <span>
            Página <b>{page}</b> de {pages}
          </span>
          <Button disabled={page === pages} onClick={() => setPage(page + 1)}>
            Próxima
          </Button>
        </nav>
      )}
      {returnables.length > 0 && (
        <section>
          <Head above="VASILHAMES DA VENDA" title="Pendências vinculadas ao cliente" />
          <ul className="bill">
            {returnables.map(container => (
              <li key={String(container.id)}>
                <span className="two">
                  {textOf(container.return_product_name)}
                  <small>{textOf(container.customer_name)}</small>
                </span>
                <b>
                  {formatQuantity3(container.quantity_remaining)} {textOf(container.unit)}
                </b>
                <ContainerState status={textOf(container.status)} />
                {['pending', 'partial'].includes(textOf(container.status)) && (
                  <Button
                    onClick={() =>
                      go(
                        returns
                          ? `/devolucoes?obligation=${idOf(container.id)}&sale=${idOf(sale.id)}&customer=${idOf(container.customer_id)}`
                          : // There somebody's PIN allows it.
                            `/clientes?detail=${idOf(container.customer_id)}`,
                      )
                    }
                  >
                    Devolvido
                  </Button>
                )}
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  )
}

/**
 * Matches two exact statuses and shows everything else as pending, so `partial` and an empty
 * status both read `Pendente`.
 */
function ContainerState({ status }: { status: string }) {
  if (status === 'returned') return <Tag type="success">Devolvido</Tag>
  return status === 'cancelled' ? <Tag type="error">Cancelado</Tag> : <Tag type="warning">Pendente</Tag>
}
