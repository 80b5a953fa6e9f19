/*
 * Creates or edits a driver in a form over the deliveries screen. The screen lends its busy state,
 * its failure and its list; the dialog keeps only the draft. Saving sends the draft, reads the
 * list again, hands the saved driver to whoever opened the dialog, and only then closes it.
 */
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { leadThroughForm } from '../../../../ui/shell/kit/fields/next-field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { DeliveryDriver } from '../../main/records'
import type { Deliveries } from '../frame/use-deliveries'

/**
 * Literal types let input.name index the draft record. Everything but the label is spread onto the
 * input as attributes.
 */
const fields = [
  { name: 'name', label: 'Nome completo', maxLength: 120, required: true },
  { name: 'phone', label: 'Telefone com DDD (opcional)', maxLength: 120, type: 'tel' },
  { name: 'vehicle', label: 'Veículo / modelo (opcional)', maxLength: 120 },
  { name: 'plate', label: 'Placa (opcional)', maxLength: 10, placeholder: 'ABC1D23 ou ABC-1234' },
] as const

export function DriverDialog({
  screen,
  driver,
  onSaved,
}: {
  screen: Deliveries
  /** Missing for a new one. */
  driver?: DeliveryDriver
  /**
   * Gets the driver from the answer to the save, not the draft, so a new one comes with an id.
   */
  onSaved?(driver: DeliveryDriver): void
}) {
  const { found, list, busy, failure, run, closeLayer } = screen
  // Filled once, when the dialog mounts; later readings of the list don't overwrite what is typed.
  // The row holds active as a number, the draft as a boolean, and a new driver starts active.
  const [record, setRecord] = useState({
    ...{ name: '', phone: '', vehicle: '', plate: '' },
    ...(driver && { name: driver.name, phone: driver.phone, vehicle: driver.vehicle, plate: driver.plate }),
    active: driver ? driver.active === 1 : true,
  })

  async function save() {
    // Taken before the save, because the ids known until now are what tells a new driver apart.
    const known = new Set(found?.drivers.map(({ id }) => id))
    const drivers = await run('driver', () =>
      rendererApi.invoke('gas:saveDriver', { ...record, ...(driver && { id: driver.id, version: driver.version }) }),
    )
    // Without an answer the dialog stays open with its draft, and the failure shows beneath the
    // fields.
    if (!drivers) return
    await list.load()
    // An edited driver is found by id, a new one by an id not known before: with 1 and 2 known and
    // 1, 2, 3 answered, it is 3.
    const saved = drivers.find(({ id }) => (driver ? id === driver.id : !known.has(id)))
    if (saved) onSaved?.(saved)
    // Comes after onSaved, so a layer opened in that callback would be closed again here.
    closeLayer()
    notify('Cadastro do entregador salvo.')
  }

  return (
    <Dialog
      title={driver ? 'Editar entregador' : 'Novo entregador'}
      busy={busy !== ''}
      onClose={closeLayer}
      onSubmit={save}
      onKeyDown={leadThroughForm}
      actions={
        <DialogActions busy={busy === 'driver'} cancelLabel="Voltar" onCancel={closeLayer}>
          Salvar entregador
        </DialogActions>
      }
    >
      {fields.map(({ label, ...input }) => (
        <Field key={input.name} label={label}>
          <input
            className="input"
            autoComplete="off"
            {...input}
            value={record[input.name]}
            onChange={event => setRecord({ ...record, [input.name]: event.target.value })}
          />
        </Field>
      ))}
      {driver && (
        <Check checked={record.active} onChange={active => setRecord({ ...record, active })}>
          Entregador ativo
        </Check>
      )}
      <Notice type="error">{failure.of === 'driver' && failure.message}</Notice>
    </Dialog>
  )
}
