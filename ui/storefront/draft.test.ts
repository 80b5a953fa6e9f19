import { expect, test } from 'vitest'
import { emptyDraft, isUnsaved, notSaved, saved, sending, shownOf, withEdit, withNews } from './draft'

const known = withNews(emptyDraft, { name: 'Loja da Rita', city: 'Marília' })

test('what is typed while a save is on its way stays to be saved, also back to how it was', () => {
  const sent = sending(withEdit(known, 'name', 'Loja da Maria'))
  const typedOn = withEdit(withEdit(sent, 'city', 'Bauru'), 'name', 'Loja da Rita')
  const after = saved(typedOn, { name: 'Loja da Maria', queued: false })
  expect(shownOf(after)).toEqual({ name: 'Loja da Rita', city: 'Bauru', queued: false })
  expect(after.edits).toEqual({ name: 'Loja da Rita', city: 'Bauru' })
  expect(isUnsaved(saved(sent, {}))).toBe(false)
})

test('what nobody took is an edit again, under what was typed since', () => {
  const sent = sending(withEdit(withEdit(known, 'name', 'Um'), 'city', 'Bauru'))
  expect(notSaved(withEdit(sent, 'name', 'Dois')).edits).toEqual({ name: 'Dois', city: 'Bauru' })
})

test('news shows around the edits and changes none of them; an edit taken back is none', () => {
  const edited = withNews(withEdit(known, 'name', 'Maria'), { name: 'Outra', city: 'Tupã' })
  expect(shownOf(edited)).toEqual({ name: 'Maria', city: 'Tupã' })
  expect(isUnsaved(withEdit(edited, 'name', 'Outra'))).toBe(false)
})
