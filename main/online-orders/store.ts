import { getSetting } from '../frame/settings'
import { storefrontOnlineReady } from '../storefront/provisioning'

/** There is no store whose orders could be asked for, or this computer is not signed on. */
export type WithoutStore = { ok: false; disabled: true; pendingCreation: true }
export const withoutStore: WithoutStore = { ok: false, disabled: true, pendingCreation: true }

export const hasStore = (): boolean => getSetting('auth_token') !== '' && storefrontOnlineReady()
