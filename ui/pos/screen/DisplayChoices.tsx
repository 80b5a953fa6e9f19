import type { ReactNode } from 'react'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Setting } from '../../shell/kit/choices/Setting'
import type { PosDisplay } from '../display'

const numbers = (...values: number[]) => values.map(value => ({ value, label: String(value) }))

/** A row of choices beside its name: no label, or a press on the name would press the first choice. */
export const ChoiceLine = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="setting">
    {title}
    {children}
  </div>
)

const switches = [
  ['showProductCodes', 'Códigos nos produtos', ''],
  ['showCategories', 'Categorias', ''],
  ['askQuantity', 'Perguntar a quantidade', 'Antes de cada produto entrar na venda.'],
] as const

/** What the selling screen shows, for one register or for the whole company. */
export function DisplayChoices({
  display,
  onChange,
}: {
  display: PosDisplay
  onChange(part: Partial<PosDisplay>): void
}) {
  return (
    <>
      <ChoiceLine title="Produtos">
        <Segmented
          label="Ordem"
          value={display.sort}
          onChange={sort => onChange({ sort })}
          choices={[
            { value: 'best_sellers', label: 'Mais vendidos' },
            { value: 'all', label: 'Todos' },
            { value: 'custom', label: 'Escolhidos' },
          ]}
        />
      </ChoiceLine>
      <ChoiceLine title="Colunas de produtos">
        <Segmented
          label="Colunas"
          value={display.grid}
          onChange={grid => onChange({ grid: grid as PosDisplay['grid'] })}
          choices={numbers(2, 3, 4, 5, 6)}
        />
      </ChoiceLine>
      <ChoiceLine title="Linhas de produtos">
        <Segmented
          label="Linhas"
          value={display.rows}
          onChange={rows => onChange({ rows: rows as PosDisplay['rows'] })}
          choices={numbers(1, 2, 3, 4, 5, 6)}
        />
      </ChoiceLine>
      {switches.map(([field, title, hint]) => (
        <Setting key={field} title={title} hint={hint}>
          <OnOff on={display[field]} onChange={on => onChange({ [field]: on })} />
        </Setting>
      ))}
    </>
  )
}
