/*
 * Shows the used lines with their cost and lets each quantity be changed or a line be removed. It
 * keeps no state: every change builds a new array and hands it to onChange, and the owner passes
 * it back as lines. Quantity offers two ways to the same value, buttons that go through stepped
 * and typed text that goes through readNumber.
 */
import { Minus, Plus, X } from 'lucide-react'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { cleanNumberText, numberText, readNumber } from '../../../shell/kit/fields/number-text'
import { TypedInput } from '../../../shell/kit/fields/TypedInput'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { formatQuantity3 } from '../../../shell/words/formats'
import { stepOf, stepped, type UsedLine } from './goods'

/** What was used up, each with its quantity at hand. */
export function UsedRoll({ lines, onChange }: { lines: readonly UsedLine[]; onChange(lines: UsedLine[]): void }) {
  // An empty list gets a hint on how to fill it instead of an empty ordered list.
  if (!lines.length)
    return (
      <div className="roll">
        <EmptyState title="Nenhum produto adicionado." text="Pesquise ao lado e clique no que foi consumido." />
      </div>
    )
  return (
    <div className="roll">
      <ol>
        {lines.map(line => (
          <li key={line.key}>
            <p className="line used">
              <span className="two">
                {line.name}
                <small>
                  {line.variantName && `Variação: ${line.variantName} • `}Saldo {formatQuantity3(line.stock)}{' '}
                  {line.unit}
                </small>
              </span>
              <b>{moneyText(line.cost * line.quantity)}</b>
            </p>
            <div className="edit">
              <Quantity
                line={line}
                onChange={quantity => onChange(lines.map(other => (other === line ? { ...line, quantity } : other)))}
              />
              <IconButton
                icon={X}
                label={`Remover ${line.name}`}
                onClick={() => onChange(lines.filter(other => other !== line))}
              />
            </div>
          </li>
        ))}
      </ol>
    </div>
  )
}

/**
 * Edits one line's quantity but reports only the number; the caller puts it into a copy of the
 * line and leaves the other lines as they are.
 */
function Quantity({ line, onChange }: { line: UsedLine; onChange(quantity: number): void }) {
  const { name, unit, stock, quantity } = line
  // The step depends on the unit, 0.001 for measured ones such as KG or L and 1 for the rest. It
  // also serves as the placeholder, showing the smallest amount that the buttons leave.
  const step = stepOf(line)
  return (
    <TypedInput<number>
      frame="input stepper"
      aria-label={`Quantidade de ${name} em ${unit}`}
      placeholder={numberText(step)}
      written={numberText(quantity)}
      before={
        <IconButton icon={Minus} label={`Diminuir quantidade de ${name}`} onClick={() => onChange(stepped(line, -1))} />
      }
      after={
        <IconButton icon={Plus} label={`Aumentar quantidade de ${name}`} onClick={() => onChange(stepped(line, 1))} />
      }
      typing={{
        value: quantity,
        // The text for editing has a decimal comma and no grouping, so 0.5 is offered as "0,5".
        plain: () => String(quantity).replace('.', ','),
        clean: cleanNumberText,
        // The range given here runs from 0 to the stock, while the buttons stop at one step. A
        // quantity that isn't above 0 is still refused by obstacleOf at submit.
        read: text => readNumber(text, { min: 0, max: stock }) ?? undefined,
        onValue: onChange,
      }}
    />
  )
}
