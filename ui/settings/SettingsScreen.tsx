import '../../assets/styles/settings.css'
import { type ComponentType, type KeyboardEvent, useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { Button } from '../shell/kit/buttons/Button'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { leadToNextField } from '../shell/kit/fields/next-field'
import { useShell } from '../shell/layout/shell'
import { SettingsNavigation } from '../shell/settings/SettingsNavigation'
import { SettingsSectionFrame } from '../shell/settings/SettingsSectionFrame'
import { type SettingsAreaId, settingsAreas } from './areas'
import { CompanyData } from './company/CompanyData'
import { CreditTerms } from './credit/CreditTerms'
import { SettingsFormContext } from './form/form'
import { useSettingsForm } from './form/use-settings-form'
import { BrandLook } from './look/BrandLook'
import { KioskMode } from './operation/KioskMode'
import { Notices } from './operation/Notices'
import { dataPanels, operationPanels, paymentPanels, systemPanels } from './panels'
import { PriceScheduleSettings533 } from './prices/PriceScheduleSettings533'
import { LocalOperationStatePanel } from './sync/LocalOperationStatePanel'
import { SystemSettings } from './system/SystemSettings'
import { TillSettings } from './till/TillSettings'

const panels: Record<SettingsAreaId, readonly ComponentType[]> = {
  modules: [TillSettings],
  company: [CompanyData],
  branding: [BrandLook],
  payments: paymentPanels,
  operation: [Notices, KioskMode, ...operationPanels],
  credit: [CreditTerms],
  data: dataPanels,
  system: [SystemSettings, ...systemPanels],
}
const areas = settingsAreas.filter(({ id }) => panels[id].length > 0)

const areaIn = (query: URLSearchParams): string | undefined =>
  ['overview', ...areas.map(({ id }) => id)].find(id => id === query.get('section'))

/** Enter leads from field to field. What has a form of its own knows what Enter does there. */
function leadOn(event: KeyboardEvent): void {
  if (!(event.target as Element).closest('form, .modal, [role="combobox"]')) leadToNextField(event)
}

/** Everything that a company decides once, in one form: nothing holds before it is saved. */
export function SettingsScreen() {
  const { menu } = useShell('menu')
  const { form, loaded, saving, status, dirty, save, reload } = useSettingsForm()
  const [query] = useSearchParams()
  const [area, setArea] = useState(areaIn(query) ?? 'overview')

  useEffect(() => {
    const wanted = areaIn(query)
    if (wanted) setArea(wanted)
    if (query.get('focus') !== 'stock') return
    // The area is drawn first.
    const timer = setTimeout(
      () => document.getElementById('stock-policy')?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
      80,
    )
    return () => clearTimeout(timer)
  }, [query])

  return (
    <SettingsFormContext value={form}>
      <SettingsNavigation
        section={area}
        sections={areas}
        onSelect={setArea}
        dirty={dirty}
        status={status}
        equipment={menu.some(({ route }) => route === '/equipamentos')}
        operationState={<LocalOperationStatePanel />}
        priceSchedule={foot => <PriceScheduleSettings533 foot={foot} />}
        actions={
          <>
            <Button disabled={saving} onClick={reload}>
              Recarregar salvos
            </Button>
            <NextStep busy={saving && 'Salvando...'} disabled={!loaded || dirty === 0} onClick={save}>
              Salvar configurações
            </NextStep>
          </>
        }
      >
        <SettingsSectionFrame section={area}>
          {areas.flatMap(({ id }) =>
            panels[id].map((Panel, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: an area's panels never change places.
              // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside.
              <div key={`${id}-${at}`} data-settings-panel={id} onKeyDown={leadOn}>
                <Panel />
              </div>
            )),
          )}
        </SettingsSectionFrame>
      </SettingsNavigation>
    </SettingsFormContext>
  )
}
