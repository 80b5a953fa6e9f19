import { Link2, LoaderCircle, Search, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Suggestions, suggesting } from '../../shell/kit/choices/Suggestions'
import { useEarlyEnter } from '../../shell/kit/choices/use-early-enter'
import { useMeant } from '../../shell/kit/fields/half-typed'
import { meantBy } from '../../shell/kit/fields/meant'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatQuantity3 } from '../../shell/words/formats'
import type { GoodsOption } from './options'
import { findGoods, useGoodsSearch } from './use-goods-search'

/** Links a line of an invoice to goods of the catalog: type over their name, choose from the list. */
export function GoodsField({
  name,
  onChoose,
  onClear,
  label = 'Vincular ao meu produto',
  placeholder = 'Nome, referência, código ou barras...',
  disabled = false,
}: {
  /** Of the goods that are linked; empty for none. */
  name: string
  /** `left`: who wrote it has gone on already, and the focus stays there. */
  onChoose(goods: GoodsOption, left?: boolean): void
  onClear?(): void
  label?: string
  placeholder?: string
  disabled?: boolean
}) {
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  /** What is being looked for; null while nobody looks. */
  const [term, setTerm] = useState<string | null>(null)
  const [left, leave] = useState(false)
  const [active, setActive] = useState(0)
  const { searching, rows, error } = useGoodsSearch(term)
  const open = term !== null && !left && !disabled
  const words = term?.trim() ?? ''
  /** Words that link the line to nothing. */
  const standing = words !== '' && words !== name
  const waitForAnswer = useEarlyEnter(searching, () => {
    const [only, another] = rows
    if (open && term.trim() && only && !another) choose(only)
  })

  useEffect(() => {
    input.current?.setCustomValidity(standing ? 'Pesquise e selecione um cadastro da lista.' : '')
  }, [standing])

  function look(text: string) {
    setTerm(text)
    leave(false)
    setActive(0)
    waitForAnswer(false)
  }
  function choose(goods: GoodsOption, left?: boolean) {
    setTerm(null)
    onChoose(goods, left)
  }
  const takeMeant = useMeant(input, standing && words, async () => {
    const found = await findGoods(words).catch(() => [])
    const [meant, another] = meantBy(words, found, ({ code }) => code)
    // Meanwhile somebody may have come back, and typed on or chosen.
    return meant && !another && input.current?.value === term ? () => choose(meant, true) : undefined
  })
  function clear() {
    setTerm(null)
    onClear?.()
    input.current?.focus()
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      if (open) setActive(at => Math.max(0, Math.min(rows.length - 1, at + step)))
      else look(term ?? name)
    }
    if (event.key === 'Enter' && open && !event.ctrlKey) {
      event.preventDefault()
      const goods = rows[active]
      if (goods) choose(goods)
      else if (searching) waitForAnswer(true)
    }
    if (event.key === 'Escape' && open) {
      // Only the search: the dialog around it, and all that was typed there, stays.
      event.preventDefault()
      event.stopPropagation()
      setTerm(null)
    }
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices that the focus has left.
    <div
      className="operation-lookup437"
      onBlur={event => {
        const elsewhere = !event.currentTarget.contains(event.relatedTarget)
        // Whoever looks something up in another window comes back to what was typed.
        if (!elsewhere || document.activeElement === event.target) return
        if (!standing) return setTerm(null)
        leave(true)
        takeMeant()
      }}
    >
      <div className="input">
        <Icon of={name && !open ? Link2 : Search} />
        <input
          ref={input}
          {...suggesting(listId, open, rows[active] && active)}
          aria-label={label}
          placeholder={placeholder}
          disabled={disabled}
          value={term ?? name}
          onClick={event => {
            if (open) return
            event.currentTarget.select()
            look(term ?? name)
          }}
          onChange={event => look(event.target.value)}
          onKeyDown={onKeyDown}
        />
        {open && searching && (
          <span className="lookup-state" aria-busy>
            <Icon of={LoaderCircle} />
          </span>
        )}
        {name && onClear && <IconButton icon={X} label="Remover vínculo" disabled={disabled} onClick={clear} />}
      </div>
      {open && (
        // A list that scrolls would be a stop of its own for Tab.
        <div tabIndex={-1} className="popup menu lookup-list">
          {searching && <p role="status">Buscando no catálogo...</p>}
          {!searching && !rows.length && (
            <p role={error ? 'alert' : 'status'}>{error || 'Nenhum produto encontrado.'}</p>
          )}
          <Suggestions
            id={listId}
            label={label}
            rows={rows}
            rowKey={({ productId, variantId }) => `${productId}:${variantId}`}
            active={active}
            onPoint={setActive}
            onPick={choose}
          >
            {({ name, code, stock, unit, cost }) => (
              <span className="two">
                <b>{name}</b>
                <small className="quiet">
                  Cód. {code} • Estoque {formatQuantity3(stock)} {unit} • {moneyText(cost, 4)} de custo
                </small>
              </span>
            )}
          </Suggestions>
        </div>
      )}
    </div>
  )
}
