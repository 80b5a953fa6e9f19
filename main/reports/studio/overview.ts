import type { StudioOverview, StudioRequest } from '../../../common/reports/studio'

/** A period as one picture, as this computer knows it. */
export function studioOverview(_request: StudioRequest): StudioOverview {
  // TODO(reports): the overview.
  throw new Error('A central de relatórios ainda não está disponível.')
}
