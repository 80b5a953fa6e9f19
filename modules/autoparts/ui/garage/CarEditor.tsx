import { type Fields, idOf, textOf } from '../../../../common/fields'
import { rendererApi } from '../../../../ui/shell/client'
import type { LookupRecord } from '../../../../ui/shell/kit/fields/RecordLookupField'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import { plateText } from '../../common/plate'
import type { CustomerVehicleRow, ListedCustomerVehicle } from '../../main/records'
import { vehicleTypeName } from '../vehicle/words'
import { CustomerField, linkedRecord } from '../workshop/record/lookups'
import { RecordEditor, type RecordPart } from '../workshop/record/RecordEditor'
import { CarPhoto, emptyCar, IdentityFields, TechnicalFields } from './CarFields'
import { carName, carYears, kilometers } from './words'

type PartId = 'identity' | 'technical'

const parts: RecordPart<PartId>[] = [
  {
    id: 'identity',
    title: 'Dono e veículo',
    fields: [
      ...['customerId', 'vehicle_type', 'plate', 'make', 'model', 'version', 'manufacture_year', 'model_year'],
      'photo_path',
    ],
    holds: record => [plateText(record.plate), carName(record)].filter(Boolean).join(' • '),
    content: (
      <>
        <div className="fields">
          <CustomerField />
          <IdentityFields />
        </div>
        <CarPhoto />
      </>
    ),
  },
  {
    id: 'technical',
    title: 'Detalhes técnicos',
    fields: ['renavam', 'vin', 'engine', 'fuel', 'transmission', 'mileage', 'color', 'notes'],
    holds: ({ engine, fuel, vin }) => [engine, fuel, vin].map(textOf).filter(Boolean).join(' • '),
    content: (
      <div className="fields">
        <TechnicalFields />
      </div>
    ),
  },
]

const missing = (record: Fields) => [
  !idOf(record.customerId) && { tab: 'identity' as const, field: 'customerId', message: 'Selecione o cliente.' },
  !textOf(record.plate) &&
    !(textOf(record.make) && textOf(record.model)) && {
      tab: 'identity' as const,
      field: 'plate',
      message: 'Informe a placa ou montadora e modelo.',
    },
]

/** The car as it will stand in the garage. */
function Summary() {
  const { record } = useRecord()
  return (
    <section className="aside" aria-label="Resumo do veículo">
      <Head
        above={vehicleTypeName(record.vehicle_type)}
        title={plateText(record.plate) || 'SEM PLACA'}
        below={carName(record) || 'Veículo sem descrição'}
      />
      <dl className="bill">
        <Line name="Cliente">{textOf((record.customer as LookupRecord | null)?.name) || '—'}</Line>
        <Line name="Ano / modelo">{carYears(record)}</Line>
        <Line name="Quilometragem">{kilometers(record.mileage)}</Line>
      </dl>
    </section>
  )
}

/** A customer's car: new, or with all that is known of it. */
export function CarEditor({
  car,
  onSaved,
  onClose,
}: {
  car?: ListedCustomerVehicle
  onSaved(car: CustomerVehicleRow): void
  onClose(): void
}) {
  const stored: Fields = car ?? { ...emptyCar, vehicle_type: 'car' }
  return (
    <RecordEditor
      title={car ? 'Editar veículo do cliente' : 'Adicionar veículo ao cliente'}
      form={{
        ...stored,
        customer: linkedRecord(car?.customer_id, car?.customer_name),
        customerId: car?.customer_id ?? '',
      }}
      isNew={!car}
      parts={parts}
      opens="identity"
      missing={missing}
      note=""
      saveLabel="Salvar veículo"
      onSave={async ({ customer: _, ...changes }) => {
        // It is stored whole: what was left alone goes along as it is.
        onSaved((await rendererApi.invoke('autoparts:customer-vehicles:save', { ...stored, ...changes })).vehicle)
      }}
      onClose={onClose}
      summary={<Summary />}
    />
  )
}
