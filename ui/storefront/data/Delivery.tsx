import { Plus, X } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { NumberField, TextField } from '../../shell/kit/record/fields'
import { isChanged, RecordContext, useRecord } from '../../shell/kit/record/record'
import { useEditedPart } from '../edited-part'
import { useStoreForm } from '../form'
import { CentsField } from '../panels/forms/fields'
import { useEntries, Within } from '../panels/forms/Within'
import { type StorePart, useOnlineStore } from '../store'

/** What is decided about delivery is kept apart from the store's own settings, and saved with them. */
function Part({ of: part, children }: { of: StorePart; children: ReactNode }) {
  return <RecordContext value={useEditedPart(useOnlineStore(), part)}>{children}</RecordContext>
}

/** Where the shop brings its goods, for how much, and who does. */
export const Delivery = () => (
  <>
    <Part of="delivery">
      <Fees />
    </Part>
    <Part of="zones">
      <Zones />
    </Part>
    <Part of="drivers">
      <Drivers />
    </Part>
  </>
)

function Fees() {
  const { record, edit } = useRecord()
  const { set } = useStoreForm()
  return (
    <>
      <section className="settings">
        <DeliverySwitch
          wide
          name="enabled"
          title="Oferecer entrega no catálogo"
          onChange={on => {
            edit({ enabled: on })
            set('own_delivery_enabled', on ? 1 : 0)
          }}
        />
        <DeliverySwitch name="zipRangeEnabled" title="Calcular por CEP/faixa" />
        <DeliverySwitch name="radiusEnabled" title="Calcular por distância" />
      </section>
      <section className="fields store-fees">
        <CentsField name="ownDeliveryBaseFeeCents" label="Taxa base (R$)" />
        <CentsField name="ownDeliveryPerKmCents" label="Valor por km (R$)" />
        <CentsField name="ownDeliveryMinimumCents" label="Pedido mínimo (R$)" />
        <CentsField name="ownDeliveryFreeFromCents" label="Frete grátis a partir de (R$)" />
        <NumberField
          name="ownDeliveryMaxKm"
          label="Raio máximo (km)"
          decimals={1}
          value={numberOf(record.ownDeliveryMaxKm) || 10}
          changes={(_, km) => ({ ownDeliveryMaxKm: Math.max(0.5, km || 10) })}
        />
        <Minutes name="ownDeliveryDefaultEtaMinutes" label="Previsão padrão (minutos)" />
      </section>
    </>
  )
}

function DeliverySwitch({
  name,
  title,
  wide,
  onChange,
}: {
  name: string
  title: string
  wide?: boolean
  onChange?(on: boolean): void
}) {
  const { record, loaded, edit } = useRecord()
  return (
    <Setting title={title} wide={wide} changed={isChanged(record[name], loaded[name])}>
      <OnOff name={name} on={isSet(record[name])} onChange={onChange ?? (on => edit({ [name]: on }))} />
    </Setting>
  )
}

function Minutes({ name, label }: { name: string; label: string }) {
  const { record } = useRecord()
  return (
    <NumberField
      name={name}
      label={label}
      decimals={0}
      value={numberOf(record[name]) || 60}
      changes={(_, minutes) => ({ [name]: Math.max(10, minutes || 60) })}
    />
  )
}

function Zones() {
  return (
    <Entries
      above="COBERTURA POR CEP"
      title="Faixas e valores de entrega"
      add="Adicionar faixa"
      another={count => ({
        ...{ name: `Região ${count + 1}`, rule_type: 'range', zip_start: '', zip_end: '' },
        ...{ fee_cents: 0, free_from_cents: 0, eta_minutes: 60, active: 1 },
      })}
    >
      <TextField name="name" label="Nome da região" />
      <ZipField name="zip_start" older="zipStart" label="CEP inicial" />
      <ZipField name="zip_end" older="zipEnd" label="CEP final" />
      <CentsField name="fee_cents" label="Frete (R$)" />
      <Minutes name="eta_minutes" label="Prazo (min)" />
    </Entries>
  )
}

function ZipField({ name, older, label }: { name: string; older: string; label: string }) {
  const { record } = useRecord()
  return (
    <TextField
      name={name}
      label={label}
      inputMode="numeric"
      clean={typed => typed.replace(/\D/g, '').slice(0, 8)}
      shown={textOf(record[name]) || textOf(record[older])}
    />
  )
}

const Drivers = () => (
  <Entries
    above="EQUIPE DE ENTREGA"
    title="Motoboys"
    add="Adicionar motoboy"
    another={() => ({ name: '', phone: '', plate: '', active: 1 })}
  >
    <TextField name="name" label="Nome" />
    <TextField name="phone" label="WhatsApp" inputMode="tel" />
    <TextField name="plate" label="Placa / identificação" />
  </Entries>
)

/** A list that is saved whole: as long as nobody has read it, nothing can be added to it. */
function Entries({
  above,
  title,
  add,
  another,
  children,
}: {
  above: string
  title: string
  add: string
  another(count: number): Fields
  /** The fields of one entry. */
  children: ReactNode
}) {
  const { record } = useRecord()
  const { entries, change } = useEntries('rows')
  const list = useRef<HTMLUListElement>(null)
  const added = useRef(false)
  useEffect(() => {
    // A name that was only proposed is typed over.
    if (added.current) list.current?.querySelector<HTMLInputElement>('li:last-child input')?.select()
    added.current = false
  })
  return (
    <section>
      <Head above={above} title={title}>
        <Button
          icon={Plus}
          disabled={!record.rows}
          onClick={() => {
            added.current = true
            change(rows => [...rows, another(rows.length)])
          }}
        >
          {add}
        </Button>
      </Head>
      <ul ref={list}>
        {entries.map((_, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an entry has nothing of its own that stays.
          <li key={at} className="store-row">
            <Within field="rows" at={at}>
              {children}
            </Within>
            <IconButton icon={X} label="Remover" onClick={() => change(rows => rows.toSpliced(at, 1))} />
          </li>
        ))}
      </ul>
    </section>
  )
}
