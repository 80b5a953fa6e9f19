/*
 * Edits the list of parts related to this one, kept in the record under `_autoparts_relations`. A
 * part picked in the search is added with the kind chosen beside it; the table below changes the
 * kind, quantity and note of a relation or removes it. Each of these builds a new list and puts it
 * in the record through `store`, and nothing is sent from here. A pair of part and kind may stand
 * in the list once, a rule kept both when adding and when changing the kind.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../../common/fields'
import { FigureCell, TextCell } from '../../../../../ui/catalog/editor/variants/cells'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { typedText } from '../../../../../ui/shell/words/typed-text'
import type { RelationType } from '../../../common/relation'
import type { FoundPart } from '../../../main/records'
import { marksOf, RelatedPartSearch } from './RelatedPartSearch'

/** What one part can be to another: as one adds it, and as a list says it. */
const kinds: readonly [RelationType, string, string][] = [
  ['equivalent', 'Equivalente', 'Equivalente'],
  ['similar', 'Similar', 'Similar'],
  ['complement', 'Complementar', 'Complementar'],
  ['kit_component', 'Componente deste kit', 'Componente do kit'],
  ['component_of', 'Este produto compõe outro kit', 'Compõe outro kit'],
  ['substitute', 'Substituto', 'Substituto'],
]

/** What goes with a part, takes its place, or makes it a kit. */
export function Relations() {
  const { record, edit } = useRecord()
  // The kind for the next part to be added; relations already in the table have their own.
  const [kind, setKind] = useState<RelationType>('equivalent')
  const relations = listOf(record._autoparts_relations)
  // Replaces the whole list, so callers must pass on the relations they don't mean to touch.
  const store = (next: readonly Fields[]) => edit({ _autoparts_relations: next })

  /** Two parts can be several things to each other, but none of them twice. */
  const isKnown = (partId: unknown, kind: RelationType) =>
    relations.some(other => idOf(other.related_product_id) === idOf(partId) && textOf(other.relation_type) === kind)

  function add(part: FoundPart) {
    // A repeated pick is passed over without a message. Part 7 may be both equivalent and
    // substitute, but not equivalent twice, which would also give two table rows the same key. The
    // name, brand, codes, price and stock are copied into the relation as they are at the pick, so
    // that the row can be drawn without asking for the part again.
    if (isKnown(part.id, kind)) return
    store([
      ...relations,
      {
        ...{ related_product_id: part.id, relation_type: kind, quantity: 1, notes: '' },
        ...{ related_name: part.name, related_brand: part.brand, related_part_number: part.part_number },
        ...{ related_oem_code: part.oem_code, related_price: part.price, related_stock: part.stock },
      },
    ])
  }

  // Finds the relation by being the same object, not by its ids, so it must come from the
  // `relations` of this render. Fields not named in `changed` are kept.
  const change = (relation: Fields, changed: Fields) =>
    store(relations.map(other => (other === relation ? { ...relation, ...changed } : other)))

  return (
    <section aria-label="Equivalentes, complementares e kits">
      <div className="parts-adding">
        <select
          className="input"
          aria-label="Tipo da nova relação"
          value={kind}
          onChange={({ target }) => setKind(target.value as RelationType)}
        >
          {kinds.map(([code, label]) => (
            <option key={code} value={code}>
              {label}
            </option>
          ))}
        </select>
        <RelatedPartSearch without={idOf(record.id)} onPick={add} />
      </div>
      {relations.length > 0 && (
        <table className="table cells parts-relations">
          <thead>
            <tr>
              <th>Peça</th>
              <th>Relação</th>
              <th className="n">Qtd.</th>
              <th>Observação</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {relations.map(relation => {
              // A relation stored without a name is called by its product id, such as "Produto 7";
              // the labels of the row's controls use the same name.
              const name = textOf(relation.related_name) || `Produto ${textOf(relation.related_product_id)}`
              // Among the kinds of a row, those the same part already has in another row are
              // disabled. The row's own kind is exempt, because isKnown finds the row itself. If
              // part 7 is listed as equivalent and as similar, the equivalent row can't be turned
              // to similar but can become a substitute. A new kind also changes the row's key, so
              // React builds that row anew.
              return (
                <tr key={`${relation.related_product_id} ${relation.relation_type}`}>
                  <td title={name}>
                    <span className="two">
                      <span>{name}</span>
                      <small className="quiet">
                        {marksOf(relation.related_brand, relation.related_part_number, relation.related_oem_code)}
                      </small>
                    </span>
                  </td>
                  <td>
                    <select
                      className="input"
                      aria-label={`O que ${name} é para esta peça`}
                      value={textOf(relation.relation_type)}
                      onChange={({ target }) => change(relation, { relation_type: target.value })}
                    >
                      {kinds.map(([code, , label]) => (
                        <option
                          key={code}
                          value={code}
                          disabled={code !== relation.relation_type && isKnown(relation.related_product_id, code)}
                        >
                          {label}
                        </option>
                      ))}
                    </select>
                  </td>
                  <FigureCell
                    label={`Quantidade de ${name}`}
                    decimals={3}
                    value={numberOf(relation.quantity) || 1}
                    onChange={quantity => change(relation, { quantity })}
                  />
                  <TextCell
                    label={`Observação de ${name}`}
                    placeholder="Observação opcional"
                    value={typedText(relation.notes)}
                    onChange={notes => change(relation, { notes })}
                  />
                  <td>
                    <IconButton
                      icon={X}
                      label={`Remover ${name}`}
                      onClick={() => store(relations.filter(other => other !== relation))}
                    />
                  </td>
                </tr>
              )
            })}
          </tbody>
        </table>
      )}
    </section>
  )
}
