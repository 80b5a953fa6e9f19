/*
 * Shows the switches for taking orders and, once opening hours are switched on, a weekly
 * timetable. The switches are bound to the form by field name, while the timetable is nested data
 * that `BusinessHours` rewrites through the record's `edit`. A time passes through `Hour` first,
 * which holds back unfinished typing until it is a valid time of day.
 */
import { useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { Check } from '../../shell/kit/choices/Check'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { Head } from '../../shell/kit/figures/Head'
import { useRecord } from '../../shell/kit/record/record'
import { StoreSwitch } from '../data/fields'
import { useStoreForm } from '../form'

const studioWeekdays = [
  ['mon', 'Segunda'],
  ['tue', 'Terça'],
  ['wed', 'Quarta'],
  ['thu', 'Quinta'],
  ['fri', 'Sexta'],
  ['sat', 'Sábado'],
  ['sun', 'Domingo'],
] as const

/** Whether and when the store takes orders. */
export function ReceivingHours() {
  const { config, kind } = useStoreForm()
  // A plain catalogue neither delivers nor sells online, so the switches about orders in the PDV,
  // notices to the store and pickup codes are left out for it.
  const sells = kind.delivery || kind.online
  return (
    <section>
      <Head title="Horários e recebimento" />
      <div className="settings">
        {sells && <StoreSwitch name="online_orders_enabled" title="Receber pedidos no PDV" />}
        <StoreSwitch name="orders_open" title="Aceitar novos pedidos" />
        <StoreSwitch name="whatsapp_button_enabled" title="Mostrar botão do WhatsApp" />
        {sells && <StoreSwitch name="whatsapp_orders_enabled" title="Avisar a loja sobre novos pedidos no WhatsApp" />}
        <StoreSwitch name="orders_outside_hours_enabled" title="Aceitar pedidos fora do horário" />
        {sells && <StoreSwitch name="pickup_code_enabled" title="Conferir código na retirada" />}
        <StoreSwitch name="business_hours_enabled" title="Controlar pedidos pelo horário" />
      </div>
      {Number(config.business_hours_enabled ?? 0) !== 0 && <BusinessHours />}
    </section>
  )
}

/**
 * Times are stored under `businessHours`, then the weekday key, then `enabled`, `open` and
 * `close`. The weekday keys of `studioWeekdays` are therefore part of the stored data, unlike
 * their labels.
 */
function BusinessHours() {
  const { record, edit } = useRecord()
  // Both levels go through `recordOf` because the result is destructured and spread, also for a
  // day about which nothing has been stored yet.
  const hoursOf = (config: Fields, day: string) => recordOf(recordOf(config.businessHours)[day])
  // Merges at each level, so the other days and the day's other fields survive: changing `close`
  // to 20:00 on a Monday of 08:00 to 18:00 leaves `open` at 08:00 and `enabled` as it was. It
  // builds on the config that `edit` hands over, not on the one this render saw.
  const change = (day: string, hours: Fields) =>
    edit(config => ({
      ...config,
      businessHours: { ...recordOf(config.businessHours), [day]: { ...hoursOf(config, day), ...hours } },
    }))
  return (
    <>
      <ul className="store-hours">
        {studioWeekdays.map(([day, label]) => {
          const { enabled, open, close } = hoursOf(record, day)
          return (
            <li key={day}>
              <Check checked={Boolean(enabled)} onChange={enabled => change(day, { enabled })}>
                {label}
              </Check>
              <Hour label={`Abertura ${label}`} value={textOf(open)} onChange={open => change(day, { open })} />
              até
              <Hour label={`Fechamento ${label}`} value={textOf(close)} onChange={close => change(day, { close })} />
            </li>
          )
        })}
      </ul>
      <p className="remark">Fechamento antes da abertura significa atendimento até o dia seguinte.</p>
    </>
  )
}

/** Only a whole time gets into the form: half of one would be published. */
function Hour({ label, value, onChange }: { label: string; value: string; onChange(time: string): void }) {
  // What is being typed, or undefined when the stored value is to be shown.
  const [typed, setTyped] = useState<string>()
  return (
    <ClockInput
      aria-label={label}
      value={typed ?? value}
      onChange={time => {
        // Kept even when it is incomplete; otherwise the input would jump back to the stored time
        // in the middle of typing.
        setTyped(time)
        // Accepts 00:00 to 23:59 with two digits on both sides, so 24:00 and 8:30 stay out. If
        // 08:00 is stored and "09:" is typed, the form keeps 08:00, and leaving the field shows it
        // again.
        if (/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) onChange(time)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
