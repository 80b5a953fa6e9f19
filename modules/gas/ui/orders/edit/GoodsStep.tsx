/*
 * Lists the goods of the draft, asks who pays for added containers and searches for more products.
 * It keeps no state: each action has the functions of the draft work out new lines, hands them to
 * `edit`, and shows what comes back as props. A container's line has no field for its quantity,
 * because `withQuantity` moves it along with its product, but it can be removed by itself.
 */
import { X } from 'lucide-react'
import type { Ref } from 'react'
import { Finder } from '../../../../../ui/quotes/editor/Finder'
import { rendererApi } from '../../../../../ui/shell/client'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { moneyText } from '../../../../../ui/shell/kit/fields/money-text'
import { NumberInput } from '../../../../../ui/shell/kit/fields/NumberInput'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { warn } from '../../../../../ui/shell/kit/notices/warn'
import { formatCents, formatQuantity3 } from '../../../../../ui/shell/words/formats'
import { ContainerQuestion } from '../../till/ContainerQuestion'
import { nameOf } from '../order'
import {
  addedContainers,
  type Draft,
  type DraftLine,
  withContainers,
  without,
  withProduct,
  withQuantity,
} from './draft'

/**
 * Cuts the list after the answer has arrived; the request carries only the text.
 */
const mostFound = 12

/** What is in the order. A container's price goes with its product. */
export function GoodsStep({
  draft,
  edit,
  fromTill,
  question,
}: {
  draft: Draft
  edit(change: Partial<Draft>): void
  /** There goods are also sold by weight, and containers are charged. */
  fromTill: boolean
  /**
   * Ends up on the container question, which is there only while added containers cost something.
   * Whoever uses it has to expect null.
   */
  question: Ref<HTMLFieldSetElement>
}) {
  const { items, containers } = draft
  // Counts the containers of new lines whether they are paid or not, so the question stays visible
  // after an answer and can be answered differently. Two gallons at 25 a container give 50.
  const price = addedContainers(draft)
  // The line must be the very object from `items`, since `withQuantity` finds it by identity.
  const change = (line: DraftLine, quantity: number) => edit({ items: withQuantity(items, line, quantity) })
  // Where the order is not from the till, the container is dropped from each product found.
  // Without it a new line brings no container price, and the question doesn't come up.
  const search = async (text: string) =>
    (await rendererApi.invoke('gas:products', { search: text }))
      .slice(0, mostFound)
      .map(product => (fromTill ? product : { ...product, container: null }))

  // New lines have no id yet and take their key from their position. Prices are in reais, hence
  // the factor of 100 before `formatCents`.
  return (
    <section>
      <Head above="2" title="Produtos do pedido" />
      <ul className="bill">
        {items.map((line, at) => (
          <li key={line.id ?? `new ${at}`}>
            <span className="two">
              {nameOf(line)}
              <small>{line.charge ? 'Acompanha o produto' : `${formatCents(line.price * 100)} cada`}</small>
            </span>
            {line.charge ? (
              formatQuantity3(line.quantity)
            ) : (
              <NumberInput
                ariaLabel={`Quantidade de ${line.name}`}
                step={1}
                decimals={fromTill ? 3 : 0}
                min={fromTill ? 0.001 : 1}
                max={10_000}
                value={line.quantity}
                onValueChange={quantity => change(line, quantity)}
              />
            )}
            <b>{moneyText(line.price * line.quantity)}</b>
            <IconButton icon={X} label={`Remover ${line.name}`} onClick={() => edit(without(draft, line))} />
          </li>
        ))}
      </ul>
      {price > 0 && (
        <ContainerQuestion
          ref={question}
          price={price}
          answer={containers}
          onAnswer={containers => edit({ containers, items: withContainers(items, containers) })}
        />
      )}
      <Finder
        label="Buscar produtos de gás e acessórios"
        placeholder="Buscar gás, água ou acessórios cadastrados"
        adds
        listsAll
        search={search}
        rowKey={({ id, variant_id }) => `${id} ${variant_id}`}
        nothing="Nenhum produto por unidade encontrado. Cadastre gás e acessórios na área Produtos do PDV."
        onPick={product => {
          // Null passes this check, and no count is shown for it; 0.5 is refused like 0. Only the
          // lines are changed here: the answer on containers stays, and after 'paid' `withProduct`
          // adds the container's line at once.
          if (product.available !== null && product.available < 1) warn(`${product.name}: nenhum disponível.`)
          else edit({ items: withProduct(draft, product) })
          return undefined
        }}
        onNothing={() => {}}
      >
        {product => (
          <>
            <span className="two">
              <b>{nameOf(product)}</b>
              {product.available !== null && (
                <small className="quiet">{formatQuantity3(product.available)} disponível(is)</small>
              )}
            </span>
            <b className="amount">{moneyText(product.price)}</b>
          </>
        )}
      </Finder>
    </section>
  )
}
