import { expect, test } from 'vitest'
import { createCodeEar } from './read-code'

/** What is heard when each key comes so long after the one before. */
function heard(text: string, ms: number, before = ''): string {
  const ear = createCodeEar()
  let timeStamp = 0
  for (const key of before) ear({ key, timeStamp: (timeStamp += 150) })
  timeStamp += 400
  for (const key of text) ear({ key, timeStamp: (timeStamp += ms) })
  return ear({ key: 'Enter', timeStamp: timeStamp + ms })
}

test.each([
  ['7890000000017', 4, '', '7890000000017'],
  ['7890000000017', 60, 'Quanto custa 2x ', '7890000000017'],
  ['A-1042', 5, 'Quanto tenho de ', 'A-1042'],
  ['7890000000017', 130, '', ''],
  ['Vendi 2 ontem?', 5, '', ''],
  ['Quanto vendi?', 60, '', ''],
])('"%s" with a key every %i ms', (text, ms, before, code) => {
  expect(heard(text, ms, before)).toBe(code)
})
