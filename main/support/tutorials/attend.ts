import { type Fields, isSet } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { keepTutorials, keptTutorials } from './feed'
import { tutorialOf } from './items'

type Attendance = { id: number; going: boolean }

/** Sessions about which the cloud is being told, by company. */
const asked = new Set<string>()

/** Says that this company's account comes to a live session, or that it doesn't after all. */
export async function attendTutorial({ id, going }: Partial<Attendance>): Promise<Attendance & Fields> {
  if (!Number.isSafeInteger(id) || id! < 1 || typeof going !== 'boolean') throw new Error('Participação inválida.')
  const company = tenantRequestContext()
  const question = JSON.stringify([company, id])
  if (asked.has(question)) throw new Error('Aguarde a confirmação anterior.')
  asked.add(question)
  try {
    const answer = await serverRequest('/api/experience469.php?action=rsvp', {
      method: 'POST',
      body: { id, going },
      timeout: 15_000,
      retries: 0,
      cacheTtl: 0,
      priority: 'interactive',
    })
    assertTenantRequestContext(company)
    const attendance = recordOf(answer.attendance)
    if (answer.ok !== true || attendance.id !== id || typeof attendance.going !== 'boolean')
      throw new Error('O servidor não confirmou sua participação.')
    keepTutorials(keptTutorials().map(item => (item.id === id ? tutorialOf({ ...item, ...attendance }) : item)))
    // How many come is known to the cloud alone.
    setSetting('tutorials_cache_updated_at', '')
    return { ...attendance, id: id!, going: isSet(attendance.going) }
  } finally {
    asked.delete(question)
  }
}
