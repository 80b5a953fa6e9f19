/*
 * Drives the company's look, its logo and the exchange of its record through a shop that each test
 * opens for itself. A test queues the chosen file on the desktop, invokes the channel, and then
 * looks at the settings, the asset folder or the calls that the cloud received. `shop` is shared
 * by the helpers and closed after each test, so it must be opened before a helper is called.
 */
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { tenantAssetDirectory } from '../database/companies/active-account'
import { getSetting, setSetting } from '../frame/settings'
import { brandingSettings, localColorsKey } from './branding'
import { flushPendingBrandLogo } from './logo-upload'
import { syncRemoteBranding } from './record/receive'
import { flushPendingBranding } from './record/upload'

let shop: Shop
afterEach(() => shop.close())

/**
 * 72 bytes in all: the PNG signature and filler. That is above the 32 below which
 * `localBrandImageSha256` gives no hash.
 */
const png = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(64, 7)])

function picture(name: string, bytes = png): string {
  const path = join(shop.desktop.folder('temp'), name)
  mkdirSync(shop.desktop.folder('temp'), { recursive: true })
  writeFileSync(path, bytes)
  return path
}

/** The local cloud names kept files only over HTTPS, which these shops do without. */
const keepsLogos = () => shop.cloud.when('/api/branding/logo', { fields: { url: 'https://cloud.test/logo' } })
const logos = () => readdirSync(tenantAssetDirectory('branding'))
const uploads = () => shop.cloud.calls.filter(({ route }) => route.startsWith('/api/branding'))

test('the record has the names, the limits and the computer’s own colours', async () => {
  shop = await openShop({
    settings: {
      tenant_trade_name: '',
      company_name: 'Padaria Sol',
      pdv_watermark_opacity: '30',
      pdv_theme_mode: 'dark',
    },
  })
  setSetting(localColorsKey(), '{"tenant_primary_color":"#ABC"}')
  // The empty trade name falls through to `company_name`, which lacks "quorvo" and so gets the
  // suffix. The stored 30 and `dark` come out as 24 and `soft`, and `#ABC` is widened to six small
  // letters.
  expect(brandingSettings()).toMatchObject({
    tradeName: 'Padaria Sol',
    pdvName: 'Padaria Sol - Quorvo',
    watermarkOpacity: 24,
    themeMode: 'soft',
    primaryColor: '#aabbcc',
  })
  setSetting(localColorsKey(), '{"tenant_primary_color":"blue"}')
  expect(brandingSettings().primaryColor).not.toBe('#aabbcc')
})

test('a chosen logo replaces the old one and reaches the cloud; choosing it again loses nothing', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  keepsLogos()
  // The second name checks that `.JPEG` is kept as `.jpg` and that the earlier `.png` goes. Both
  // files hold the same PNG bytes; the media type expected below comes from the extension alone.
  for (const name of ['um.png', 'dois.JPEG']) {
    shop.desktop.answers.push(picture(name))
    expect(await shop.invoke('branding:choose-logo', { pin: ritaPin })).toMatchObject({ ok: true })
  }
  expect(logos()).toEqual(['tenant-logo.jpg'])
  await vi.waitFor(() => expect(getSetting('tenant_logo_sync_pending')).toBe('0'))

  // Source and target are now the same file, so it has to be read before it is written and left
  // out of the clean-up.
  shop.desktop.answers.push(getSetting('tenant_logo_path'))
  await shop.invoke('branding:choose-logo', { pin: ritaPin })
  expect(logos()).toEqual(['tenant-logo.jpg'])
  expect(brandingSettings().logoUrl).toMatch(/^data:image\/jpeg;base64,/)
})

// The first is one byte over the limit. The second has the bytes of a picture, so its name alone
// is what refuses it; the third has a good name and the wrong content.
test.each([
  ['too large', 'logo.png', Buffer.alloc(5 * 1024 * 1024 + 1), 'A logo deve possuir no máximo 5 MB.'],
  ['no picture', 'logo.exe', png, 'Use uma imagem PNG, JPG ou WEBP.'],
  ['a text', 'logo.png', Buffer.from('Isto é somente um texto.'), 'O arquivo escolhido não é uma imagem válida.'],
])('a file that is %s is refused', async (_, name, bytes, message) => {
  shop = await openShop({ login: ritaPin })
  shop.desktop.answers.push(picture(name, bytes))
  await expect(shop.invoke('branding:choose-logo', { pin: ritaPin })).rejects.toThrow(message)
  expect(getSetting('tenant_logo_path')).toBe('')
})

test('removing the logo deletes no other file, and the cloud does not bring it back', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  keepsLogos()
  // It is named like a kept logo but lies in the temp folder, so the comparison of folders in
  // `removeLogoFile` is what spares it.
  const other = picture('tenant-logo.png')
  setSetting('tenant_logo_path', other)
  // Not awaited yet, so that the removal can fall while the upload is on its way.
  const sending = flushPendingBrandLogo()
  await shop.invoke('branding:clear-logo', { pin: ritaPin })
  await sending
  expect(existsSync(other)).toBe(true)
  expect(brandingSettings().logoUrl).toBe('')
})

test('an edit made while another is sent is sent too, in one run', async () => {
  shop = await openShop({ cloud: true })
  const edit = (address: string) => setSetting('branding_sync_pending_payload', JSON.stringify({ address }))
  edit('Rua A')
  const first = flushPendingBranding()
  // Once the first upload has been seen, the next edit can no longer slip into its payload.
  await vi.waitFor(() => expect(uploads()).toHaveLength(1))
  edit('Rua B')
  const [, second] = await Promise.all([first, flushPendingBranding()])
  expect(second).toMatchObject({ ok: true, profileSynced: true })
  expect(uploads().map(({ body }) => body.address)).toEqual(['Rua A', 'Rua B'])
  expect(getSetting('branding_sync_pending_payload')).toBe('')
})

test('what the cloud leaves empty stays, and an edit that waits here wins', async () => {
  shop = await openShop({ settings: { company_name: 'Padaria Sol', company_city: 'Santos' } })
  syncRemoteBranding({ branding: { tradeName: '', city: 'Campinas', profileUpdatedAt: '2026-01-01T00:00:00.000Z' } })
  expect([getSetting('company_name'), getSetting('company_city')]).toEqual(['Padaria Sol', 'Campinas'])
  setSetting('branding_sync_pending_payload', '{"city":"Santos"}')
  // The later stamp does not help: `city` is named in the waiting payload, so the cloud's word for
  // it is passed over. That payload changes no setting by itself, hence Campinas and not Santos.
  syncRemoteBranding({ branding: { city: 'Osasco', profileUpdatedAt: '2026-01-15T00:00:00.000Z' } })
  expect(getSetting('company_city')).toBe('Campinas')
})
