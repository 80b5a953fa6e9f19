import { useEffect, useState } from 'react'
import { shiftDate } from '../../../../common/dates'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { Segmented } from '../../../../ui/shell/kit/choices/Segmented'
import { DateInput } from '../../../../ui/shell/kit/fields/DateInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { useNow } from '../../../../ui/shell/use-now'
import { formatShortDate, todayLocal } from '../../../../ui/shell/words/dates'
import type { Petshop, PetshopPart } from '../frame/use-petshop'

type Choice = 'today' | 'tomorrow' | 'period'

/** Which days a list shows. Past midnight "Hoje" is the new day. */
export function useDays(screen: Petshop, part: PetshopPart) {
  const { period, setPeriod, led } = screen
  const [choice, choose] = useState<Choice>('today')
  useNow(30_000)
  const today = todayLocal()
  const tomorrow = shiftDate(today, 1)
  const day = choice === 'period' ? undefined : { today, tomorrow }[choice]
  const range = day ? { from: day, to: day } : period

  // Whoever has just booked something sees it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each record that somebody is led to.
  useEffect(() => {
    if (led?.part !== part || !led.day || (led.day >= range.from && led.day <= range.to)) return
    if (led.day === today) return choose('today')
    if (led.day === tomorrow) return choose('tomorrow')
    choose('period')
    setPeriod({ from: led.day, to: led.day })
  }, [led])

  return { choice, choose, range }
}

export type Days = ReturnType<typeof useDays>

const inOrder = (...days: [string, string]) => days.sort() as [string, string]

const days = [
  { value: 'today', label: 'Hoje' },
  { value: 'tomorrow', label: 'Amanhã' },
] as const

export function DaysChoice({ days: { choice, choose }, screen }: { days: Days; screen: Petshop }) {
  const { period, setPeriod } = screen
  const [open, setOpen] = useState(false)
  const isPeriod = choice === 'period'
  return (
    <>
      <Segmented<Choice> label="Dias" choices={days} value={choice} onChange={choose} />
      <PopupPanel
        label={isPeriod ? `${formatShortDate(period.from)} a ${formatShortDate(period.to)}` : 'Período'}
        name="Período"
        className="petshop-period"
        open={open}
        onOpen={next => {
          setOpen(next)
          if (next) choose('period')
        }}
      >
        <Field label="De">
          <DateInput
            className="input"
            value={period.from}
            onDate={from => setPeriod({ from, to: inOrder(from, period.to)[1] })}
          />
        </Field>
        <Field label="Até">
          <DateInput
            className="input"
            value={period.to}
            onDate={to => setPeriod({ from: inOrder(to, period.from)[0], to })}
          />
        </Field>
      </PopupPanel>
    </>
  )
}
