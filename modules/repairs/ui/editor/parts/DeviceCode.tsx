import { useState } from 'react'
import { TextField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { useAction } from '../../../../../ui/shell/request'
import { typedText } from '../../../../../ui/shell/words/typed-text'
import type { RepairOrder } from '../../../main/records'

/** What unlocks the device. A stored code is read only when somebody asks for it, and stays until somebody types. */
export function DeviceCode({ order }: { order: RepairOrder | undefined }) {
  const { record } = useRecord()
  const [read, setRead] = useState<{ code: string; at: string }>()
  const reveal = useAction('technical:orders:device-password', ({ devicePassword }) =>
    setRead({ code: devicePassword, at: order!.updated_at }),
  )
  const stored = !!order?.has_device_password
  // Once the order was saved again it may have another code, or none.
  const code = read && read.at === order?.updated_at ? read.code : undefined
  const touched = record.devicePassword !== undefined
  const shown = touched ? typedText(record.devicePassword) : (code ?? '')
  const hint =
    stored && touched && !shown
      ? 'A senha guardada será apagada ao salvar.'
      : stored && code === ''
        ? 'Esta senha foi protegida em outro computador e só pode ser lida lá.'
        : stored &&
          !touched &&
          !code && (
            <button type="button" className="repair-reveal" onClick={() => reveal({ id: order.id })}>
              {reveal.error ? `${reveal.error} Tentar novamente` : 'Mostrar senha guardada'}
            </button>
          )
  return (
    <TextField
      name="devicePassword"
      label="Senha / padrão de teste"
      placeholder={stored && !touched ? '••••••' : 'Opcional'}
      maxLength={100}
      shown={shown}
      hint={hint}
    />
  )
}
