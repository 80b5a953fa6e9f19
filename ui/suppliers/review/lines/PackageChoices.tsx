/*
 * Asks whether a line's packages enter the stock opened or closed, and takes the number that says
 * what one package holds. Both answers are tried on the line beforehand so that each button can
 * show its outcome, but only a press sends an edit through `onChange`. Opening depends on the
 * content: while that is unknown, the press leads to the number field and decides nothing. Once a
 * number is typed, the changed line comes back and the hint turns into figures.
 */
import type { MouseEvent, ReactNode } from 'react'
import { Kbd } from '../../../shell/kit/buttons/Kbd'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { contentOf, countedLine, isContentUnknown } from '../model/counted'
import type { InvoiceReviewItem } from '../model/line'
import { applyInvoicePackageDecision } from '../model/packages'
import type { Change } from './tools'
import { broughtText } from './words'

/** Things of which one is chosen, each with its key while the question is the next one. */
export const Choice = ({
  shortcut,
  chosen,
  hint,
  children,
  onPress,
}: {
  shortcut?: string
  /**
   * Left undefined while nothing is decided: React then omits `aria-pressed`, so neither button is
   * announced as on or off.
   */
  chosen?: boolean
  hint: ReactNode
  children: ReactNode
  onPress(event: MouseEvent<HTMLButtonElement>): void
}) => (
  <button type="button" className="btn" aria-pressed={chosen} onClick={onPress}>
    <Kbd>{shortcut}</Kbd>
    <span className="two">
      {children}
      <small>{hint}</small>
    </span>
  </button>
)

/** What becomes of the packages of a line: opened, or left as they are. */
export function PackageChoices({
  line,
  withKeys,
  onChange,
}: {
  line: InvoiceReviewItem
  withKeys?: boolean
  onChange: Change
}) {
  const { item, packageDecision } = line
  // Trial copies for the hints; the review itself stays as it is. For 3 CX12 at 60,00 the opened
  // one counts 36 at 5,00 and the closed one 3 at 60,00.
  const [opened, closed] = (['convert', 'keep'] as const).map(decision => applyInvoicePackageDecision(line, decision))
  return (
    <fieldset className="choices" aria-label="Como este produto entrará no estoque?">
      <Choice
        shortcut={withKeys ? '1' : undefined}
        chosen={packageDecision ? packageDecision === 'convert' : undefined}
        hint={isContentUnknown(line) ? `Diga antes quanto cada ${item.unit} contém` : broughtText(opened!)}
        onPress={({ currentTarget }) => {
          if (isContentUnknown(line)) fieldBeside(currentTarget)?.focus()
          else onChange(line => applyInvoicePackageDecision(line, 'convert'))
        }}
      >
        Fracionar o conteúdo para vender
      </Choice>
      <Choice
        shortcut={withKeys ? '2' : undefined}
        chosen={packageDecision ? packageDecision === 'keep' : undefined}
        hint={broughtText(closed!)}
        onPress={() => onChange(line => applyInvoicePackageDecision(line, 'keep'))}
      >
        Manter embalagem fechada
      </Choice>
    </fieldset>
  )
}

/**
 * Finds the input of `ContentField` by its class `each`, so both must stand within the same `li`
 * or `td`. Where there is none, the press does nothing.
 */
const fieldBeside = (choice: Element) => choice.closest('li, td')?.querySelector<HTMLElement>('.each input')

/** How many are in one package. */
export function ContentField({ line, onChange }: { line: InvoiceReviewItem; onChange: Change }) {
  // Converted only to learn the unit that is counted after opening, so the field can name it
  // before anybody has decided.
  const opened = applyInvoicePackageDecision(line, 'convert')
  const { unit } = countedLine(opened)
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className="each">
      <small className="quiet">Cada {line.item.unit || 'embalagem'} contém</small>
      <NumberInput
        ariaLabel={`Quantidade por ${line.item.unit || 'embalagem'}`}
        min={0.000001}
        max={1_000_000}
        decimals={6}
        value={isContentUnknown(line) ? null : contentOf(line)}
        onValueChange={conversionFactor => onChange(line => ({ ...line, conversionFactor, quantity: null }))}
      />
      {unit}
    </label>
  )
}
