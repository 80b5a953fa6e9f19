import { isWithin } from '../../common/dates'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { hasDamageNote } from '../database/files/damage'
import { formatBusinessDateTime, now } from '../frame/clock'
import { accountSettingKey, getSetting } from '../frame/settings'
import { state } from '../frame/state'
import type { ImportantNotice } from '../notifications/important'
import { emitPdvNotification } from '../notifications/notify'

const mostMs = 7 * 86_400_000

/** Why the day's copy could not be made; '' once one was. After a new start it is tried within seconds. */
let lastRefusal = ''

export function noteCopyRefusal(why: string): void {
  lastRefusal = why
  if (!why) told.clear()
}

const told = new Set<string>()

/** The day's copy is made while nobody looks at the notices, and tried again every few minutes: that is told once. */
export function tellDataInDanger(): void {
  for (const { id, title, message, route, type } of dataInDangerNotices()) {
    if (told.has(id)) continue
    told.add(id)
    emitPdvNotification({ id, title, body: message, route, type })
  }
}

/** What endangers the shop's data, and what to do about it, for whoever looks at the notices. */
export const dataInDangerNotices = (): ImportantNotice[] => [...damaged(), ...overdue()]

function damaged(): ImportantNotice[] {
  if (!hasDamageNote(state.databasePath)) return []
  return [
    notice({
      id: 'data-damaged',
      title: 'Os dados deste computador precisam de reparo',
      message: 'Uma parte do arquivo não pôde ser lida. Feche o programa e abra-o de novo: ele se repara ao abrir.',
    }),
  ]
}

/** A shop that was closed for a month lacks copies, too: the first one after it is no reason to worry. */
function overdue(): ImportantNotice[] {
  const last = getSetting(accountSettingKey('last_backup_at'))
  if (!lastRefusal || !currentOperatorIsOwnerAdmin() || isWithin(Date.parse(last), mostMs)) return []
  const said = last
    ? { title: 'Sem backup há mais de uma semana', message: `O último é de ${formatBusinessDateTime(last)}.` }
    : { title: 'Ainda sem backup', message: 'Nenhum foi feito até agora.' }
  return [notice({ id: 'backup-overdue', ...said, message: `${said.message} ${lastRefusal}` })]
}

const notice = (said: Pick<ImportantNotice, 'id' | 'title' | 'message'>): ImportantNotice => ({
  ...said,
  category: 'failure',
  type: 'error',
  route: '/configuracoes?section=system',
  createdAt: now(),
  read: true,
})
