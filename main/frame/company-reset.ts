import { resetCloudRequests } from '../access/cloud-memory'
import { leaveTill } from '../access/operator-sessions'
import { forgetCatalogTexts } from '../catalog/search'
import { forgetProductPages } from '../sale/pos/page-cache'
import { forgetSearchIndex } from '../sale/pos/search-index'
import { forgetProductImages } from './images'

/** What each subsystem must forget when another company is opened: caches, running reads, pending timers. */
export const companyResets: (() => void)[] = [
  leaveTill,
  resetCloudRequests,
  forgetProductImages,
  forgetProductPages,
  forgetSearchIndex,
  forgetCatalogTexts,
]
