/*
 * Offers replacement pieces in two ways: a list that follows the typed text, and Enter, which
 * looks up the code at once and picks its piece. Both ask 'pos:products-page', turn the product
 * rows into pieces with piecesOf and end in pick.
 */
import { Plus } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Icon } from '../../shell/kit/buttons/Icon'
import { moneyText } from '../../shell/kit/fields/money-text'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { List } from '../../shell/kit/lists/List'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import { formatQuantity3 } from '../../shell/words/formats'
import { type OfferedPiece, piecesOf } from './offers'
import type { Exchange } from './use-exchange'

/**
 * Only the first 30 products are fetched, so a longer result has to be narrowed by typing more.
 */
const pageOf = (search: string) => ({ page: 1, pageSize: 30, search })

/** What the customer may take instead: one presses on it, or reads its code. */
export function PieceShelf({ state: { pick, busy } }: { state: Exchange }) {
  const [text, setText] = useState('')
  // The list waits for 250 ms without typing before it asks; pickTyped uses the text directly and
  // does not wait.
  const wanted = useDebouncedValue(text.trim(), 250)
  const found = useRequest('pos:products-page', pageOf(wanted))
  const pieces = { ...found, data: found.data?.rows.flatMap(piecesOf) }

  /** A scanner is faster than the list, and reads the next code before this one was found. */
  async function pickTyped(event: KeyboardEvent) {
    const code = text.trim()
    // Ctrl+Enter passes through, as it is the shortcut of the dialog's submit button. Plain Enter
    // is stopped below, even with an empty field.
    if (event.key !== 'Enter' || event.ctrlKey) return
    event.preventDefault()
    if (!code) return
    // Emptied before the request, so that the next scan does not run on behind this code.
    setText('')
    try {
      const { rows } = await rendererApi.invoke('pos:products-page', pageOf(code))
      // Two pieces are enough to tell a single match from several. Only a single one in stock is
      // picked; with several, nothing is announced and the list is left to choose from.
      const [only, another] = rows.flatMap(piecesOf)
      if (only && !another && only.stock > 0) return pick(only)
      if (!another) notify(only ? `${only.name}: sem estoque.` : `${code}: nada encontrado.`, 'warning')
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
    // Reached whenever nothing was picked, after a failure too. The code returns only to a field
    // that is still empty, so one scanned meanwhile is kept.
    setText(now => now || code)
  }

  return (
    <section className="piece-shelf">
      <h3>Peças que vão no lugar</h3>
      <SearchInput
        label="Buscar peça, tamanho, cor ou código"
        placeholder="Nome ou código de barras"
        value={text}
        onChange={setText}
        onKeyDown={pickTyped}
      />
      <List of={pieces} empty="Nenhuma peça encontrada">
        {piece => <Offer key={piece.key} piece={piece} disabled={!!busy} onPick={pick} />}
      </List>
    </section>
  )
}

function Offer({
  piece,
  disabled,
  onPick,
}: {
  piece: OfferedPiece
  disabled: boolean
  onPick(piece: OfferedPiece): void
}) {
  const { name, stock, price } = piece
  return (
    <button type="button" disabled={disabled || !(stock > 0)} onClick={() => onPick(piece)}>
      <span className="two">
        {name}
        <small>
          Estoque {formatQuantity3(stock)} • à vista {moneyText(price)}
        </small>
      </span>
      <Icon of={Plus} />
    </button>
  )
}
