import { byOperator } from '../../access/guards'
import { attendTutorial } from './attend'
import { listTutorials, refreshTutorials } from './feed'
import { openTutorial } from './open'

export const tutorialChannels = {
  ...byOperator({
    'tutorials:list': listTutorials,
    'tutorials:refresh': refreshTutorials,
    'tutorials:open': openTutorial,
  }),
  ...byOperator({ 'tutorials:rsvp': attendTutorial }, 'Entre com seu PIN para confirmar a participação.'),
}
