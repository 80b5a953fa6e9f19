import { type ReactNode, useEffect, useState } from 'react'
import type { HostManagedPosDisplay } from '../../../main/sync/host-display'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { posLayoutModels } from '../../shell/tables/sale/pos-display'
import { OnOff } from '../form/OnOff'

type Display = HostManagedPosDisplay

/** A row of choices beside its name: no label, or a press on the name would press the first choice. */
const Line = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="setting">
    {title}
    {children}
  </div>
)

const numbers = (...values: number[]) => values.map(value => ({ value, label: String(value) }))

const switches = [
  ['showProductCodes', 'Códigos nos produtos', ''],
  ['showCategories', 'Categorias', ''],
  ['askQuantity', 'Perguntar a quantidade', 'Antes de cada produto entrar na venda.'],
] as const

/** How the selling screen looks on every register that has not chosen a look of its own. Each choice holds at once. */
export function CompanyDisplay() {
  const { data, error, reload } = useRequest('pos-display:get', {})
  const [display, setDisplay] = useState<Display>()
  const [saving, setSaving] = useState(false)
  useEffect(() => setDisplay(data?.companyPreferences), [data])
  useEffect(() => rendererApi.on('pos:display-settings-changed', reload), [reload])

  async function change(part: Partial<Display>) {
    if (!display || saving) return
    setSaving(true)
    setDisplay({ ...display, ...part })
    try {
      // Over what is stored now, so that another window's choice beside this one stays.
      const { companyPreferences } = await rendererApi.invoke('pos-display:get', {})
      const preferences = { ...companyPreferences, ...part }
      const saved = await rendererApi.invoke('pos-display:save', { preferences, scope: 'company' })
      setDisplay(saved.companyPreferences)
    } catch (failure) {
      setDisplay(display)
      notify(errorMessage(failure, 'Não foi possível salvar a aparência.'), 'error')
    } finally {
      setSaving(false)
    }
  }

  if (!display) return error ? <RequestFailed error={error} onRetry={reload} /> : null
  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Aparência do frente de caixa"
          below="Vale na hora em todos os caixas que não escolheram a própria aparência."
        />
      </div>
      <Line title="Modelo">
        <Segmented
          label="Modelo"
          value={display.model}
          onChange={model => change({ model })}
          choices={posLayoutModels.map(({ id, name }) => ({ value: id, label: name }))}
        />
      </Line>
      <Line title="Produtos">
        <Segmented
          label="Ordem"
          value={display.sort}
          onChange={sort => change({ sort })}
          choices={[
            { value: 'best_sellers', label: 'Mais vendidos' },
            { value: 'all', label: 'Todos' },
            { value: 'custom', label: 'Escolhidos' },
          ]}
        />
      </Line>
      <Line title="Colunas">
        <Segmented
          label="Colunas"
          value={display.grid}
          onChange={grid => change({ grid: grid as Display['grid'] })}
          choices={numbers(2, 3, 4, 5, 6)}
        />
      </Line>
      <Line title="Linhas">
        <Segmented
          label="Linhas"
          value={display.rows}
          onChange={rows => change({ rows: rows as Display['rows'] })}
          choices={numbers(1, 2, 3, 4, 5, 6)}
        />
      </Line>
      {switches.map(([field, title, hint]) => (
        <Setting key={field} title={title} hint={hint}>
          <OnOff on={display[field]} onChange={on => change({ [field]: on })} />
        </Setting>
      ))}
    </section>
  )
}
