/*
 * Lists the extra costs of a product and shows what each one adds at the given price. The rows are
 * parsed from extra_costs_json on each render, and each change writes the whole list back through
 * store, which parses it once more so that the saved text has the normal form. A shortcut adds a
 * row or switches on the one that is already there. Local state holds only the name being typed
 * and the id of the row that gets the focus.
 */
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { type ExtraCost, parseExtraCosts } from '../../../../common/pricing/extra-costs'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Switch } from '../../../shell/kit/choices/Switch'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Head } from '../../../shell/kit/figures/Head'
import { useEditor } from '../editor'

/**
 * Type and value are only the start of a new row; a shortcut that finds its label in the list
 * leaves both as they are there.
 */
const shortcuts = [
  { button: '+ Aquilotagem 6%', label: 'Aquilotagem', type: 'percent', value: 6 },
  { button: '+ Embalagem', label: 'Embalagem', type: 'fixed', value: 0 },
  { button: '+ Frete', label: 'Frete', type: 'fixed', value: 0 },
  { button: '+ Taxa', label: 'Taxa', type: 'percent', value: 0 },
  { button: '+ Outro', label: 'Outro custo', type: 'fixed', value: 0 },
] as const

const lower = (text: string) => text.toLocaleLowerCase('pt-BR')

/** The stored name is a trimmed one; the field keeps the space behind a word while the next one is typed. */
function CostName({ label, onChange }: { label: string; onChange(label: string): void }) {
  // Undefined means that nobody is typing and the stored label is shown. The test is ?? and not
  // ||, so a field that was just emptied stays empty and does not jump back to the label.
  const [typed, setTyped] = useState<string>()
  return (
    <input
      className="input"
      aria-label="Nome do custo"
      placeholder={label}
      maxLength={60}
      value={typed ?? label}
      onChange={event => {
        setTyped(event.target.value)
        onChange(event.target.value)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}

/** What a unit costs besides its purchase. One that is switched off keeps its value. */
export function ExtraCosts({ price }: { price: number }) {
  const { product, edit } = useEditor()
  const rows = parseExtraCosts(product.extra_costs_json)
  const [added, setAdded] = useState('')
  const store = (changed: readonly ExtraCost[]) => edit({ extra_costs_json: JSON.stringify(parseExtraCosts(changed)) })
  // Rows are matched by identity, so the row must come from the list of this render. One parsed
  // earlier would match nothing and its change would be lost.
  const set = (row: ExtraCost, change: Partial<ExtraCost>) =>
    store(rows.map(other => (other === row ? { ...row, ...change } : other)))

  function add({ label, type, value }: (typeof shortcuts)[number]) {
    // Case is ignored, so the Frete shortcut finds a row called "frete" and switches it on with
    // its value kept. A renamed row no longer matches, and the shortcut then adds a new one.
    const known = rows.find(row => lower(row.label) === lower(label))
    if (known) return set(known, { enabled: true })
    const id = `custo-${Date.now()}-${rows.length}`
    store([...rows, { id, label, type, value, enabled: true }])
    setAdded(id)
  }

  // The amount at the end of a row follows its type: 6 percent at a price of 50 is 3,00, while a
  // fixed 6 is 6,00 at any price. A row that is switched off shows 0 there, though its own value
  // stays in the field.
  return (
    <section>
      <Head
        title="Custos adicionais do produto"
        below="Entram separados na venda e nos relatórios. Desative sem apagar o histórico."
      />
      <div className="tabs">
        {shortcuts.map(shortcut => (
          <Button key={shortcut.label} look="ghost" onClick={() => add(shortcut)}>
            {shortcut.button}
          </Button>
        ))}
      </div>
      {rows.length === 0 && (
        <p className="quiet">Nenhum custo adicional. Use os atalhos acima somente quando este produto precisar.</p>
      )}
      <ul className="extra-costs">
        {rows.map((row, at) => (
          <li key={row.id}>
            <Switch
              title={row.enabled ? 'Custo ativo' : 'Custo desativado'}
              aria-label={row.enabled ? 'Custo ativo' : 'Custo desativado'}
              checked={row.enabled}
              onChange={enabled => set(row, { enabled })}
            />
            <CostName label={row.label} onChange={label => set(row, { label })} />
            <select
              className="input"
              aria-label="Tipo do custo"
              value={row.type}
              onChange={event => set(row, { type: event.target.value as ExtraCost['type'] })}
            >
              <option value="percent">Percentual da venda</option>
              <option value="fixed">Valor por unidade</option>
            </select>
            <NumberInput
              name={`extra_cost_${at}`}
              autoFocus={row.id === added}
              ariaLabel={`Valor de ${row.label}`}
              decimals={2}
              value={row.value}
              onValueChange={value => set(row, { value })}
            />
            <span>{row.type === 'fixed' ? 'R$' : '%'}</span>
            <b>{moneyText(row.enabled ? (row.type === 'fixed' ? row.value : (price * row.value) / 100) : 0)}</b>
            <IconButton
              icon={Trash2}
              label="Remover custo"
              onClick={() => store(rows.filter(other => other !== row))}
            />
          </li>
        ))}
      </ul>
    </section>
  )
}
