/*
 * Draws invoice lines as a folding table whose figures can be typed over. LineTable puts the
 * titles in one table and the rows in further ones, a part at a time, each inside WhenNear. A row
 * shows what countedLine and pricesOf work out, and typing sends an edit by sourceIndex through
 * tools. One open index from the parent decides which row has LineDetails beneath it, and key
 * presses in the cells are handled once, on the wrapper around all parts.
 */
import { ChevronDown } from 'lucide-react'
import { memo } from 'react'
import { FigureCell, moveInCells } from '../../../catalog/editor/variants/cells'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { countedLine, withQuantity, withUnitCost } from '../model/counted'
import { questionOf } from '../model/destination'
import type { InvoiceReviewItem } from '../model/line'
import { pricesOf, sellsAtCost, withSalePrice } from '../model/prices'
import { Choices, isAboutGoods } from './Choices'
import { LineDetails } from './LineDetails'
import { isSamePart, type ListPart, partsOf, WhenNear } from './parts'
import type { Change, LineTools } from './tools'
import { destinationText, questionTexts, withDifference } from './words'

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
    {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the cells inside. */}
    <div onKeyDown={event => moveInCells(event, () => {})}>
      <table className="table cells invoice-lines">
        <Titles lines={lines} tools={opening.tools} />
      </table>
      {partsOf(lines).map(part => (
        <Rows
          key={part.lines[0]!.item.sourceIndex}
          {...part}
          {...opening}
          open={part.lines.find(({ item }) => item.sourceIndex === open)?.item.sourceIndex}
        />
      ))}
    </div>
  </details>
)

/**
 * Memoised through isSamePart, so a prop added here has to be covered by that comparison, or a
 * change to it may not be drawn.
 */
const Rows = memo(
  ({ open, tools, onOpen, ...part }: Opening & ListPart & { open: number | undefined }) => (
    <WhenNear {...part} lineHeight={2.8}>
      {() => (
        <table className="table cells invoice-lines">
          <tbody>
            {part.lines.map(line => {
              const at = line.item.sourceIndex
              return <ReviewLineRow key={at} line={line} isOpen={at === open} tools={tools} onOpen={onOpen} />
            })}
          </tbody>
        </table>
      )}
    </WhenNear>
  ),
  isSamePart,
)

/**
 * Has seven cells, as ReviewLineRow does, because titles and rows sit in separate tables and have
 * to line up; the colSpan of the open row counts on seven, too.
 */
const Titles = ({ lines, tools }: { lines: readonly InvoiceReviewItem[]; tools: LineTools }) => (
  <thead>
    <tr>
      <td>
        <label className="check">
          <input
            type="checkbox"
            aria-label="Selecionar tudo"
            checked={lines.every(({ enabled }) => enabled)}
            onChange={({ target: { checked } }) => {
              // The edit for changeAll picks out the lines of this table by sourceIndex and
              // returns others untouched. The box is checked only while no line is off: with one
              // of three off, the next press turns all three on.
              const these = new Set(lines.map(({ item }) => item.sourceIndex))
              tools.changeAll(line => (these.has(line.item.sourceIndex) ? { ...line, enabled: checked } : line))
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
)

/**
 * Memoised with the plain comparison of props, so a render is spared only while line, tools and
 * onOpen stay the same objects.
 */
const ReviewLineRow = memo(function ReviewLineRow({
  line,
  isOpen,
  tools,
  onOpen,
}: Opening & { line: InvoiceReviewItem; isOpen: boolean }) {
  const { item, description, enabled } = line
  const at = item.sourceIndex
  // These fill the cells even when nothing was typed. Whether a cell is marked as changed is read
  // from the line's own field instead, where null means untouched, so a stored 0 would still count
  // as changed.
  const { quantity, unit, unitCost } = countedLine(line)
  const change: Change = edit => tools.changeLine(at, edit)
  const toggle = () => onOpen(isOpen ? undefined : at)
  // A question takes the place of the destination text. If it is about the goods, the open row
  // puts Choices above the details, without keys or a suggestion, so 'similar' offers just a new
  // product there and other goods are found with the picker in the details.
  const question = questionOf(line, tools.updateStock)
  return (
    <>
      <tr data-variant={at} data-off={!enabled || undefined} data-question={question || undefined}>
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
            <small className={question || sellsAtCost(line) ? 'caution' : undefined}>
              {question ? questionTexts[question] : withDifference(destinationText(line, tools), line, tools)}
            </small>
          </button>
        </td>
        <FigureCell
          label={`Quantidade de ${description}`}
          changed={line.quantity !== null}
          decimals={6}
          value={quantity}
          onChange={quantity => change(line => withQuantity(line, quantity))}
        />
        <td className="unit quiet">{unit}</td>
        <FigureCell
          label={`Custo de ${description}`}
          changed={line.costTotal !== null}
          money
          decimals={4}
          value={unitCost}
          onChange={cost => change(line => withUnitCost(line, cost))}
        />
        <FigureCell
          label={`Preço de venda de ${description}`}
          changed={line.salePrice !== null}
          money
          value={pricesOf(line).unitPrice}
          onChange={price => change(line => withSalePrice(line, price))}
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
            {isAboutGoods(question) && <Choices line={line} question={question} tools={tools} />}
            <LineDetails line={line} tools={tools} />
          </td>
        </tr>
      )}
    </>
  )
})
