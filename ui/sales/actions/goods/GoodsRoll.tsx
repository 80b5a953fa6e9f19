import { X } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { lineTotal } from '../../../../common/pricing/totals'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { numberText } from '../../../shell/kit/fields/number-text'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import type { GoodsLine } from './lines'

type GoodsRollProps = {
  lines: readonly GoodsLine[]
  /** The key of the line that is open for changes. */
  current: string | undefined
  onCurrent(key: string): void
  onChange(lines: GoodsLine[]): void
}

/** The sale like a roll of paper, as at the till: one line is open and takes another quantity or price. */
export function GoodsRoll({ lines, current, onCurrent, onChange }: GoodsRollProps) {
  const roll = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a line that was chosen comes into view.
  useLayoutEffect(() => {
    roll.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [current, lines.length])

  function remove(line: GoodsLine) {
    onChange(lines.filter(other => other !== line))
    // What was pressed goes with its line: the next key is for the next product.
    roll.current?.closest('form')?.querySelector<HTMLElement>('[role="combobox"]')?.focus()
  }

  return (
    <div className="roll" ref={roll}>
      {lines.length ? (
        <ol>
          {lines.map(line => (
            <li key={line.key} aria-current={line.key === current ? 'step' : undefined}>
              {line.key === current ? (
                <>
                  <div className="line">
                    <Content line={line} />
                  </div>
                  <Editor
                    line={line}
                    onChange={changed => onChange(lines.map(other => (other === line ? changed : other)))}
                    onRemove={() => remove(line)}
                  />
                </>
              ) : (
                <button type="button" className="line" onClick={() => onCurrent(line.key)}>
                  <Content line={line} />
                </button>
              )}
            </li>
          ))}
        </ol>
      ) : (
        <EmptyState
          title="Nenhum produto adicionado"
          text="Pesquise ao lado e clique no produto para montar a venda."
        />
      )}
    </div>
  )
}

const Content = ({ line: { quantity, unit, name, hint, unitPrice } }: { line: GoodsLine }) => (
  <>
    <b>
      {numberText(quantity)}
      {unit !== 'UN' && <small> {unit.toLowerCase()}</small>}
    </b>
    <span className="two">
      {name}
      <small>
        {moneyText(unitPrice)} • {hint}
      </small>
    </span>
    <b>{moneyText(lineTotal(unitPrice, quantity))}</b>
  </>
)

function Editor({ line, onChange, onRemove }: { line: GoodsLine; onChange(line: GoodsLine): void; onRemove(): void }) {
  return (
    <div className="edit">
      <NumberInput
        ariaLabel="Quantidade"
        step={1}
        min={0.001}
        value={line.quantity}
        onValueChange={quantity => onChange({ ...line, quantity })}
      />
      <MoneyInput
        ariaLabel="Valor unitário"
        value={line.unitPrice}
        onValueChange={unitPrice => unitPrice !== null && onChange({ ...line, unitPrice })}
      />
      <IconButton icon={X} label="Remover item" onClick={onRemove} />
    </div>
  )
}
