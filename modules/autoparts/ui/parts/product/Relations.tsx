import { X } from 'lucide-react'
import { useEffect, useId, useState } from 'react'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../../common/fields'
import { currency } from '../../../../../common/money'
import { FigureCell, TextCell } from '../../../../../ui/catalog/editor/variants/cells'
import { rendererApi } from '../../../../../ui/shell/client'
import { errorMessage } from '../../../../../ui/shell/error-message'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { Suggestions, suggesting } from '../../../../../ui/shell/kit/choices/Suggestions'
import { SearchInput } from '../../../../../ui/shell/kit/fields/SearchInput'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import type { RelationType } from '../../../common/relation'
import type { FoundPart } from '../../../main/records'

/** What one part can be to another: as one adds it, and as a list says it. */
const kinds: readonly [RelationType, string, string][] = [
  ['equivalent', 'Equivalente', 'Equivalente'],
  ['similar', 'Similar', 'Similar'],
  ['complement', 'Complementar', 'Complementar'],
  ['kit_component', 'Componente deste kit', 'Componente do kit'],
  ['component_of', 'Este produto compõe outro kit', 'Compõe outro kit'],
  ['substitute', 'Substituto', 'Substituto'],
]

const typingPauseMs = 180

const marksOf = (...marks: unknown[]) => marks.map(textOf).filter(Boolean).join(' • ')

/** What goes with a part, takes its place, or makes it a kit. */
export function Relations() {
  const { record, edit } = useRecord()
  const [kind, setKind] = useState<RelationType>('equivalent')
  const relations = listOf(record._autoparts_relations)
  const store = (next: readonly Fields[]) => edit({ _autoparts_relations: next })

  function add(part: FoundPart) {
    const known = relations.some(
      other => idOf(other.related_product_id) === part.id && textOf(other.relation_type) === kind,
    )
    if (known) return
    store([
      ...relations,
      {
        ...{ related_product_id: part.id, relation_type: kind, quantity: 1, notes: '' },
        ...{ related_name: part.name, related_brand: part.brand, related_part_number: part.part_number },
        ...{ related_oem_code: part.oem_code, related_price: part.price, related_stock: part.stock },
      },
    ])
  }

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
        <PartSearch without={idOf(record.id)} onPick={add} />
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
              const name = textOf(relation.related_name) || `Produto ${textOf(relation.related_product_id)}`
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
                        <option key={code} value={code}>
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
                    value={String(relation.notes ?? '')}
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

function PartSearch({ without, onPick }: { without: number; onPick(part: FoundPart): void }) {
  const listId = useId()
  const [text, setText] = useState('')
  const [found, setFound] = useState<readonly FoundPart[]>([])
  const [active, setActive] = useState(0)
  const open = text.trim() !== '' && found.length > 0

  useEffect(() => {
    const query = text.trim()
    setActive(0)
    if (!query) return setFound([])
    let latest = true
    const timer = setTimeout(
      () =>
        rendererApi.invoke('autoparts:products:search', { query, limit: 40 }).then(
          answer => latest && setFound((answer as FoundPart[]).filter(({ id }) => id !== without)),
          failure => latest && notify(errorMessage(failure), 'error'),
        ),
      typingPauseMs,
    )
    return () => {
      latest = false
      clearTimeout(timer)
    }
  }, [text, without])

  function pick(part: FoundPart | undefined) {
    if (!part) return
    onPick(part)
    setText('')
  }

  return (
    <div className="component-search">
      <SearchInput
        label="Pesquisar produto por nome, OEM ou código"
        placeholder="Pesquisar produto por nome, OEM ou código"
        {...suggesting(listId, open, active)}
        value={text}
        onChange={setText}
        onKeyDown={event => {
          const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
          if (event.ctrlKey || !text) return
          if (step) setActive(Math.max(0, Math.min(found.length - 1, active + step)))
          else if (event.key === 'Enter') pick(found[active])
          else if (event.key === 'Escape') setText('')
          else return
          event.preventDefault()
          event.stopPropagation()
        }}
      />
      {open && (
        <div className="popup">
          <Suggestions<FoundPart>
            id={listId}
            label="Peças encontradas"
            rows={found}
            rowKey={({ id }) => id}
            active={active}
            onPoint={setActive}
            onPick={pick}
          >
            {part => (
              <>
                <span className="two">
                  {part.name}
                  <small>{marksOf(part.brand, part.part_number, part.oem_code || part.barcode)}</small>
                </span>
                <small className="quiet amount">
                  {currency(part.price)} • estoque {part.stock.toLocaleString('pt-BR')}
                </small>
              </>
            )}
          </Suggestions>
        </div>
      )}
    </div>
  )
}
