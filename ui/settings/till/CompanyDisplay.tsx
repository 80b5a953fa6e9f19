/*
 * Edits the company-wide look of the selling screen and saves at each choice, without a save
 * button. The stored preferences are fetched into local state, which a change updates first and
 * the answer to the save then replaces. A push about changed settings fetches them again.
 */
import { useEffect, useState } from 'react'
import type { HostManagedPosDisplay } from '../../../main/sale/pos-display-choices'
import { ChoiceLine, DisplayChoices } from '../../pos/screen/DisplayChoices'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useRequest } from '../../shell/request'
import { posLayoutModels } from '../../shell/words/sale/pos-display'

type Display = HostManagedPosDisplay

/** How the selling screen looks on every register that has not chosen a look of its own. Each choice holds at once. */
export function CompanyDisplay() {
  const { data, error, reload } = useRequest('pos-display:get', {})
  // Undefined until the first answer; until then nothing is drawn, or the error with its retry.
  const [display, setDisplay] = useState<Display>()
  const [saving, setSaving] = useState(false)
  useEffect(() => setDisplay(data?.companyPreferences), [data])
  usePush('pos:display-settings-changed', reload)

  async function change(part: Partial<Display>) {
    // One save at a time: a choice made while another is being saved is dropped.
    if (!display || saving) return
    setSaving(true)
    // Shown before it is stored, so the controls follow the click without waiting.
    setDisplay({ ...display, ...part })
    try {
      // Over what is stored now, so that another window's choice beside this one stays.
      const { companyPreferences } = await rendererApi.invoke('pos-display:get', {})
      // `part` comes last and wins, but just for its own keys: { model } leaves the rest as
      // stored.
      const preferences = { ...companyPreferences, ...part }
      const saved = await rendererApi.invoke('pos-display:save', { preferences, scope: 'company' })
      setDisplay(saved.companyPreferences)
    } catch (failure) {
      // `display` here is still the value from before the change, as this call keeps the one of
      // its render.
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
      <ChoiceLine title="Modelo">
        <Segmented
          label="Modelo"
          value={display.model}
          onChange={model => change({ model })}
          choices={posLayoutModels.map(({ id, name }) => ({ value: id, label: name }))}
        />
      </ChoiceLine>
      <DisplayChoices display={display} onChange={change} />
    </section>
  )
}
