import { dataRevision } from '../../frame/data-revision'
import { cleanupOldInstalledPdvVersions } from '../../updates/old-versions'
import { quitFromPage } from '../window/quit'
import { confirmPageStart } from '../window/window'
import {
  appInfo,
  businessClock,
  openPublisher,
  publisher,
  publisherInfo,
  resumeState,
  setupStatus,
  timezoneOptions,
} from './about'
import { platformAlerts } from './platform-alerts'
import {
  noteActivity,
  openExternal,
  performanceSummary,
  reportPageError,
  restoreInputFocus,
  writeClipboard,
} from './requests'

export const frameFocusChannels = {
  'ui:restore-input-focus': restoreInputFocus,
}

export const frameChannels = {
  'app:info': appInfo,
  'app:quit': quitFromPage,
  'app:resume-state': resumeState,
  'app:setup-status': setupStatus,
  'publisher:info': publisherInfo,
  'publisher:open-site': () => openPublisher(publisher.website),
  'publisher:open-email': () => openPublisher(`mailto:${publisher.email}`),
  'renderer:startup-ready': confirmPageStart,
  'system:alerts': platformAlerts,
  'system:cleanup-old-installed-versions': cleanupOldInstalledPdvVersions,
  'system:data-revision': dataRevision,
  'ui:activity': noteActivity,
  'performance:summary': performanceSummary,
  'renderer:report-error': reportPageError,
  'external:open': openExternal,
  'clipboard:write': writeClipboard,
  'settings:business-clock': businessClock,
  'settings:timezone-options': timezoneOptions,
}
