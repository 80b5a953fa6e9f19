/*
 * Lists the lines with questions and draws each as a full item until it is answered, then as one
 * quiet row. Decisions turns shared state into flags: it compares each sourceIndex with next for
 * the keys and with open for the details. Decision asks questionOf what is missing and lets
 * Choices offer the answers; edits go out through tools, and the line that comes back decides
 * which form is drawn. The rows are not memoised themselves, so isSamePart on the whole part is
 * what spares them a render.
 */
import { CircleCheck, Package, Search } from 'lucide-react'
import { memo } from 'react'
import type { Fields } from '../../../../common/fields'
import { Photo } from '../../../pos/screen/ProductCard'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { isPackageReviewed } from '../model/counted'
import { questionOf } from '../model/destination'
import { type InvoiceReviewItem, type KnownProducts, productOf } from '../model/line'
import { applyInvoicePackageDecision } from '../model/packages'
import { sellsAtCost } from '../model/prices'
import { Choices, isAboutGoods } from './Choices'
import { LineDetails } from './LineDetails'
import { ContentField } from './PackageChoices'
import { isSamePart, type ListPart, WhenNear } from './parts'
import type { Change, LineTools } from './tools'
import { decidedText, invoicedText, unopenedText, withDifference } from './words'

type Opening = { tools: LineTools; onOpen(at: number | undefined): void }

/** Lines that somebody is asked about. */
export const Decisions = memo(
  ({
    products,
    next,
    open,
    tools,
    onOpen,
    ...part
  }: Opening &
    ListPart & {
      products: KnownProducts
      /** The line with the next question. */
      next: number | undefined
      /**
       * The sourceIndex of the line whose details show; with undefined all are closed.
       */
      open: number | undefined
    }) => (
    <WhenNear {...part} lineHeight={8}>
      {() => (
        <ol className="decisions">
          {part.lines.map(line => {
            // The suggestion is taken from the known products if it is there. Otherwise its id and
            // name from the line stand in, so similar is never undefined; a missing id is looked
            // up as 0.
            const { sourceIndex: at, suggestedProductId: id, suggestedProductName: name } = line.item
            return (
              <Decision
                key={at}
                line={line}
                similar={products.get(id ?? 0) ?? { id, name }}
                isCurrent={at === next}
                isOpen={at === open}
                onOpen={onOpen}
                tools={tools}
              />
            )
          })}
        </ol>
      )}
    </WhenNear>
  ),
  isSamePart,
)

type DecisionProps = Opening & {
  line: InvoiceReviewItem
  /** What the catalog has that resembles it. */
  similar: Fields
  /** The next one: its choices have keys. */
  isCurrent: boolean
  isOpen: boolean
}

/** Whole until it is decided, one quiet line afterwards. */
function Decision(props: DecisionProps) {
  const { line, similar, isCurrent, isOpen, onOpen, tools } = props
  const at = line.item.sourceIndex
  const question = questionOf(line, tools.updateStock)
  const change: Change = edit => tools.changeLine(at, edit)
  // Closing reports undefined and not the index, because the owner keeps a single open line.
  const toggle = () => onOpen(isOpen ? undefined : at)
  const asksWhich = isAboutGoods(question)
  // Without a question the item needs no photo or answers, but "Rever" still opens the same
  // details, so a decision can be changed.
  if (!question)
    return (
      <li>
        <Decided line={line} tools={tools} isOpen={isOpen} onToggle={toggle} onChange={change} />
        {isOpen && <LineDetails line={line} tools={tools} withFigures />}
      </li>
    )
  return (
    <li aria-current={isCurrent || undefined} data-question={question}>
      <Photo product={productOf(line) ?? { name: line.description }} />
      <p className="two">
        <b>{line.description}</b>
        <small>
          {line.goods ? line.goods.name : 'Sem cadastro'} • {invoicedText(line)}
        </small>
      </p>
      <span className="beside">
        {question === 'package' && <ContentField line={line} onChange={change} />}
        <Button look="ghost" icon={asksWhich ? Search : undefined} aria-expanded={isOpen} onClick={toggle}>
          {isOpen ? 'Fechar' : asksWhich ? 'Procurar outro' : 'Detalhes'}
        </Button>
      </span>
      {(asksWhich || !isOpen) && (
        <Choices line={line} question={question} similar={similar} withKeys={isCurrent} tools={tools} />
      )}
      {isOpen && <LineDetails line={line} tools={tools} withFigures />}
    </li>
  )
}

function Decided({
  line,
  tools,
  isOpen,
  onToggle,
  onChange,
}: {
  line: InvoiceReviewItem
  tools: LineTools
  isOpen: boolean
  onToggle(): void
  onChange: Change
}) {
  // Its unit tells of a package, and nobody has to say anything about it.
  const couldOpen = line.enabled && !isPackageReviewed(line) && line.item.packageConversion !== null
  // Asked for only when the line is enabled and its package has not been reviewed, and it takes
  // the place of the usual text. Without it, an enabled line that sells at cost still gets the
  // caution look, and a disabled one reads 'Fora desta entrada'.
  const doubt = couldOpen ? unopenedText(line) : ''
  return (
    <>
      <Icon of={couldOpen ? Package : CircleCheck} />
      <p className="two">
        {line.description}
        <small className={doubt || (line.enabled && sellsAtCost(line)) ? 'caution' : undefined}>
          {doubt || withDifference(line.enabled ? decidedText(line, tools) : 'Fora desta entrada', line, tools)}
        </small>
      </p>
      <span className="beside">
        {couldOpen && (
          <Button look="ghost" onClick={() => onChange(line => applyInvoicePackageDecision(line, 'convert'))}>
            Fracionar
          </Button>
        )}
        <Button look="ghost" aria-expanded={isOpen} onClick={onToggle}>
          {isOpen ? 'Fechar' : 'Rever'}
        </Button>
      </span>
    </>
  )
}
