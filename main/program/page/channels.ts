/*
 * Ties the names that the page calls to their handlers and gives each a guard: `byAnybody` for
 * what must answer before a PIN, `byOperator` for the rest. The handlers live in the neighbouring
 * files and know nothing of channels.
 */
import { byAnybody, byOperator } from '../../access/guards'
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

export const frameFocusChannels = byAnybody({
  'ui:restore-input-focus': restoreInputFocus,
})

/** What the page needs to start, and to lead somebody to their PIN. */
const startChannels = byAnybody({
  'app:setup-status': setupStatus,
  'app:resume-state': resumeState,
  'renderer:startup-ready': confirmPageStart,
  'renderer:report-error': reportPageError,
  'ui:activity': noteActivity,
  'external:open': openExternal,
})

/**
 * The start channels are spread into the operator's group, yet the test of the locked till expects
 * them under 'nobody'. The guard they received first must therefore outlast `byOperator`;
 * otherwise the page could not start before somebody logs in.
 */
export const frameChannels = byOperator({
  ...startChannels,
  'app:info': appInfo,
  'app:quit': quitFromPage,
  'publisher:info': publisherInfo,
  'publisher:open-site': () => openPublisher(publisher.website),
  'publisher:open-email': () => openPublisher(`mailto:${publisher.email}`),
  'system:alerts': platformAlerts,
  'system:cleanup-old-installed-versions': () => cleanupOldInstalledPdvVersions('manual-ipc'),
  'system:data-revision': dataRevision,
  'performance:summary': performanceSummary,
  'clipboard:write': writeClipboard,
  'settings:business-clock': businessClock,
  'settings:timezone-options': timezoneOptions,
})
