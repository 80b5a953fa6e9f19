import { useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { SelectField, TextField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import type { RepairOrder } from '../../../main/records'
import type { ShopOptions } from '../use-options'
import { CustomerPicker } from './CustomerPicker'
import { DeviceCode } from './DeviceCode'
import { DeviceTypes } from './DeviceTypes'

/** Whose device it is, and how it is told from all the others on the shelf. */
export function DevicePart({ order, options }: { order: RepairOrder | undefined; options: ShopOptions }) {
  const { record } = useRecord()
  const [editsTypes, editTypes] = useState(false)
  const types = new Set([...options.deviceTypes, textOf(record.deviceType)].filter(Boolean))
  return (
    <>
      <p className="remark">Identificação para atendimento, impressão e WhatsApp.</p>
      <CustomerPicker />
      <div className="fields order-fields">
        <TextField name="customerName" label="Nome" required />
        <TextField name="customerPhone" label="WhatsApp" inputMode="tel" />
        <SelectField name="deviceType" label="Tipo" options={[...types].map(type => [type, type])} />
        <TextField name="brand" label="Marca" placeholder="Samsung, Apple..." />
        <TextField name="model" label="Modelo" />
        <TextField name="color" label="Cor" />
        <TextField name="imeiSerial" data-codes label="IMEI / número de série" />
        <DeviceCode order={order} />
        <TextField name="accessories" label="Acessórios entregues" placeholder="Capa, carregador..." />
      </div>
      {editsTypes ? (
        <DeviceTypes options={options} onClose={() => editTypes(false)} />
      ) : (
        <div className="more">
          <Button look="ghost" onClick={() => editTypes(true)}>
            Personalizar tipos
          </Button>
        </div>
      )}
    </>
  )
}
