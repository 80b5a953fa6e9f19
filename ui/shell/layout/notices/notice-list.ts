import { recordOf } from '../../../../common/json'

export type Notice = {
  id: string
  title: string
  message: string
  type: string
  category: string
  /** Where it leads; may be empty. */
  route: string
  /** Where it leads for somebody who lacks that screen; may be empty. */
  otherwise: string
  createdAt: string
  read: boolean
}

export const noticeCategories = {
  all: 'Todos',
  platform: 'Admin e sistema',
  failure: 'Falhas',
  order: 'Vendas e caixa',
  reminder: 'Lembretes',
  payable: 'Contas a pagar',
  receivable: 'Contas a receber',
  stock: 'Estoque',
} as const

export type NoticeCategory = keyof typeof noticeCategories

const mostNotices = 80
const cut = (list: readonly Notice[]) => list.slice(0, mostNotices)

/** The first of several fields that says something. */
const told = (...values: unknown[]): string =>
  String(values.find(value => value !== undefined && value !== null && value !== '') ?? '')

const freshId = (kind: 'live' | 'local') => `${kind}-${Date.now()}-${Math.random().toString(36).slice(2)}`

const ourName = 'QuorvoOnline'

/** A notice in one line, for whoever sees it in passing: which order or customer it speaks of often stands in its title. */
export const inPassing = ({ title, message }: Pick<Notice, 'title' | 'message'>): string =>
  title === ourName || message.includes(title) ? message : `${title} • ${message}`

/** As the program itself writes it: the task to collect a debt begins so, and goes on with the customer's name. */
const namesDebtor = /Cobrar dívida •/

/** At the till customers read along: who owes what is only in the list there. */
export const mayPass = ({ category, message }: Pick<Notice, 'category' | 'message'>, atTill: boolean): boolean =>
  !atTill || (category !== 'receivable' && !namesDebtor.test(message))

export const passingType = ({ type }: Pick<Notice, 'type'>): 'error' | 'warning' | 'success' =>
  type === 'error' || type === 'warning' ? type : 'success'

/** What the main process says while the shop is at work. */
export function pushedNotice(payload: unknown, now: Date): Notice {
  const row = recordOf(payload)
  return {
    id: told(row.id, freshId('live')),
    title: told(row.title, ourName),
    message: told(row.message, row.body, row.title, 'Nova notificação'),
    type: told(row.type, 'info'),
    category: told(row.category, row.type, 'order'),
    route: told(row.route),
    otherwise: told(row.otherwise),
    createdAt: told(row.createdAt, now.toISOString()),
    read: false,
  }
}

const minute = 60_000

/** The tax office refuses everybody who asks too often, and says so again and again. */
const repeatsLong = /656|consumo indevido/i

const isPassing = ({ id }: Notice): boolean => /^(live|local)-/.test(id)

export function addPushed(list: readonly Notice[], notice: Notice, now: number): readonly Notice[] {
  const quietMs = (repeatsLong.test(notice.message) ? 10 : 2) * minute
  // What has a name of its own is no repetition: two customers called Ana may order in the same minute.
  const repeated =
    isPassing(notice) &&
    list.some(
      ({ message, category, createdAt }) =>
        message === notice.message && category === notice.category && now - Date.parse(createdAt) < quietMs,
    )
  return repeated ? list : cut([notice, ...list.filter(({ id }) => id !== notice.id)])
}

/** A failure that was shown in passing can be read again later, unless it came as a notice itself. */
export function addFailure(list: readonly Notice[], message: string, now: Date): readonly Notice[] {
  if (list.some(notice => message === notice.message || message === inPassing(notice))) return list
  return cut([
    {
      id: freshId('local'),
      title: 'Falha na operação',
      message,
      type: 'error',
      category: 'failure',
      route: '',
      otherwise: '',
      createdAt: now.toISOString(),
      read: false,
    },
    ...list,
  ])
}

export type Alert = { id: string; title: string; message: string; severity: string }

export function alertOf(value: unknown): Alert {
  const row = recordOf(value)
  return {
    id: `platform-${told(row.id)}-${told(row.updated_at, row.created_at)}`,
    title: told(row.title, 'Aviso da administração'),
    message: told(row.message, row.body, 'Existe um aviso importante para este PDV.'),
    severity: told(row.severity, 'info').toLowerCase(),
  }
}

/** The first that nobody has put away here. One that was changed since then is a new one. */
export const alertToShow = (alerts: readonly Alert[], putAway: ReadonlySet<string>): Alert | undefined =>
  alerts.find(({ id }) => !putAway.has(id))

function alertNotice(value: unknown, now: Date): Notice {
  const { id, title, message, severity } = alertOf(value)
  const row = recordOf(value)
  return {
    id,
    title,
    message,
    type: severity === 'danger' ? 'error' : severity,
    category: 'platform',
    route: told(row.route),
    otherwise: '',
    createdAt: told(row.updated_at, row.created_at, now.toISOString()),
    read: false,
  }
}

/** The administration's notices as they stand now, among all others by their time. */
export function mergeAlerts(
  list: readonly Notice[],
  rows: readonly unknown[],
  readIds: ReadonlySet<string>,
  now: Date,
): readonly Notice[] {
  const known = new Map(list.map(notice => [notice.id, notice]))
  const alerts = rows
    .map(row => alertNotice(row, now))
    .map(notice => ({ ...notice, read: known.get(notice.id)?.read ?? readIds.has(notice.id) }))
  const merged = [...alerts, ...list.filter(({ category }) => category !== 'platform')]
  return cut(
    merged.sort((one, other) => (one.createdAt < other.createdAt ? 1 : one.createdAt > other.createdAt ? -1 : 0)),
  )
}

/** What the shop has to think of, as the main process lists it; what happened meanwhile stays above. */
export function mergeImportant(list: readonly Notice[], rows: readonly unknown[], now: Date): readonly Notice[] {
  // The administration takes its alerts back itself.
  const own = list.filter(notice => notice.category === 'platform' || isPassing(notice))
  const ids = new Set(own.map(({ id }) => id))
  // What was told a moment ago is listed from now on, and new until somebody reads it.
  const unread = new Set(list.filter(({ read }) => !read).map(({ id }) => id))
  const important = rows
    .map(row => pushedNotice(row, now))
    .map(notice => ({ ...notice, read: !unread.has(notice.id) }))
    .filter(({ id }) => !ids.has(id))
  return cut([...own, ...important])
}
