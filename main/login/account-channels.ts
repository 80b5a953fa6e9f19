/*
 * Binds the channels for accounts, branding and device roles to their handlers and puts a guard
 * around each. Signing in, switching between companies and reading the account go through
 * byAnybody first; the portal and the logo also ask for the owner. The handlers themselves come
 * from other modules.
 */
import { byAnybody, byOperator, byOwner, onHost } from '../access/guards'
import { brandingSettings } from '../company/branding'
import { chooseLogo, clearLogo } from '../company/logo'
import { claimHost, deviceRoleNow } from '../sync/device/registration'
import { openCloudSite, openDownloads, openPortal, openPortalIntegrations } from './account/links'
import { loginAccount, logoutAccount, registerAccount } from './account/login'
import { configureServer, testServer } from './account/server'
import { accountState } from './account/state'
import { prepareAddAccount, removeSavedCompany, savedAccounts, switchSavedCompany } from './account/switch'
import { syncNow } from './account/sync-now'

const openingPortal = 'abrir o portal da conta'
const look = 'Os dados da identidade visual'
/**
 * One phrase serves two messages: with a capital letter it can open a sentence, and in small
 * letters it gives "alterar os dados da identidade visual".
 */
const changingLook = `alterar ${look.toLowerCase()}`

/** How a company comes in: its cloud, its account, and the others that this computer knows. */
const companyChannels = byAnybody({
  'server:test': testServer,
  'server:configure': configureServer,
  'auth:login': loginAccount,
  'auth:register': registerAccount,
  'auth:logout': logoutAccount,
  'auth:saved-accounts': savedAccounts,
  'auth:switch-saved': switchSavedCompany,
  'auth:remove-saved': removeSavedCompany,
  'account:state': accountState,
  'account:info': accountState,
  'branding:get': brandingSettings,
})

/**
 * Handlers from byAnybody and byOwner arrive here already wrapped, the others bare. Names must
 * stay unique: an entry below the spread with the name of a company channel would silently replace
 * it.
 */
export const accountChannels = byOperator({
  ...companyChannels,
  'auth:prepare-add-account': prepareAddAccount,
  'account:open-portal': byOwner(openingPortal, openPortal),
  'account:open-portal-integrations': byOwner(openingPortal, openPortalIntegrations),
  'account:open-site': openCloudSite,
  'account:open-downloads': openDownloads,
  'branding:choose-logo': byOwner(changingLook, onHost(look, chooseLogo)),
  'branding:clear-logo': byOwner(changingLook, onHost(look, clearLogo)),
  'sync:now': syncNow,
  'sync:device-role': deviceRoleNow,
  'sync:claim-host': claimHost,
})
