import { expect, test } from 'vitest'
import { createCodeEar } from './read-code'

/** What is heard when each key comes so long after the one before, a moment after somebody has typed something. */
function heard(text: string, ms: number, typed = ''): string {
  const ear = createCodeEar()
  for (const [at, key] of [...typed].entries()) ear({ key, timeStamp: at * 150 })
  const begins = typed.length * 150 + 400
  for (const [at, key] of [...text].entries()) ear({ key, timeStamp: begins + at * ms })
  return ear({ key: 'Enter', timeStamp: begins + text.length * ms })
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
