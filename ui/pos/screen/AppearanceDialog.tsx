import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { LocalTerminalSettings484 } from '../../settings/local/LocalTerminalSettings484'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Setting } from '../../shell/kit/choices/Setting'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { notify } from '../../shell/kit/notices/notify'
import { saveNavigationModel } from '../../shell/layout/menu/navigation-model'
import { posLayoutModels } from '../../shell/words/sale/pos-display'
import type { PosDisplay } from '../display'
import { pos, setPos, usePos } from '../state'
import { ChoiceLine, DisplayChoices } from './DisplayChoices'

/** How the selling screen looks. It changes behind the dialog while one chooses. */
export function AppearanceDialog({ canEditCompany, onClose }: { canEditCompany: boolean; onClose(): void }) {
  const display = usePos(state => state.display)
  const [before] = useState(display)
  const [saving, setSaving] = useState<'device' | 'company' | null>(null)
  const change = (part: Partial<PosDisplay>) => setPos({ display: { ...pos().display, ...part } })

  function cancel() {
    setPos({ display: before })
    onClose()
  }

  async function save(scope: 'device' | 'company') {
    setSaving(scope)
    try {
      const { companyScope, deviceScope, display } = pos()
      const { preferences } = await rendererApi.invoke('pos-display:save', { deviceScope, preferences: display, scope })
      setPos({ display: preferences })
      saveNavigationModel(companyScope, preferences.model)
      notify(scope === 'company' ? 'Aparência salva para toda a empresa.' : 'Aparência deste caixa salva.')
      onClose()
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível salvar a aparência.'), 'error')
      setSaving(null)
    }
  }

  const layout = posLayoutModels.find(({ id }) => id === display.model)!
  return (
    <Modal
      title="Aparência do caixa"
      className="side appearance"
      onClose={cancel}
      footer={
        <>
          {canEditCompany && (
            <Button busy={saving === 'company'} disabled={!!saving} onClick={() => save('company')}>
              Salvar para a empresa
            </Button>
          )}
          <Button look="primary" busy={saving === 'device'} disabled={!!saving} onClick={() => save('device')}>
            Salvar neste caixa
          </Button>
        </>
      }
    >
      <div>
        <Segmented
          label="Modelo"
          value={display.model}
          onChange={model => change({ model })}
          choices={posLayoutModels.map(({ id, name }) => ({ value: id, label: name }))}
        />
        <small className="quiet">{layout.hint}</small>
      </div>
      <div>
        <DisplayChoices display={display} onChange={change} />
        <ChoiceLine title="Imprimir o cupom">
          <Segmented
            label="Impressão"
            value={display.receiptPrintMode}
            onChange={receiptPrintMode => change({ receiptPrintMode, autoPrintReceipt: receiptPrintMode === 'always' })}
            choices={[
              { value: 'ask', label: 'Perguntar' },
              { value: 'always', label: 'Sempre' },
              { value: 'never', label: 'Nunca' },
            ]}
          />
        </ChoiceLine>
        <Setting title="Fotos dos produtos">
          <OnOff
            on={display.productImageSize !== 'none'}
            onChange={on => change({ productImageSize: on ? 'compact' : 'none' })}
          />
        </Setting>
      </div>
      <Colors />
    </Modal>
  )
}

/** Opened, it shows the colours on the whole page while one chooses. */
function Colors() {
  const [open, setOpen] = useState(false)
  return (
    <details onToggle={event => setOpen(event.currentTarget.open)}>
      <summary>
        Cores de toda a tela
        <Icon of={ChevronDown} />
      </summary>
      {open && <LocalTerminalSettings484 compact notify={notify} />}
    </details>
  )
}
