import { useState } from 'react'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { shortestCode } from '../../shell/scanner/codes'
import { formatQuantity3 } from '../../shell/words/formats'
import { handleProductScan } from '../cart/scan'
import type { OpenQuestion } from '../types'
import { answer, closeQuestion } from './answer'

/** Which size, colour or portion. Typing narrows, the arrow keys choose, Enter takes it. */
export function VariantChooser({ question }: { question: OpenQuestion }) {
  const [search, setSearch] = useState('')
  // By what it is: a code that is read passes through the search, and must not move the choice.
  const [marked, setMarked] = useState(0)
  const { product } = question
  const words = foldSearchText(search)
  const variants = listOf(product.variants)
    .filter(({ active }) => active !== 0 && active !== false)
    .filter(({ name, sku, barcode }) => foldSearchText([name, sku, barcode].map(textOf).join(' ')).includes(words))
  const chosen = Math.max(
    0,
    variants.findIndex(({ id }) => idOf(id) === marked),
  )
  const choose = (variant: Fields) => answer(question, { selected_variant: variant }, question.quantity)

  /** Another product was read before this one was answered: it is sold as well, and this one goes on waiting. */
  function sellNext() {
    setSearch('')
    handleProductScan(search, true)
  }

  return (
    <Modal title={textOf(product.name)} onClose={closeQuestion} wide>
      <SearchInput
        label="Buscar variação"
        placeholder="Tamanho, cor ou código"
        value={search}
        onChange={setSearch}
        autoFocus
        onKeyDown={event => {
          if (event.key === 'Enter' && !variants.length) {
            event.currentTarget.select()
            if (search.length >= shortestCode && /^\S*\d\S*$/.test(search)) sellNext()
          }
          const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
          const variant = variants[chosen]
          if (!variant || (!step && event.key !== 'Enter')) return
          event.preventDefault()
          if (step) setMarked(idOf(variants[Math.max(0, Math.min(variants.length - 1, chosen + step))]!.id))
          else choose(variant)
        }}
      />
      {variants.length > 0 ? (
        <div className="menu">
          {variants.map((variant, index) => (
            <MenuEntry
              key={idOf(variant.id)}
              small={[textOf(variant.sku), `Estoque ${formatQuantity3(variant.stock)}`].filter(Boolean).join(' • ')}
              amount={moneyText(numberOf(variant.price) || product.regular_price || product.price)}
              aria-current={index === chosen ? 'step' : undefined}
              onClick={() => choose(variant)}
            >
              {textOf(variant.name)}
            </MenuEntry>
          ))}
        </div>
      ) : (
        <EmptyState title="Nenhuma variação encontrada" text="Procure por outro tamanho, cor ou código." />
      )}
    </Modal>
  )
}
