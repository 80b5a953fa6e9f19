/*
 * Checks what the till answers while no operator has entered a PIN, from the `needs` that each
 * registered handler carries. The first half holds the exact list of channels marked 'nobody'; the
 * second really calls the channels marked 'operator' and expects a refusal from each. Both read
 * the groups that the program registers, so a new channel is checked without being written here.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { type ChannelName, channelGroups, unguardedChannelGroups } from './channels'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

const channels = [...channelGroups, ...unguardedChannelGroups].flatMap(group => Object.entries(group))
const namesOf = (needs: string) => channels.flatMap(([name, handler]) => (handler.needs === needs ? name : []))

test('while nobody is logged in, what leads to a PIN is answered and nothing else', async () => {
  // Both sides are sorted and compared whole: a channel that gains or loses the mark 'nobody'
  // fails until this list says so too.
  expect(namesOf('nobody').sort()).toEqual([
    'account:info',
    'account:state',
    'app:resume-state',
    'app:setup-status',
    'app:update:authorize',
    'app:update:dismiss',
    'app:update:install',
    'app:update:open-page',
    'app:update:startup',
    'app:update:status',
    'auth:login',
    'auth:logout',
    'auth:register',
    'auth:remove-saved',
    'auth:saved-accounts',
    'auth:switch-saved',
    'branding:get',
    'external:open',
    'gas:capabilities',
    'maintenance:end',
    'maintenance:status',
    'operator:current',
    'operator:first-admin-status',
    'operator:login',
    'operator:logout',
    'operator:recover-admin-pin',
    'operator:set-first-admin-pin',
    'renderer:report-error',
    'renderer:startup-ready',
    'server:configure',
    'server:test',
    'support:info',
    'support:open',
    'support:reopen',
    'sync:network-state',
    'ui:activity',
    'ui:restore-input-focus',
    'v653:app-version',
    'v653:verify-admin-pin',
  ])

  const answered: string[] = []
  // A refusal is known by its wording alone. An error with other words is noted with its message,
  // since the request may have passed the guard.
  const refused = /PIN|Somente|permissão|Entre (com|como)/
  for (const name of namesOf('operator') as ChannelName[])
    await shop.desktop.request(name, {}).then(
      () => answered.push(name),
      error => refused.test(error.message) || answered.push(`${name}: ${error.message}`),
    )
  expect(answered).toEqual([])
})
