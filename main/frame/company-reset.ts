import { leaveTill } from '../access/operator-sessions'
import { forgetProductImages } from './images'

/** What each subsystem must forget when another company is opened: caches, running reads, pending timers. */
export const companyResets: (() => void)[] = [leaveTill, forgetProductImages]
