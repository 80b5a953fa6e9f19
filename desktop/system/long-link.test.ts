import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { openableLink } from './long-link'

test('a link that Windows would not open is opened by a page that leads there', () => {
  const short = 'https://wa.me/5511990001122?text=Ol%C3%A1&app=1'
  expect(openableLink(short)).toBe(short)
  const page = openableLink(`${short}${'%20parcela'.repeat(300)}`)
  expect(readFileSync(page, 'utf8')).toContain(
    'content="0; url=https://wa.me/5511990001122?text=Ol%C3%A1&amp;app=1%20p',
  )
})
