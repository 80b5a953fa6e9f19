/*
 * Checks what a save sends after edits, after a save that overlapped with typing, and after
 * another window stored first. rebaseDraft moves draft and baseline onto newly loaded values, and
 * saveOf then compares the two.
 */
import { expect, test } from 'vitest'
import { rebaseDraft } from '../../shell/words/settings'
import { changedKeys, type SettingValues, saveOf } from './draft'

const baseline: SettingValues = {
  company_name: 'Padaria Sol',
  fiscal_issue_mode: 'ask',
  fiscal_auto_issue: '0',
  kiosk_default: '0',
}

test('a save carries what changed, each with what stood there before', () => {
  // Neither added key is in the baseline, where a missing key reads as ''. So '0' counts as a
  // change and '' does not.
  const draft = { ...baseline, fiscal_issue_mode: 'automatic', notification_stock_enabled: '0', social_website: '' }
  expect(changedKeys(draft, baseline)).toEqual(['fiscal_issue_mode', 'notification_stock_enabled'])
  expect(saveOf(draft, baseline)).toEqual({
    patch: { fiscal_issue_mode: 'automatic', notification_stock_enabled: '0', fiscal_auto_issue: '1' },
    expected: { fiscal_issue_mode: 'ask', notification_stock_enabled: '', fiscal_auto_issue: '0' },
  })
})

test('what is typed while a save runs waits for the next one', () => {
  const sent = { ...baseline, company_name: 'Padaria Lua' }
  const typed = { ...sent, kiosk_default: '1' }
  // The stored company_code reaches the baseline too, so it is not sent back as an edit.
  const after = rebaseDraft<SettingValues>(typed, sent, { ...sent, company_code: '7' })
  expect(saveOf(after.draft, after.baseline)).toEqual({
    patch: { kiosk_default: '1' },
    expected: { kiosk_default: '0' },
  })
})

test('another window that was faster is noticed, however often the screen reloads', () => {
  const typed = { ...baseline, company_name: 'Padaria Lua' }
  let state = rebaseDraft(typed, baseline, { ...baseline, company_name: 'Padaria Mar' })
  state = rebaseDraft(state.draft, state.baseline, { ...baseline, company_name: 'Padaria Mar' })
  // Had the baseline moved on to 'Padaria Mar', the conflict would go unseen.
  expect(saveOf(state.draft, state.baseline).expected).toEqual({ company_name: 'Padaria Sol' })
})
