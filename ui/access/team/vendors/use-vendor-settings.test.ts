/*
 * Checks that saving one vendor setting sends that setting and no other.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test, vi } from 'vitest'
import { rendererApi } from '../../../shell/client'
import { useVendorSettings, type VendorSettingsState } from './use-vendor-settings'

function Screen({ show }: { show(settings: VendorSettingsState): void }) {
  show(useVendorSettings())
  return null
}

test('a switch is stored alone: the other rules may not have been read yet', async () => {
  const invoke = vi.spyOn(rendererApi, 'invoke').mockRejectedValue(new Error('sem resposta'))
  const show = vi.fn<(settings: VendorSettingsState) => void>()
  renderToStaticMarkup(createElement(Screen, { show }))
  // Rendering to static markup runs no effects, so the hook still holds its starting values here,
  // and the first recorded call is the save itself.
  await show.mock.lastCall![0].save({ vendors_ask_cart: '1' })
  expect(invoke.mock.calls[0]).toEqual(['settings:save', { vendors_ask_cart: '1' }])
  invoke.mockRestore()
})
