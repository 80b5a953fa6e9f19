/*
 * Shows one invoice line as a list item in two forms, depending on whether questionOf still finds
 * something to ask. While there is a question, the item has the photo, the invoiced text, the
 * answers and a toggle for the details; once there is none, it shrinks to Decided with a short
 * outcome. An answer goes out through tools, and the changed line that comes back as a prop is
 * asked about again, which is what moves the item from one form to the other. Whether it is open
 * is held by the parent, too.
 */
import { CircleCheck, Package, Search } from 'lucide-react'
import { memo } from 'react'
import type { Fields } from '../../../../common/fields'
import { Photo } from '../../../pos/screen/ProductCard'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { formatQuantity3 } from '../../../shell/tables/formats'
import { isPackageReviewed } from '../model/counted'
import { asNewProduct, type Question, questionOf } from '../model/destination'
import { type InvoiceReviewItem, productOf, sizesOf, wholeProduct } from '../model/line'
import { applyInvoicePackageDecision } from '../model/packages'
import { SaleModeChoices } from './InvoicePackageSaleModeField'
import { LineDetails, type LineTools } from './LineDetails'
import { type Change, Choice, ContentField, PackageChoices } from './PackageChoices'
import { decidedText, invoicedText, unopenedText } from './words'

export type DecisionProps = {
  line: InvoiceReviewItem
  /** What the catalog has that resembles it. */
  similar: Fields
  /** The next one: its choices have keys. */
  isCurrent: boolean
  isOpen: boolean
  onOpen(at: number | undefined): void
  tools: LineTools
}

/** A line that somebody is asked about: whole until it is decided, one quiet line afterwards. */
export const Decision = memo(function Decision(props: DecisionProps) {
  const { line, isCurrent, isOpen, onOpen, tools } = props
  const at = line.item.sourceIndex
  // Worked out at each render and not stored, so a change to the line or to the stock setting can
  // bring a question back.
  const question = questionOf(line, tools.updateStock)
  // An edit is a function from line to line, so handlers need not build on the line that this
  // render saw.
  const change: Change = edit => tools.changeLine(at, edit)
  const toggle = () => onOpen(isOpen ? undefined : at)
  // These ask which goods the line brings, and their answers stay in view beside open details.
  // Package and sale answers give way to the details while those are open.
  const asksWhich = question === 'similar' || question === 'gone' || question === 'size'
  if (!question)
    return (
      <li data-open={isOpen || undefined}>
        <Decided line={line} isOpen={isOpen} onToggle={toggle} onChange={change} />
        {isOpen && <LineDetails line={line} tools={tools} withFigures />}
      </li>
    )
  return (
    <li aria-current={isCurrent || undefined} data-question={question} data-open={isOpen || undefined}>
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
      {(asksWhich || !isOpen) && <Choices {...props} question={question} onChange={change} />}
      {isOpen && <LineDetails line={line} tools={tools} withFigures />}
    </li>
  )
})

/**
 * Expects that there is a question. Keys depend on isCurrent, so that one digit does not answer
 * several lines at once.
 */
function Choices({
  line,
  question,
  similar,
  isCurrent,
  onChange,
  tools,
}: DecisionProps & { question: Question; onChange: Change }) {
  if (question === 'package') return <PackageChoices line={line} withKeys={isCurrent} onChange={onChange} />
  if (question === 'sale' || question === 'combo')
    return <SaleModeChoices line={line} withKeys={isCurrent} onChange={onChange} />
  // The product has to be known here, as the ! skips the check. Places 0 to 8 get the keys '1' to
  // '9', later sizes none.
  if (question === 'size')
    return (
      <fieldset className="choices" aria-label="Escolha tamanho / cor">
        {sizesOf(productOf(line)!).map((size, at) => (
          <Choice
            key={size.variantId}
            shortcut={isCurrent && at < 9 ? String(at + 1) : undefined}
            hint={`Estoque ${formatQuantity3(size.stock)}`}
            onPress={() => tools.chooseGoods(line.item.sourceIndex, size)}
          >
            {size.name}
          </Choice>
        ))}
      </fieldset>
    )
  // When nothing is offered, the new product takes key '1' instead of '2'.
  const offered = question === 'similar' ? wholeProduct(similar) : undefined
  return (
    <fieldset className="choices" aria-label="Destino no cadastro">
      {offered && (
        <Choice
          shortcut={isCurrent ? '1' : undefined}
          hint={`${offered.name} • cód. ${offered.code} • estoque ${formatQuantity3(offered.stock)}`}
          onPress={() => tools.chooseGoods(line.item.sourceIndex, offered)}
        >
          Usar sugestão
        </Choice>
      )}
      <Choice
        shortcut={isCurrent ? (offered ? '2' : '1') : undefined}
        hint="Com os dados completos desta linha da NF-e"
        onPress={() => onChange(asNewProduct)}
      >
        Criar produto novo
      </Choice>
    </fieldset>
  )
}

function Decided({
  line,
  isOpen,
  onToggle,
  onChange,
}: {
  line: InvoiceReviewItem
  isOpen: boolean
  onToggle(): void
  onChange: Change
}) {
  // Its unit tells of a package, and nobody has to say anything about it.
  const couldOpen = line.enabled && !isPackageReviewed(line) && line.item.packageConversion !== null
  // An empty doubt falls through to decidedText. A disabled line cannot have one, because
  // couldOpen needs enabled.
  const doubt = couldOpen ? unopenedText(line) : ''
  return (
    <>
      <Icon of={couldOpen ? Package : CircleCheck} />
      <p className="two">
        {line.description}
        <small className={doubt && 'caution'}>{line.enabled ? doubt || decidedText(line) : 'Fora desta entrada'}</small>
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
