/*
 * Ties channel names to the functions that answer them: server setup, login, saved accounts,
 * links, branding and this device's part in synchronisation. The table has no logic of its own and
 * only refers to imported functions.
 */
import { claimHost, deviceRoleNow } from '../sync/device/registration'
import { openCloudSite, openDownloads, openPortal, openPortalIntegrations } from './account/links'
import { configureServer, loginAccount, logoutAccount, registerAccount, testServer } from './account/login'
import { accountState } from './account/record'
import { prepareAddAccount, removeSavedCompany, savedAccounts, switchSavedCompany } from './account/switch'
import { brandingSettings } from './company/branding'
import { chooseLogo, clearLogo } from './company/logo'

/**
 * 'account:state' and 'account:info' lead to the same function, so a change to accountState
 * reaches the callers of both. Callers must spell a key exactly as here.
 */
export const accountChannels = {
  'server:test': testServer,
  'server:configure': configureServer,
  'auth:login': loginAccount,
  'auth:register': registerAccount,
  'auth:logout': logoutAccount,
  'auth:saved-accounts': savedAccounts,
  'auth:switch-saved': switchSavedCompany,
  'auth:prepare-add-account': prepareAddAccount,
  'auth:remove-saved': removeSavedCompany,
  'account:state': accountState,
  'account:info': accountState,
  'account:open-portal': openPortal,
  'account:open-portal-integrations': openPortalIntegrations,
  'account:open-site': openCloudSite,
  'account:open-downloads': openDownloads,
  'branding:get': brandingSettings,
  'branding:choose-logo': chooseLogo,
  'branding:clear-logo': clearLogo,
  'sync:device-role': deviceRoleNow,
  'sync:claim-host': claimHost,
}
