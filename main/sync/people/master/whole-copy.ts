import { isRecord, recordOf } from '../../../../common/json'
import { deviceFingerprint } from '../../../frame/settings'
import { assertCloudTenantResponse } from '../../../server/own-company'
import { serverRequest } from '../../../server/request'
import type { MasterState } from './contract'

/** The cloud may leave the copy itself out where it tells a computer its role. */
export async function wholeCopy(master: MasterState): Promise<MasterState> {
  if (isRecord(master.snapshot)) return master
  const answer = assertCloudTenantResponse(
    await serverRequest(`/api/sync/master?fingerprint=${encodeURIComponent(deviceFingerprint())}`, {
      timeout: 60_000,
      retries: 1,
      cacheTtl: 0,
      requireFresh: true,
    }),
    'dados do Host',
  )
  return recordOf(answer.master)
}
