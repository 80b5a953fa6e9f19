/*
 * Picks the buttons that answer a line's open question and turns a press into a change. Package
 * and sale questions go to components of their own, a size question lists the product's sizes, and
 * 'similar' or 'gone' offers a new product, after the suggestion if there is one. Answers leave
 * through tools, either as chosen goods or as an edit of the line, both addressed by sourceIndex.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { formatQuantity3 } from '../../../shell/words/formats'
import { asNewProduct, type Question } from '../model/destination'
import { type InvoiceReviewItem, productOf, sizeRow, sizesOf, wholeProduct } from '../model/line'
import { SaleModeChoices } from './InvoicePackageSaleModeField'
import { Choice, PackageChoices } from './PackageChoices'
import type { Change, LineTools } from './tools'

/** Whether it is asked which goods a line brings, not how they are counted and sold. */
export const isAboutGoods = (question: Question): boolean => ['similar', 'gone', 'size'].includes(question)

/** The answers to what is asked about a line. */
export function Choices({
  line,
  question,
  similar,
  withKeys,
  tools,
}: {
  line: InvoiceReviewItem
  question: Question
  /** What the catalog has that resembles it. */
  similar?: Fields
  withKeys?: boolean
  tools: LineTools
}) {
  const at = line.item.sourceIndex
  const onChange: Change = edit => tools.changeLine(at, edit)
  if (question === 'package') return <PackageChoices line={line} withKeys={withKeys} onChange={onChange} />
  if (question === 'sale' || question === 'combo')
    return <SaleModeChoices line={line} withKeys={withKeys} onChange={onChange} />
  // The product must be known by now, since the ! skips the check. The first nine sizes get the
  // keys '1' to '9'; the tenth, at place 9, has none.
  if (question === 'size')
    return (
      <fieldset className="choices" aria-label="Escolha tamanho / cor">
        {sizesOf(productOf(line)!).map((size, place) => (
          <Choice
            key={size.variantId}
            shortcut={withKeys && place < 9 ? String(place + 1) : undefined}
            hint={`Estoque ${formatQuantity3(size.stock)}`}
            onPress={() => tools.chooseGoods(at, size)}
          >
            {textOf(sizeRow(size)?.name) || size.name}
          </Choice>
        ))}
      </fieldset>
    )
  // With a suggestion, that has key '1' and the new product '2'; without one, the new product
  // moves up to '1'. A 'gone' line gets no suggestion even when similar is passed.
  const offered = question === 'similar' && similar ? wholeProduct(similar) : undefined
  return (
    <fieldset className="choices" aria-label="Destino no cadastro">
      {offered && (
        <Choice
          shortcut={withKeys ? '1' : undefined}
          hint={`${offered.name} • cód. ${offered.code} • estoque ${formatQuantity3(offered.stock)}`}
          onPress={() => tools.chooseGoods(at, offered)}
        >
          Usar sugestão
        </Choice>
      )}
      <Choice
        shortcut={withKeys ? (offered ? '2' : '1') : undefined}
        hint="Com os dados completos desta linha da NF-e"
        onPress={() => onChange(asNewProduct)}
      >
        Criar produto novo
      </Choice>
    </fieldset>
  )
}
