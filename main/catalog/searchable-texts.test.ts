/*
 * Compares SearchableTexts with a plain search through a Map that gets the same changes.
 */
import { expect, test } from 'vitest'
import { SearchableTexts } from './searchable-texts'

test('thousands of texts are found as by looking through each of them', () => {
  const parts = ['arroz', 'feijao', 'cafe', 'sao joao', 'tio', '500g', '1kg', 'ç%', 'z']
  const text = (id: number) => `${parts[id % 9]} ${parts[(id * 7) % 8]}${id}\n${789 * id}`
  const texts = new SearchableTexts()
  const all = new Map<number, string>()
  // 3000 texts outgrow the initial room for 1024, so the pair array has to double twice.
  for (let id = 1; id <= 3000; id++) {
    texts.set(id, text(id))
    all.set(id, text(id))
  }
  const earlier = texts.copy()
  for (const id of [5, 6, 7]) {
    texts.delete(id)
    all.delete(id)
  }
  texts.set(6, 'arroz novo')
  all.set(6, 'arroz novo')
  // A single letter such as “z” has no letter pair, so only the look through the texts can decide
  // it.
  for (const words of [['arroz'], ['oz', '78'], ['1kg', 'tio', '5'], ['novo'], ['z'], ['zzz'], []]) {
    const held = [...all].filter(([, text]) => words.every(word => text.includes(word))).map(([id]) => id)
    expect(texts.withAll(words).sort((one, other) => one - other)).toEqual(held.sort((one, other) => one - other))
  }
  // The copy was taken before the changes and must not see them.
  expect([earlier.withAll(['novo']), earlier.withAll([text(5)])]).toEqual([[], [5]])
})
