import { useEffect, useRef, useState } from 'react'
import { shiftDate } from '../../../../common/dates'
import { usePush } from '../../../../ui/shell/layout/live/use-push'
import { useRequest } from '../../../../ui/shell/request'
import { todayLocal } from '../../../../ui/shell/words/dates'
import type { AppointmentListRow } from '../../main/agenda/appointments'
import type { Stay } from '../../main/agenda/stays'
import type { PlanListRow } from '../../main/plans/plans'

export type PetshopPart =
  | 'overview'
  | 'tutors'
  | 'pets'
  | 'agenda'
  | 'stays'
  | 'plans'
  | 'contracts'
  | 'veterinary'
  | 'documents'
  | 'notifications'
  | 'reports'

export type Tutor = { id: number; name: string }

/** Days on the shop's calendar, both included. */
export type Period = { from: string; to: string }

/** For whom something new is booked, as far as that is known. */
export type Whom = { tutor?: Tutor; pet?: { id: number; name: string } }

/** What lies over the screen. Without a record it is a new one. */
export type Layer =
  | { kind: 'tutor'; id?: number; section?: string }
  | { kind: 'pet'; id?: number; section?: string; tutor?: Tutor }
  | ({ kind: 'appointment'; of?: AppointmentListRow } & Whom)
  | ({ kind: 'stay'; of?: Stay } & Whom)
  | { kind: 'contract'; tutor?: Tutor }
  | { kind: 'plan'; plan: PlanListRow; tutor: Tutor }

/** A record to which somebody was led, and its day where it has one. */
export type Led = { part: PetshopPart; id: number; day?: string }

const usualDays = 30

/** All that the parts of the screen share. */
export function usePetshop() {
  const dashboard = useRequest('petshop:dashboard')
  const { reload } = dashboard
  const [news, setNews] = useState(0)
  const [part, setPart] = useState<PetshopPart>('overview')
  const [led, setLed] = useState<Led>()
  const [search, setSearch] = useState('')
  const [period, setPeriod] = useState<Period>(() => {
    const to = todayLocal()
    return { from: shiftDate(to, -usualDays), to }
  })
  const [layer, open] = useState<Layer>()

  function leadTo(next: Led) {
    setSearch('')
    setLed(next)
    setPart(next.part)
  }
  function refresh() {
    setNews(times => times + 1)
    reload()
  }
  usePush('petshop:changed', refresh)

  return {
    dashboard,
    /** Rises with everything that changes in the pet shop, here or elsewhere. */
    news,
    refresh,
    part,
    show(next: PetshopPart) {
      setLed(undefined)
      setPart(next)
    },
    led,
    /** Shows a record in its part, whatever was looked for there. */
    leadTo,
    /** Something new is shown at once to whoever looks at its list; from elsewhere nobody is sent there. */
    added(record: Led) {
      if (record.part === part) leadTo(record)
    },
    /** What was looked for last: it goes along from part to part. */
    search,
    setSearch,
    /** The same days for guests, appointments and the report. */
    period,
    setPeriod,
    layer,
    open,
    close: () => open(undefined),
  }
}

export type Petshop = ReturnType<typeof usePetshop>

/** Reads again what a part shows, whenever something has changed. */
export function useNews({ news }: Pick<Petshop, 'news'>, reload: () => unknown): void {
  const latest = useRef({ news, reload })
  latest.current.reload = reload
  useEffect(() => {
    const { current } = latest
    if (current.news === news) return
    current.news = news
    current.reload()
  }, [news])
}

/** The record beside the list: the one that was pressed, or to which somebody was led. Undefined until then. */
export function useChosen({ led }: Petshop, part: PetshopPart) {
  const [id, choose] = useState<number>()
  useEffect(() => {
    if (led?.part === part) choose(led.id)
  }, [led, part])
  return [id, choose] as const
}
