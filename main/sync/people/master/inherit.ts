import { type Fields, listOf, textOf } from '../../../../common/fields'
import { isRecord, recordOf, storedRecord } from '../../../../common/json'
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { scheduleOperationalSync } from '../../../changes/schedule'
import type { OwnerQuestion } from '../../../computer/owner-questions'
import { deviceRoleState } from '../../../computer/role'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import type { MasterState } from './contract'
import { masterSources } from './lists'
import { sendAllAnew } from './send/changes'

/*
 * Some lists of the Host's copy no terminal holds. Whoever becomes the Host takes them over before it sends its own; what
 * the former one may still be working with waits until an owner says that it won't return.
 */

/** Of which copy it is stays known: a line that breaks on the way brings the same one again. */
type Left = { host: string; copiedAt: string; lists: Record<string, Fields[]> }

const left = (): Partial<Left> => storedRecord<Left>(getSetting('former_host_left'))

/** What is not decided yet stays in the cloud as the former Host has sent it. */
export const leftByFormerHost = (section: string): readonly Fields[] | undefined => left().lists?.[section]

export function inheritFrom({ snapshot, hostDeviceId }: MasterState): void {
  const copy = recordOf(snapshot)
  const [host, copiedAt] = [textOf(copy.sourceComputer), textOf(copy.updatedAt)]
  if (copiedAt && copiedAt === left().copiedAt) return
  const livesOn = textOf(hostDeviceId) !== deviceRoleState().hostDeviceId
  const lists: Left['lists'] = {}
  state.db.transaction(() => {
    for (const { section, inherit } of masterSources) {
      const rows = listOf(copy[section]).filter(isRecord)
      if (!inherit || !Array.isArray(copy[section])) continue
      if (livesOn && inherit.isServed?.(rows)) lists[section] = rows
      else inherit.takeOver(rows, copiedAt)
    }
    keep({ host, copiedAt, lists })
  })()
}

/** Known by when they were made, for a copy of the former Host may have been put back on another computer. */
type TookOver = { copiedAt: string; madeAt: string[] }

/** On a terminal, with each news of the Host: it may be the former one, which was given up for dead. */
export function letGoOfTakenOver(): void {
  const { copiedAt, madeAt = [] } = storedRecord<TookOver>(getSetting('host_took_over'))
  if (!copiedAt) return
  state.db.transaction(() => {
    for (const { inherit } of masterSources) inherit?.letGo?.(madeAt, copiedAt)
  })()
}

function noteTakenOver({ copiedAt, lists }: Pick<Left, 'copiedAt' | 'lists'>): void {
  const madeAt = new Set(Object.values(lists).flatMap(rows => rows.map(row => textOf(row.created_at))))
  setSetting('host_took_over', JSON.stringify({ copiedAt, madeAt: [...madeAt] } satisfies TookOver))
}

const keep = (now: Left) => setSetting('former_host_left', JSON.stringify(now))

export const formerHostQuestion: OwnerQuestion = {
  id: 'former-host',
  open() {
    const { host = '', lists = {} } = left()
    if (!deviceRoleState().isHost || !Object.keys(lists).length) return null
    const open = masterSources.flatMap(({ section, inherit }) =>
      lists[section] && inherit?.inWords ? inherit.inWords(lists[section]) : [],
    )
    return {
      title: 'O antigo Host não volta mais?',
      text: `Este computador é o novo Host. O anterior${host && ` (${host})`} ainda tinha ${open.join(' e ')}. Se ele parou de vez, traga as contas para cá. Se continua em uso, elas são fechadas nele.`,
      yes: 'Não volta: trazer para cá',
      no: 'Continua em uso',
    }
  },
  answer(isGone) {
    const { host = '', copiedAt = '', lists = {} } = left()
    state.db
      .transaction(() => {
        if (isGone) noteTakenOver({ copiedAt, lists })
        for (const { section, inherit } of masterSources)
          if (isGone && lists[section]) inherit?.takeOver(lists[section], copiedAt)
        keep({ host, copiedAt, lists: {} })
      })
      .immediate()
    sendAllAnew(state.db)
    emitSyncedDataUpdated({ source: 'former-host', scopes: ['tables'] })
    scheduleOperationalSync('de uma mesa/comanda restaurada')
  },
}
