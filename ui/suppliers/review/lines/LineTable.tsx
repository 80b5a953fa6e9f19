import { ChevronDown } from 'lucide-react'
import { memo } from 'react'
import { FigureCell, moveInCells } from '../../../catalog/editor/variants/cells'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { countedLine, withUnitCost } from '../model/counted'
import { questionOf } from '../model/destination'
import type { InvoiceReviewItem } from '../model/line'
import { pricesOf, withSalePrice } from '../model/prices'
import { LineDetails, type LineTools } from './LineDetails'
import type { Change } from './PackageChoices'
import { destinationText } from './words'

type Opening = { tools: LineTools; onOpen(at: number | undefined): void }

/** Lines that are sure: their figures can be typed over, and each opens for the rest. */
export const LineTable = ({
  title,
  hint,
  lines,
  open,
  ...opening
}: Opening & {
  title: string
  hint: string
  lines: readonly InvoiceReviewItem[]
  /** The line that is open. */
  open: number | undefined
}) => (
  <details open>
    <summary>
      <b>{title}</b>
      <small>{hint}</small>
      <Icon of={ChevronDown} />
    </summary>
    <table className="table cells invoice-lines" onKeyDown={event => moveInCells(event, () => {})}>
      <thead>
        <tr>
          <td>
            <label className="check">
              <input
                type="checkbox"
                aria-label="Selecionar tudo"
                checked={lines.every(({ enabled }) => enabled)}
                onChange={({ target: { checked } }) => {
                  const these = new Set(lines.map(({ item }) => item.sourceIndex))
                  opening.tools.changeAll(line =>
                    these.has(line.item.sourceIndex) ? { ...line, enabled: checked } : line,
                  )
                }}
              />
            </label>
          </td>
          <th>Produto da nota</th>
          <th className="n">Quantidade</th>
          <td className="unit" />
          <th className="n">Custo</th>
          <th className="n">Preço de venda</th>
          <td />
        </tr>
      </thead>
      <tbody>
        {lines.map(line => (
          <ReviewLineRow key={line.item.sourceIndex} line={line} isOpen={line.item.sourceIndex === open} {...opening} />
        ))}
      </tbody>
    </table>
  </details>
)

const ReviewLineRow = memo(function ReviewLineRow({
  line,
  isOpen,
  tools,
  onOpen,
}: Opening & { line: InvoiceReviewItem; isOpen: boolean }) {
  const { item, description, enabled } = line
  const at = item.sourceIndex
  const { quantity, unit, unitCost } = countedLine(line)
  const change: Change = edit => tools.changeLine(at, edit)
  const toggle = () => onOpen(isOpen ? undefined : at)
  return (
    <>
      <tr
        data-variant={at}
        data-off={!enabled || undefined}
        data-question={questionOf(line, tools.updateStock) || undefined}
      >
        <td>
          <label className="check">
            <input
              type="checkbox"
              aria-label={`Usar ${description}`}
              checked={enabled}
              onChange={event => {
                const { checked } = event.target
                change(line => ({ ...line, enabled: checked }))
              }}
            />
          </label>
        </td>
        <td>
          <button type="button" className="two" onClick={toggle}>
            <span>{description}</span>
            <small className={line.goods || line.salePrice ? undefined : 'caution'}>
              {destinationText(line, tools.updateStock)}
            </small>
          </button>
        </td>
        <FigureCell
          label={`Quantidade de ${description}`}
          changed={line.quantity !== null}
          decimals={6}
          value={quantity}
          onChange={quantity => change(line => ({ ...line, quantity: quantity || null }))}
        />
        <td className="unit quiet">{unit}</td>
        <FigureCell
          label={`Custo de ${description}`}
          changed={line.costTotal !== null}
          money
          decimals={4}
          value={unitCost}
          onChange={cost => change(line => withUnitCost(line, cost || null))}
        />
        <FigureCell
          label={`Preço de venda de ${description}`}
          changed={line.salePrice !== null}
          money
          value={pricesOf(line).unitPrice}
          onChange={price => change(line => withSalePrice(line, price || null))}
        />
        <td>
          <IconButton
            icon={ChevronDown}
            label={isOpen ? `Fechar ${description}` : `Abrir ${description}`}
            aria-expanded={isOpen}
            onClick={toggle}
          />
        </td>
      </tr>
      {isOpen && (
        <tr>
          <td colSpan={7}>
            <LineDetails line={line} tools={tools} />
          </td>
        </tr>
      )}
    </>
  )
})
