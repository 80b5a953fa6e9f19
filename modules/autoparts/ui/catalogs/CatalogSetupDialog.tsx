/*
 * Lets the shop choose its kinds of vehicle and then fetches a catalog for each. The choice lives
 * in the dialog until it is saved; the saved answer goes to the catalog store once the downloads
 * have been tried. One text, the current step, both tells the progress and locks the controls
 * while it isn't empty.
 */
import '../vehicle/vehicle.css'
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { OnOff } from '../../../../ui/shell/kit/choices/OnOff'
import { Setting } from '../../../../ui/shell/kit/choices/Setting'
import { Dialog } from '../../../../ui/shell/kit/dialogs/Dialog'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { VehicleType } from '../../common/vehicle'
import { vehicleTypeOptions, vehicleTypePlural } from '../vehicle/words'
import { allowedTypes, catalogsSaved, useCatalogs } from './store'

/** For which vehicles the shop has parts. On the first day it stays until somebody has chosen. */
export function CatalogSetupDialog({ required, onClose }: { required?: boolean; onClose(): void }) {
  const { preferences } = useCatalogs()
  // The stored choice is read once, when the dialog opens; a later change in the store doesn't
  // overwrite what is being ticked.
  const [chosen, choose] = useState(() => allowedTypes(preferences))
  const [step, setStep] = useState('')
  const busy = step !== ''

  async function save() {
    if (!chosen.length) return notify('Escolha pelo menos um catálogo.', 'error')
    setStep('Salvando a escolha')
    try {
      // Saved before any download, so that a lost connection costs a catalog but not the choice.
      const saved = await rendererApi.invoke('autoparts:catalog-preferences:save', { vehicleTypes: chosen })
      let failed = 0
      // One after the other, so that the step can say which is on its way: the second of three
      // reads "2 de 3".
      for (const [at, vehicleType] of chosen.entries()) {
        setStep(`Baixando marcas e modelos de ${vehicleTypePlural(vehicleType)} • ${at + 1} de ${chosen.length}`)
        // A failed download is counted and the next one still runs. If two of three fail, the
        // choice stands and the warning names 2.
        await rendererApi.invoke('autoparts:catalog:sync', { vehicleType }).catch(() => failed++)
      }
      if (failed)
        notify(
          `A seleção foi salva. ${failed} catálogo(s) ficaram para sincronizar quando houver conexão.`,
          'warning',
          6000,
        )
      else notify(`Catálogo configurado: ${saved.labels.join(', ')}.`)
      catalogsSaved(saved)
      onClose()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
      // Unlocks the dialog with the ticks as they were, so that saving can be tried again.
      setStep('')
    }
  }

  // A newly ticked kind goes to the end, so the downloads follow the order of ticking.
  const toggle = (type: VehicleType, on: boolean) =>
    choose(known => (on ? [...known, type] : known.filter(other => other !== type)))

  // While a choice is required, closing does nothing and there is no cancel button; only a save
  // that went through calls onClose.
  return (
    <Dialog
      wide
      title="Quais veículos esta empresa atende?"
      className={required ? 'vehicle-setup required' : 'vehicle-setup'}
      busy={busy}
      onClose={required ? () => {} : onClose}
      onSubmit={save}
      actions={
        <>
          {!required && (
            <Button disabled={busy} onClick={onClose}>
              Cancelar
            </Button>
          )}
          <Button look="primary" type="submit" busy={busy && 'Preparando catálogo…'} disabled={!chosen.length}>
            Salvar e baixar selecionados
          </Button>
        </>
      }
    >
      <p className="quiet">Escolha um ou mais tipos. O PDV baixa e mostra somente os catálogos marcados.</p>
      <div className="settings">
        {vehicleTypeOptions.map(({ code, icon, plural, subtitle }) => (
          <Setting
            key={code}
            wide
            title={
              <span className="vehicle-kind">
                <Icon of={icon} /> {plural}
              </span>
            }
            hint={subtitle}
          >
            <OnOff on={chosen.includes(code)} disabled={busy} onChange={on => toggle(code, on)} />
          </Setting>
        ))}
      </div>
      <p className="quiet" role="status">
        {step
          ? `${step}. Pode levar alguns instantes na primeira configuração.`
          : 'Veículos já cadastrados não são apagados. Se mudar a escolha depois, eles voltam a aparecer com todos os vínculos preservados.'}
      </p>
    </Dialog>
  )
}
